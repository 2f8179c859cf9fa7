import { addStaffSchema } from '@corvane/shared/records'
import { useReducer, useState } from 'react'
import { showAlert } from '../../platform/alert'
import { ErrorHandler } from '../../services/errors/errorHandler'
import { useStaffManagement } from '../../services/shops/useStaffManagement'
import { DetailFooter } from '../../ui/detail/DetailFooter'
import { LoadFailedView } from '../../ui/LoadFailedView'
import { LoadingView } from '../../ui/LoadingView'
import { KeyboardSafeFormScreen } from '../../ui/layout/KeyboardSafeFormScreen'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { useUnsavedChanges } from '../../ui/navigation/useUnsavedChanges'
import { FormField } from './FormField'
import { SettingsCard } from './SettingsCard'
import { ShopRoleRows } from './ShopRoleRows'
import { formPageStyle } from './settingsRowStyles'
import {
  dedupeAddStaffOptions,
  initialShopAssignments,
  shopAssignmentsReducer,
  toShopRolesPayload,
} from './shopAssignments'
import { useBusinessRoles, useBusinessShops } from './useBusinessRecords'

export function AddStaffScreen() {
  const navigation = useMainNavigation()
  const shops = useBusinessShops()
  const roles = useBusinessRoles()
  const { addStaff, isLoading } = useStaffManagement()
  const [phone, setPhone] = useState('')
  const [name, setName] = useState('')
  const [work, dispatch] = useReducer(shopAssignmentsReducer, undefined, initialShopAssignments)
  const [errors, setErrors] = useState<Readonly<Record<string, string>>>({})
  const release = useUnsavedChanges(phone.trim() !== '' || name.trim() !== '')
  if (shops.isError || roles.isError) {
    const retry = () => void Promise.all([shops.refetch(), roles.refetch()])
    return <LoadFailedView needsNetwork onRetry={retry} />
  }
  if (!shops.data || !roles.data) return <LoadingView />

  const submit = async () => {
    const typed = { phone: phone.replace(/\s/g, ''), name: name.trim() }
    const staff = addStaffSchema.safeParse({ ...typed, shopRoles: toShopRolesPayload(work) })
    if (!staff.success) {
      const found = staff.error.issues.map(({ path, message }) => [String(path[0]), message])
      setErrors(Object.fromEntries(found.reverse()))
      return
    }
    setErrors({})
    try {
      const result = await addStaff(staff.data)
      release()
      navigation.goBack()
      const isInvited = result.kind === 'invited'
      void showAlert({ title: isInvited ? '已发送邀请，等待对方接受' : '已添加' })
    } catch (error) {
      ErrorHandler.handleWithTitle(error, '添加失败')
    }
  }
  return (
    <KeyboardSafeFormScreen
      contentContainerStyle={formPageStyle}
      footer={
        <DetailFooter
          primaryAction={{
            label: '添加员工',
            loading: isLoading,
            onPress: () => void submit(),
          }}
        />
      }
    >
      <SettingsCard>
        <FormField
          label="手机号"
          keyboardType="phone-pad"
          value={phone}
          onChangeText={setPhone}
          error={errors.phone}
        />
        <FormField label="姓名" value={name} onChangeText={setName} error={errors.name} />
      </SettingsCard>
      <ShopRoleRows
        shops={dedupeAddStaffOptions(shops.data)}
        roles={dedupeAddStaffOptions(roles.data)}
        state={work}
        dispatch={dispatch}
        error={errors.shopRoles}
      />
    </KeyboardSafeFormScreen>
  )
}

/*
 * Collects a phone number, a name and roles per shop, then adds that person to the staff. The
 * outer component loads shops and roles and shows the form only when both are there, because the
 * form derives its starting assignments from them. On each render the input is run through the
 * shared schema; the result supplies both the error texts and the data that is sent.
 */
import { addStaffSchema, canonicalPhoneNumber } from '@corvane/shared/records'
import { useReducer, useState } from 'react'
import type { z } from 'zod'
import { showAlert } from '../../platform/alert'
import { attempt } from '../../services/errors/attempt'
import { useStaffManagement } from '../../services/shops/useStaffManagement'
import { CardField } from '../../ui/detail/CardField'
import { DetailCard } from '../../ui/detail/DetailCard'
import { DetailFooter } from '../../ui/detail/DetailFooter'
import { LoadFailedView } from '../../ui/LoadFailedView'
import { LoadingView } from '../../ui/LoadingView'
import { KeyboardSafeFormScreen } from '../../ui/layout/KeyboardSafeFormScreen'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { useUnsavedChanges } from '../../ui/navigation/useUnsavedChanges'
import { ShopRoleRows, type ShopRoleRowsProps } from './ShopRoleRows'
import { formCardStyle, formPageStyle } from './settingsRowStyles'
import {
  dedupeAddStaffOptions,
  initialShopAssignments,
  shopAssignmentsReducer,
  toShopRolesPayload,
  usualRoleId,
} from './shopAssignments'
import { useBusinessRoles, useBusinessShops } from './useBusinessRecords'

export function AddStaffScreen() {
  const shops = useBusinessShops()
  const roles = useBusinessRoles()
  // Checked before the data, so one failed list shows the retry view even while the other is still
  // loading. Retrying fetches both again.
  if (shops.isError || roles.isError) {
    const retry = () => void Promise.all([shops.refetch(), roles.refetch()])
    return <LoadFailedView needsNetwork onRetry={retry} />
  }
  if (!shops.data || !roles.data) return <LoadingView />
  return (
    <AddStaffForm
      shops={dedupeAddStaffOptions(shops.data)}
      roles={dedupeAddStaffOptions(roles.data)}
    />
  )
}

type AddStaffFormProps = Pick<ShopRoleRowsProps, 'shops' | 'roles'>

function AddStaffForm({ shops, roles }: AddStaffFormProps) {
  const navigation = useMainNavigation()
  const { addStaff, isLoading } = useStaffManagement()
  const [phone, setPhone] = useState('')
  const [name, setName] = useState('')
  // The initializer runs only when the form mounts, so lists that change later don't reset
  // assignments already made.
  const [work, dispatch] = useReducer(shopAssignmentsReducer, undefined, () =>
    initialShopAssignments(shops, usualRoleId(roles)),
  )
  const [isChecked, setChecked] = useState(false)
  // Blanks alone don't count as unsaved, and neither does a change to the shop roles.
  const release = useUnsavedChanges(phone.trim() !== '' || name.trim() !== '')
  // Parses the canonical phone and the trimmed name, so what is checked is also what is sent,
  // while the fields keep showing the raw text.
  const staff = addStaffSchema.safeParse({
    phone: canonicalPhoneNumber(phone),
    name: name.trim(),
    shopRoles: toShopRolesPayload(work),
  })
  // Nobody is told of a fault before they are done, nor after they have mended it.
  const errors = isChecked ? firstIssues(staff.error) : {}

  const submit = async () => {
    // Set before the early return, so a first press with faulty input makes the errors visible.
    // They then follow each edit.
    setChecked(true)
    if (!staff.success) return
    await attempt('添加失败', async () => {
      const result = await addStaff(staff.data)
      // The fields are still filled in at this point, so the guard is lifted before leaving.
      // Neither happens if addStaff rejects, and the form keeps its input.
      release()
      navigation.goBack()
      if (result.kind === 'invited') {
        void showAlert({ title: '已发送邀请，等待对方接受' })
      } else {
        // The advice on signing in uses the parsed phone and is shown only to go with someone who
        // had no account before.
        const advice = `请${staff.data.name}用手机号 ${staff.data.phone} 的验证码登录`
        void showAlert({ title: '已添加', ...(!result.isExistingUser && { message: advice }) })
      }
    })
  }
  return (
    <KeyboardSafeFormScreen
      contentContainerStyle={formPageStyle}
      footer={
        <DetailFooter
          primaryAction={{
            label: '添加员工',
            loading: isLoading,
            // submit returns a promise that the handler doesn't wait for; void marks that as
            // intended.
            onPress: () => void submit(),
          }}
        />
      }
    >
      <DetailCard title="基本信息" style={formCardStyle}>
        <CardField
          label="手机号"
          keyboardType="phone-pad"
          value={phone}
          onChangeText={setPhone}
          error={errors.phone}
        />
        <CardField isLast label="姓名" value={name} onChangeText={setName} error={errors.name} />
      </DetailCard>
      <ShopRoleRows
        shops={shops}
        roles={roles}
        state={work}
        dispatch={dispatch}
        error={errors.shopRoles}
      />
    </KeyboardSafeFormScreen>
  )
}

function firstIssues(error: z.ZodError | undefined): Readonly<Record<string, string>> {
  // Only the first part of the path is kept, so a fault at shopRoles, 0, roleId is filed under
  // shopRoles and shows at the rows as a whole.
  const issues = error?.issues.map(({ path, message }) => [String(path[0]), message]) ?? []
  // The last entry wins in fromEntries, so reversing lets the first issue of each field win: phone
  // faults A then B become B, A, and A is kept. The reversed array is the mapped copy, not the
  // error's own list.
  return Object.fromEntries(issues.reverse())
}

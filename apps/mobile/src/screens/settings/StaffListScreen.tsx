/*
 * Lists the staff of the business with a search field, and above them the invitations that still
 * await an answer. Staff come from a shared query hook and are filtered on the device as the
 * keyword changes. Permissions decide whether the add action appears, whether a row opens the
 * detail screen and whether an invitation can be withdrawn. Adding and withdrawing go through
 * whenOnline first.
 */
import { type Invitation, type SystemStaff, USER_STATUS } from '@corvane/shared/records'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { attempt } from '../../services/errors/attempt'
import { usePermission } from '../../services/rights/rights'
import { systemApiClient } from '../../services/settings/systemApi'
import { AppText } from '../../ui/AppText'
import { askIfSure } from '../../ui/alerts/askIfSure'
import { ActionButton } from '../../ui/business/ActionButton'
import { EmptyState } from '../../ui/business/EmptyState'
import { useHeaderAction } from '../../ui/header/useHeaderAction'
import { SearchInput } from '../../ui/inputs/SearchInput'
import { LoadFailedView } from '../../ui/LoadFailedView'
import { LoadingView } from '../../ui/LoadingView'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { Colors, Spacing } from '../../ui/tokens'
import { SettingsCard } from './SettingsCard'
import { SettingsLinkRow } from './SettingsLinkRow'
import { SettingsPage } from './SettingsPage'
import { searchStyle } from './settingsRowStyles'
import { useBusinessStaff, useSentInvitations } from './useBusinessRecords'
import { useOnlineOnly } from './useOnlineOnly'

export function StaffListScreen() {
  const navigation = useMainNavigation()
  const mayHire = usePermission('settings.staff.create')
  const mayEdit = usePermission('settings.staff.edit')
  const { whenOnline } = useOnlineOnly()
  const staff = useBusinessStaff()
  const [keyword, setKeyword] = useState('')
  // This hook stands above the early returns because React needs the same hooks in the same order
  // on every render. Without the permission to hire, the label is undefined.
  useHeaderAction(mayHire ? '添加' : undefined, () =>
    whenOnline(() => navigation.navigate('AddStaff')),
  )
  if (staff.isError) return <LoadFailedView needsNetwork onRetry={() => void staff.refetch()} />
  if (!staff.data) return <LoadingView />

  // Spaces around the keyword are dropped, so a keyword of spaces alone becomes empty, and an
  // empty keyword matches everybody.
  const sought = keyword.trim()
  // Name and phone are searched as one string with a space between them, so both "小美" and part of
  // a phone number match, and so does "小美 1" across the two. A missing phone adds nothing, where
  // without the fallback the text "null" or "undefined" could be found. Upper and lower case are
  // told apart.
  const found = staff.data.filter(({ name, phone }) => `${name} ${phone ?? ''}`.includes(sought))
  return (
    <SettingsPage>
      <SearchInput
        placeholder="搜索姓名或手机号"
        value={keyword}
        onChangeText={setKeyword}
        wrapperStyle={searchStyle}
      />
      <Invitations />
      <SettingsCard title={`员工 ${found.length}`}>
        {found.map((person) => (
          <SettingsLinkRow
            key={person.id}
            label={person.name}
            icon="account"
            color={person.status === USER_STATUS.DISABLED ? Colors.text.tertiary : undefined}
            description={describeWork(person)}
            value={person.status === USER_STATUS.DISABLED ? '已停用' : undefined}
            onPress={
              mayEdit ? () => navigation.navigate('StaffDetail', { staffId: person.id }) : undefined
            }
          />
        ))}
      </SettingsCard>
      {found.length === 0 && (
        <EmptyState icon="Search" title="未找到相关员工" description="试试其他搜索词" />
      )}
    </SettingsPage>
  )
}

/**
 * Somebody who is 收银 in 我的店铺 reads "我的店铺 收银", and further shops follow after a dot. Without shops
 * the joined text is empty, which is falsy, so the fallback words appear.
 */
function describeWork({ shops }: SystemStaff): string {
  return shops.map(({ name, role }) => `${name} ${role.name}`).join(' · ') || '没有门店'
}

/** Those who have a business of their own decide for themselves whether they come. */
function Invitations() {
  const mayHire = usePermission('settings.staff.create')
  const { whenOnline } = useOnlineOnly()
  // Until data arrives the list counts as empty, so this section neither shows a loading state nor
  // holds up the staff list below it.
  const { data: invitations = [], refetch } = useSentInvitations()
  // Asks first, then withdraws and reloads the invitations. The reload also runs after a
  // withdrawal that attempt reported as failed, because the invitation may have changed on the
  // server meanwhile.
  const withdraw = async ({ id, inviteePhone }: Invitation) => {
    const isSure = await askIfSure({ title: `撤回给 ${inviteePhone} 的邀请？`, answer: '撤回' })
    if (!isSure) return
    await attempt('撤回失败', () => systemApiClient.withdrawInvitation(id))
    await refetch()
  }
  // Returning here, after the hooks, hides the whole card including its title when nothing is
  // pending.
  if (invitations.length === 0) return null
  return (
    <SettingsCard title="等待对方接受">
      {invitations.map((invitation) => (
        <View key={invitation.id} style={styles.invitation}>
          <View style={styles.words}>
            <AppText role="body">{invitation.inviteePhone}</AppText>
            <AppText role="meta" numberOfLines={1} style={styles.work}>
              {invitation.shopRoles
                .map(({ shopName, roleName }) => `${shopName} ${roleName}`)
                .join(' · ')}
            </AppText>
          </View>
          {mayHire && (
            <ActionButton
              size="small"
              variant="ghost"
              onPress={() => whenOnline(() => withdraw(invitation))}
            >
              撤回
            </ActionButton>
          )}
        </View>
      ))}
    </SettingsCard>
  )
}

/**
 * The words column takes the free width, and minWidth 0 lets it become narrower than its text, so
 * a long line of shops is cut off instead of pushing the withdraw button out of the row.
 */
const styles = StyleSheet.create({
  invitation: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    paddingLeft: Spacing.lg,
  },
  words: { flex: 1, minWidth: 0, gap: Spacing.xxs },
  work: { color: Colors.text.secondary },
})

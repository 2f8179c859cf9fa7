/*
 * Shows the user's name, phone number and role, and lets them log out. The button doesn't call
 * logout itself: askAndLeave first waits for the answer to an alert. Phone and role have rows only
 * when they are known, and without a user there is no card.
 */
import { formatPhoneNumber } from '@corvane/shared/records'
import { StyleSheet } from 'react-native'
import { showAlert } from '../../platform/alert'
import { useAppSession } from '../../services/session/useAppSession'
import { ActionButton } from '../../ui/business/ActionButton'
import { DetailCard } from '../../ui/detail/DetailCard'
import { DetailInfoRow } from '../../ui/detail/DetailInfoRow'
import { Colors, Spacing } from '../../ui/tokens'

export function AccountCard() {
  const { user, shopId, logout, isLoading } = useAppSession()
  if (!user) return null
  // A role belongs to a user within one shop, so it follows shopId; if the user's shops don't
  // include it, the role's row is left out.
  const role = user.shops.find(({ id }) => id === shopId)?.role.name
  return (
    <DetailCard title="账号">
      <DetailInfoRow showDivider label="姓名" value={user.name} />
      {user.phone && (
        <DetailInfoRow showDivider label="手机号" value={formatPhoneNumber(user.phone)} />
      )}
      {role && <DetailInfoRow showDivider label="角色" value={role} />}
      <ActionButton
        fullWidth
        variant="secondary"
        loading={isLoading}
        onPress={() => void askAndLeave(logout)}
        style={styles.leave}
        textStyle={styles.leaveText}
      >
        退出登录
      </ActionButton>
    </DetailCard>
  )
}

async function askAndLeave(logout: () => Promise<void>): Promise<void> {
  const answer = await showAlert({
    title: '退出登录？',
    message: '数据留在这台设备上，下次用同一账号登录可继续使用。',
    buttons: [
      { text: '取消', style: 'cancel' },
      { text: '退出登录', style: 'destructive' },
    ],
  })
  // The button's style is what tells the answers apart, so just one button may be 'destructive'.
  // Cancelling, or an alert closed without an answer, changes nothing.
  if (answer?.style === 'destructive') await logout()
}

const styles = StyleSheet.create({
  leave: { marginTop: Spacing.lg },
  leaveText: { color: Colors.danger },
})

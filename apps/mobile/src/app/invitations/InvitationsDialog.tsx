import type { Invitation } from '@corvane/shared/records'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { attempt } from '../../services/errors/attempt'
import { AppText } from '../../ui/AppText'
import { ActionButton } from '../../ui/business/ActionButton'
import { KeyboardSafeDialog } from '../../ui/dialogs/KeyboardSafeDialog'
import { Colors, Spacing } from '../../ui/tokens'
import { acceptInvitation, declineInvitation } from './invitations'
import { usePendingInvitations } from './usePendingInvitations'

/** Opens by itself when another business invites the signed-in user. Closed without an answer, it returns at the next start. */
export function InvitationsDialog() {
  const { invitations, remove, postpone } = usePendingInvitations()
  return (
    <KeyboardSafeDialog visible={invitations.length > 0} title="收到邀请" onDismiss={postpone}>
      {invitations.map((invitation) => (
        <InvitationRow
          key={invitation.id}
          invitation={invitation}
          onAnswered={() => remove(invitation)}
        />
      ))}
    </KeyboardSafeDialog>
  )
}

interface InvitationRowProps {
  readonly invitation: Invitation
  readonly onAnswered: () => void
}

function InvitationRow({ invitation, onAnswered }: InvitationRowProps) {
  const { tenantName, inviterName, shopRoles } = invitation
  const [isBusy, setBusy] = useState(false)

  const answer = async (send: () => Promise<boolean>) => {
    setBusy(true)
    await attempt('操作失败', async () => {
      if (await send()) onAnswered()
    })
    setBusy(false)
  }

  return (
    <View style={styles.invitation}>
      <AppText role="title">{tenantName}</AppText>
      <AppText role="body" style={styles.detail}>
        {inviterName}邀请你加入
      </AppText>
      {shopRoles.map(({ shopId, shopName, roleName }) => (
        <AppText key={shopId} role="body" style={styles.detail}>
          {shopName} · {roleName}
        </AppText>
      ))}
      <View style={styles.answers}>
        <ActionButton
          variant="secondary"
          size="medium"
          disabled={isBusy}
          onPress={() => answer(() => declineInvitation(invitation).then(() => true))}
          style={styles.decline}
        >
          拒绝
        </ActionButton>
        <ActionButton
          size="medium"
          disabled={isBusy}
          onPress={() => answer(() => acceptInvitation(invitation))}
          style={styles.accept}
        >
          加入
        </ActionButton>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  invitation: { gap: Spacing.xs, paddingBottom: Spacing.lg },
  detail: { color: Colors.text.secondary },
  answers: { flexDirection: 'row', gap: Spacing.sm, marginTop: Spacing.md },
  decline: { flex: 1 },
  accept: { flex: 2 },
})

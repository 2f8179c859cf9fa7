/*
 * Lets a signed-in user delete their account after typing a short confirmation. The typed text is
 * compared with the end of the phone number held in the session, and the button stays disabled
 * until they match. Pressing it runs the deletion through the online check and then through the
 * shared error handling.
 */
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { attempt } from '../../services/errors/attempt'
import { useAppSession } from '../../services/session/useAppSession'
import { useHasUnsentWork } from '../../services/sync/requests/useHasUnsentWork'
import { ActionButton } from '../../ui/business/ActionButton'
import { DeletionNotice } from '../../ui/business/DeletionNotice'
import { KeyboardSafeFormScreen } from '../../ui/layout/KeyboardSafeFormScreen'
import { Spacing } from '../../ui/tokens'
import { FormField } from './FormField'
import { SettingsCard } from './SettingsCard'
import { useOnlineOnly } from './useOnlineOnly'

const NOTES = [
  '还没有上传的单据和改动会丢失。',
  '已经录入的单据归店铺所有，不会随账号删除。',
  '店铺负责人须先移除其他员工；注销后店铺随之关闭。',
  '注销后无法恢复，同一手机号需要重新注册。',
]

/** The way out for good. The last digits of the phone keep a stray thumb from taking it. */
export function AccountDeletionScreen() {
  const { user, deleteAccount, isLoading } = useAppSession()
  // Unsent work changes only the warning in the notice; it doesn't disable the button.
  const hasUnsentWork = useHasUnsentWork()
  const { whenOnline } = useOnlineOnly()
  const [typed, setTyped] = useState('')
  // A phone ending in 0042 gives '0042'. The username steps in only when the phone is null or
  // undefined, not when it is ''. With neither, this is '' and the button stays disabled, as
  // otherwise the empty field would match at once.
  const proof = (user?.phone ?? user?.username ?? '').slice(-4)
  const erase = () => attempt('注销失败', deleteAccount)
  return (
    <KeyboardSafeFormScreen contentContainerStyle={styles.page}>
      <DeletionNotice
        title="注销账号后，您将不能再登录"
        warning={hasUnsentWork ? '这台设备上还有未上传的改动，请先回首页同步。' : undefined}
        notes={NOTES}
      />
      <SettingsCard>
        <FormField
          label="输入手机号后四位以确认"
          keyboardType="number-pad"
          maxLength={4}
          value={typed}
          onChangeText={setTyped}
        />
      </SettingsCard>
      <ActionButton
        fullWidth
        variant="danger"
        loading={isLoading}
        disabled={proof === '' || typed !== proof}
        onPress={() => whenOnline(erase)}
      >
        注销账号
      </ActionButton>
    </KeyboardSafeFormScreen>
  )
}

const styles = StyleSheet.create({
  page: { gap: Spacing.lg, paddingHorizontal: Spacing.lg, paddingVertical: Spacing.xl },
})

import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ErrorHandler } from '../../services/errors/errorHandler'
import { useAppSession } from '../../services/session/useAppSession'
import { useHasUnsentWork } from '../../services/sync/requests/useHasUnsentWork'
import { AppText } from '../../ui/AppText'
import { ActionButton } from '../../ui/business/ActionButton'
import { heading } from '../../ui/heading'
import { AppIcon } from '../../ui/icons/AppIcon'
import { KeyboardSafeFormScreen } from '../../ui/layout/KeyboardSafeFormScreen'
import { Colors, Radius, Spacing } from '../../ui/tokens'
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
  const hasUnsentWork = useHasUnsentWork()
  const { whenOnline } = useOnlineOnly()
  const [typed, setTyped] = useState('')
  const proof = (user?.phone ?? user?.username ?? '').slice(-4)
  const erase = () =>
    deleteAccount().catch((error: unknown) => ErrorHandler.handleWithTitle(error, '注销失败'))
  return (
    <KeyboardSafeFormScreen contentContainerStyle={styles.page}>
      <View style={styles.disc}>
        <AppIcon name="Alert" size={40} color={Colors.error.main} />
      </View>
      <AppText role="title" {...heading(2)} style={styles.title}>
        注销账号后，您将不能再登录
      </AppText>
      {hasUnsentWork && (
        <AppText role="body" style={styles.warning}>
          这台设备上还有未上传的改动，请先回首页同步。
        </AppText>
      )}
      <View role="list" style={styles.notes}>
        {NOTES.map((note) => (
          <AppText key={note} role="body" style={styles.note}>
            {`• ${note}`}
          </AppText>
        ))}
      </View>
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
  disc: {
    width: 80,
    height: 80,
    alignItems: 'center',
    justifyContent: 'center',
    alignSelf: 'center',
    borderRadius: 40,
    backgroundColor: Colors.error.light,
  },
  title: { fontWeight: '600', textAlign: 'center' },
  warning: {
    padding: Spacing.lg,
    borderRadius: Radius.item,
    backgroundColor: Colors.status.errorLight,
    color: Colors.error.main,
  },
  notes: { gap: Spacing.md },
  note: { color: Colors.text.secondary },
})

/*
 * Lets a signed-in user set a first password, typed twice, or leave by logging out. Both entries
 * are local state; useAccountForm checks them against the schema on each render and hands back the
 * errors for the fields, the refusal for the form, and the submit that the button and the keyboard
 * share.
 */
import { setInitialPasswordSchema } from '@corvane/shared/records'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useAppSession } from '../../services/session/useAppSession'
import { ActionButton } from '../../ui/business/ActionButton'
import { Colors, Spacing } from '../../ui/tokens'
import { AccountForm } from './AccountForm'
import { AccountPage } from './AccountPage'
import { NewPasswordField, PasswordField } from './PasswordField'
import { useAccountForm } from './useAccountForm'

/** For who has signed up by SMS. */
export function SetInitialPasswordScreen() {
  const { setInitialPassword, logout, isLoading } = useAppSession()
  const [password, setPassword] = useState('')
  const [confirmPassword, setConfirmPassword] = useState('')
  const { errors, refusal, submit } = useAccountForm({
    schema: setInitialPasswordSchema,
    typed: { password, confirmPassword },
    // The second entry serves the check on this device and isn't sent.
    send: (input) => setInitialPassword(input.password),
  })
  return (
    <AccountPage title="设置密码" subtitle="至少 8 个字符，包含字母和数字">
      <AccountForm refusal={refusal} submitLabel="完成" onSubmit={submit}>
        <NewPasswordField value={password} onChangeText={setPassword} error={errors.password} />
        <PasswordField
          label="再输入一次"
          autoComplete="new-password"
          value={confirmPassword}
          onChangeText={setConfirmPassword}
          onSubmitEditing={submit}
          error={errors.confirmPassword}
        />
      </AccountForm>
      <ActionButton
        variant="ghost"
        size="medium"
        disabled={isLoading}
        onPress={() => void logout()}
        style={styles.leave}
        textStyle={styles.leaveText}
      >
        退出登录
      </ActionButton>
    </AccountPage>
  )
}

/**
 * The way out stands apart from the form and in a quieter colour, so that it isn't taken for a
 * second way to finish.
 */
const styles = StyleSheet.create({
  leave: { alignSelf: 'center', marginTop: Spacing.lg },
  leaveText: { color: Colors.text.secondary },
})

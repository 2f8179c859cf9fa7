/*
 * Shows signing in, registration or a forgotten password on one screen, switching by local state
 * and not by routes. The phone number is held at the top and handed to each form, so it survives a
 * change of page or of sign-in method. No form's success is handled here: once the session
 * changes, what is shown next is decided elsewhere.
 */
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useAppSession } from '../../services/session/useAppSession'
import { AppText } from '../../ui/AppText'
import { ActionButton } from '../../ui/business/ActionButton'
import { TouchArea } from '../../ui/containers/TouchArea'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import { fetchMainNavigator } from '../navigation/mainCode'
import { AccountPage } from './AccountPage'
import { NewPasswordForm, PasswordSignInForm, RegistrationForm, SmsSignInForm } from './signInForms'

/**
 * Selection compares these entries by identity, so they must remain constants outside the
 * component.
 */
const SIGN_IN_WAYS = [
  { label: '密码登录', Form: PasswordSignInForm },
  { label: '验证码登录', Form: SmsSignInForm },
] as const

/** The way into the application. Where it leads is decided by the session. */
export function AuthScreen() {
  // The forgotten-password form is the one that gets its send function from here; the other forms
  // receive just the phone fields.
  const { resetPassword } = useAppSession()
  const [page, setPage] = useState<'signIn' | 'registration' | 'forgottenPassword'>('signIn')
  const [phone, setPhone] = useState('')
  const fields = { phone, onPhoneChange: setPhone }
  useEffect(() => {
    // Once this screen is drawn.
    const timer = setTimeout(fetchMainNavigator)
    // Leaving before the timer fires cancels the early fetch.
    return () => clearTimeout(timer)
  }, [])
  // Covers all values of the page type, so no default is needed; a new page without a case would
  // leave the function without a result.
  switch (page) {
    case 'signIn':
      return (
        <AccountPage title="澄序" subtitle="服装店的进销存">
          <SignIn {...fields} />
          <Turn label="忘记密码？" onPress={() => setPage('forgottenPassword')} />
          <Turn label="没有账号？注册新店" onPress={() => setPage('registration')} />
        </AccountPage>
      )
    case 'registration':
      return (
        <AccountPage title="注册新店" subtitle="用手机号开店，注册后设置密码">
          <RegistrationForm {...fields} />
          <Turn label="已有账号？去登录" onPress={() => setPage('signIn')} />
        </AccountPage>
      )
    case 'forgottenPassword':
      return (
        <AccountPage title="忘记密码" subtitle="设置新密码后，其他设备需重新登录">
          <NewPasswordForm {...fields} send={resetPassword} />
          <Turn label="返回登录" onPress={() => setPage('signIn')} />
        </AccountPage>
      )
  }
}

interface SignInProps {
  readonly phone: string
  readonly onPhoneChange: (phone: string) => void
}

function SignIn(fields: SignInProps) {
  // Starts with the password. Since this state lives in SignIn, going to another page and back
  // resets it to the first entry, while the phone number stays.
  const [way, setWay] = useState<(typeof SIGN_IN_WAYS)[number]>(SIGN_IN_WAYS[0])
  return (
    <>
      <View role="tablist" style={styles.ways}>
        {SIGN_IN_WAYS.map((other) => (
          <TouchArea
            key={other.label}
            accessibilityRole="tab"
            aria-selected={other === way}
            hitSlop={HIT_SLOP}
            onPress={() => setWay(other)}
            style={[styles.way, other === way && styles.chosenWay]}
          >
            <AppText role="action" style={other === way ? styles.chosenText : styles.text}>
              {other.label}
            </AppText>
          </TouchArea>
        ))}
      </View>
      <way.Form {...fields} />
    </>
  )
}

function Turn(props: { readonly label: string; readonly onPress: () => void }) {
  return (
    <ActionButton variant="ghost" size="medium" onPress={props.onPress} style={styles.turn}>
      {props.label}
    </ActionButton>
  )
}

/**
 * With a tab height of at least 36, 4 above and 4 below give a touch height of 44.
 */
const HIT_SLOP = { top: 4, bottom: 4 } as const

const styles = StyleSheet.create({
  ways: { flexDirection: 'row', gap: Spacing.sm, marginBottom: Spacing.md },
  way: {
    minHeight: 36,
    justifyContent: 'center',
    paddingHorizontal: Spacing.lg,
    borderRadius: Radius.round,
  },
  chosenWay: { backgroundColor: Colors.primary.light },
  text: { color: Colors.text.secondary },
  chosenText: { color: Colors.primary.main, fontWeight: '600' },
  turn: { alignSelf: 'center', marginTop: Spacing.lg },
})

/*
 * Lets the signed-in user change the password in a dialog whose open state lives in a shared
 * store, so it can be opened from elsewhere.
 */
import { closePasswordDialog, usePasswordDialog } from '../../services/session/passwordDialog'
import { useAppSession } from '../../services/session/useAppSession'
import { showToast } from '../../services/toastStore'
import { KeyboardSafeDialog } from '../../ui/dialogs/KeyboardSafeDialog'
import { NewPasswordForm } from './signInForms'

export function PasswordDialog() {
  const { isOpen } = usePasswordDialog()
  const { user, changePassword } = useAppSession()
  return (
    <KeyboardSafeDialog visible={isOpen} title="修改密码" onDismiss={closePasswordDialog}>
      <NewPasswordForm
        phone={user?.phone ?? ''}
        send={async (reset) => {
          // Closing and the toast wait for success. If the change is rejected, the dialog stays
          // open and the error passes to the form.
          await changePassword(reset)
          closePasswordDialog()
          showToast('密码已修改')
        }}
      />
    </KeyboardSafeDialog>
  )
}

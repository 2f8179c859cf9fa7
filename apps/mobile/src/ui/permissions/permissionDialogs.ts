import { createLogger } from '../../log/logger'
import { showAlert } from '../../platform/alert'
import { systemPermissions } from '../../platform/permissions'

const logger = createLogger('PermissionService')

/** Says what a permission is for, before the system asks. Whatever closes the question without a yes is a no. */
export async function confirmPermissionPurpose(title: string, message: string): Promise<boolean> {
  const goOn = { text: '继续' }
  const answer = await showAlert({
    title,
    message,
    buttons: [{ text: '暂不', style: 'cancel' }, goOn],
  })
  return answer === goOn
}

/** For a permission that only the system's settings can grant now. */
export function showPermissionSettingsAlert(title: string, message: string): void {
  const { openSettings } = systemPermissions
  if (!openSettings) {
    void showAlert({ title, message })
    return
  }
  const onPress = () => {
    openSettings().catch((error: unknown) => logger.error('打开系统设置失败:', error))
  }
  void showAlert({
    title,
    message,
    buttons: [
      { text: '取消', style: 'cancel' },
      { text: '去设置', onPress },
    ],
  })
}

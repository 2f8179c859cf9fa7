/*
 * Finds out whether the microphone, camera or photo library may be used and, where needed, asks
 * for it. An `ensure` call checks the status, explains the purpose, asks the system and ends in a
 * plain yes or no; a step is skipped when the one before has settled the matter. No answer is kept
 * here, so each call checks with the system again.
 */
import { createLogger } from '../../log/logger'
import type { PermissionKind, PermissionStatus } from '../../platform/permissionKinds'
import { systemPermissions } from '../../platform/permissions'
import { confirmPermissionPurpose, showPermissionSettingsAlert } from './permissionDialogs'

const WORDING: Readonly<
  Record<PermissionKind, { readonly name: string; readonly purpose: string }>
> = {
  microphone: {
    name: '麦克风',
    purpose: '语音识别与语音输入功能需要访问麦克风，仅在你按住说话时使用，不会后台录音。',
  },
  camera: {
    name: '相机',
    purpose: '拍照识别进货单、商品图片、吊牌时需要访问相机，仅在你主动拍照时使用。',
  },
  photoLibrary: {
    name: '相册',
    purpose: '从相册选择商品或单据图片时需要访问相册，仅在你主动选择图片时使用。',
  },
}

const logger = createLogger('PermissionService')

/** What the operating system lets the application use. `silent`: only tells whether the permission is there already. */
export const PermissionService = {
  // The three checks catch nothing: if the system's check fails, their promise rejects, whereas an
  // `ensure` call gives false.
  hasMicrophonePermission: async () => isAllowed(await check('microphone')),
  checkMicrophonePermission: () => check('microphone'),
  checkCameraPermission: () => check('camera'),
  ensureMicrophonePermission: (silent = false) => ensure('microphone', silent),
  ensureCameraPermission: (silent = false) => ensure('camera', silent),
  ensurePhotoLibraryPermission: (silent = false) => ensure('photoLibrary', silent),
  confirmCameraPurpose: () => confirmPurpose('camera'),
}

async function ensure(kind: PermissionKind, silent: boolean): Promise<boolean> {
  try {
    const status = await check(kind)
    // A silent call ends here, before any dialog, even if the permission is denied or blocked.
    if (silent || isAllowed(status)) return isAllowed(status)
    // Without `await`, a failure in `obtain` would slip past the `catch` below.
    return await obtain(kind, status)
  } catch (error) {
    logger.error(`[${kind}] 权限检查失败:`, error)
    return false
  }
}

async function obtain(kind: PermissionKind, status: PermissionStatus): Promise<boolean> {
  // Only `denied` can still be asked for. If the user declines the purpose, the system isn't asked
  // and the status stays `denied`, so the result is false without a hint at the settings.
  const mayAsk = status === 'denied' && (await confirmPurpose(kind))
  const answer = mayAsk ? await request(kind) : status
  // Reached with a permission that was blocked before as well as with one that the request has
  // just found blocked.
  if (answer === 'blocked') offerSettings(kind)
  return isAllowed(answer)
}

async function check(kind: PermissionKind): Promise<PermissionStatus> {
  const status = await systemPermissions.check(kind)
  logger.debug(`[${kind}] 权限状态: ${status}`)
  return status
}

async function request(kind: PermissionKind): Promise<PermissionStatus> {
  const status = await systemPermissions.request(kind)
  logger.info(`[${kind}] 请求权限结果: ${status}`)
  return status
}

function confirmPurpose(kind: PermissionKind): Promise<boolean> {
  return confirmPermissionPurpose(titleOf(kind), WORDING[kind].purpose)
}

function offerSettings(kind: PermissionKind): void {
  const { name, purpose } = WORDING[kind]
  showPermissionSettingsAlert(titleOf(kind), `${purpose}请在设置中允许${name}权限。`)
}

function titleOf(kind: PermissionKind): string {
  return `需要${WORDING[kind].name}权限`
}

function isAllowed(status: PermissionStatus): boolean {
  // Access to only some of the photos, as iOS offers it, is enough.
  return status === 'granted' || status === 'limited'
}

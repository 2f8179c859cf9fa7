/*
 * Asks the system under the platform's own permission names. A kind that has no name in `asked`
 * counts as granted, and the system isn't asked.
 */
import { Platform } from 'react-native'
import {
  check,
  openSettings,
  PERMISSIONS,
  type Permission,
  request,
} from 'react-native-permissions'
import type { PermissionKind, SystemPermissions } from './permissionKinds'

const { ANDROID, IOS } = PERMISSIONS

/**
 * Whatever isn't iOS gets the Android names below.
 */
const isIphone = Platform.OS === 'ios'

const asked: Readonly<Record<PermissionKind, Permission | undefined>> = {
  microphone: isIphone ? IOS.MICROPHONE : ANDROID.RECORD_AUDIO,
  camera: isIphone ? IOS.CAMERA : ANDROID.CAMERA,
  // The phone shows the photos itself, and hands over those that are chosen.
  photoLibrary: undefined,
}

export const systemPermissions: SystemPermissions = {
  check: async (kind) => (asked[kind] ? check(asked[kind]) : 'granted'),
  request: async (kind) => (asked[kind] ? request(asked[kind]) : 'granted'),
  openSettings: () => openSettings(),
}

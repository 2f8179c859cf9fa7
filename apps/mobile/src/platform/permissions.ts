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

const IOS_PERMISSIONS: Readonly<Record<PermissionKind, Permission>> = {
  microphone: IOS.MICROPHONE,
  camera: IOS.CAMERA,
  photoLibrary: IOS.PHOTO_LIBRARY,
}

const ANDROID_PERMISSIONS: Readonly<Record<PermissionKind, Permission>> = {
  microphone: ANDROID.RECORD_AUDIO,
  camera: ANDROID.CAMERA,
  // Android 13 split the access to files by what they hold.
  photoLibrary:
    Number(Platform.Version) >= 33 ? ANDROID.READ_MEDIA_IMAGES : ANDROID.READ_EXTERNAL_STORAGE,
}

const asked = Platform.OS === 'ios' ? IOS_PERMISSIONS : ANDROID_PERMISSIONS

export const systemPermissions: SystemPermissions = {
  check: (kind) => check(asked[kind]),
  request: (kind) => request(asked[kind]),
  openSettings: () => openSettings(),
}

/*
 * Takes one snapshot of the platform, its version, the system's constants and the size of the
 * window, which `screen` holds; after a rotation or resize it must be read again.
 */
import { Dimensions, Platform } from 'react-native'

export interface DeviceFacts {
  readonly platform: string
  readonly osVersion: string | number
  readonly screen: { readonly width: number; readonly height: number }
  /** As the system names them; each platform has its own. */
  readonly constants: Readonly<Record<string, unknown>>
}

export function readDeviceFacts(): DeviceFacts {
  const { width, height } = Dimensions.get('window')
  const { OS: platform, Version: osVersion, constants } = Platform
  return { platform, osVersion, screen: { width, height }, constants: { ...constants } }
}

import { Platform } from 'react-native'
import Share from 'react-native-share'

export interface SharedFile {
  /** Of a file of `files`. */
  readonly address: string
  readonly name: string
  readonly type: string
  readonly title: string
  readonly message: string
}

/** Opens the system's share sheet. Closing it without sharing is no failure. */
export async function shareFile({ address, name, ...look }: SharedFile): Promise<void> {
  const url = Platform.OS === 'ios' ? address.replace('file://', '') : address
  await Share.open({ ...look, url, filename: name, failOnCancel: false })
}

import Share from 'react-native-share'

/** Opens the system's share sheet with a picture. Closing it without sharing is no failure. */
export async function shareImage(address: string, title: string): Promise<void> {
  const url = address.startsWith('file://') ? address : `file://${address}`
  await Share.open({ url, type: 'image/png', title, failOnCancel: false })
}

import Share from 'react-native-share'

/** Opens the system's share sheet with a picture. False when the user has closed it without sharing. */
export async function shareImage(address: string, title: string): Promise<boolean> {
  const url = address.startsWith('file://') ? address : `file://${address}`
  const { success } = await Share.open({ url, type: 'image/png', title, failOnCancel: false })
  return success
}

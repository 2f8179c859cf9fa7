import { Vibration } from 'react-native'

/** What the user feels when a scan, a choice or a failure has been taken in. iPhones know one length only. */
export const HapticService = {
  success: () => Vibration.vibrate(50),
  error: () => Vibration.vibrate(500),
  selection: () => Vibration.vibrate(20),
}

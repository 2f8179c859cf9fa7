import { Vibration } from 'react-native'

/** A short tick. iPhones know one length only; a device that can't vibrate does nothing. */
export function vibrate(): void {
  Vibration.vibrate(20)
}

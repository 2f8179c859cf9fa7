import { Vibration } from 'react-native'

const MILLISECONDS = { tick: 20, error: 500 }

/** Does nothing where the device can't vibrate. iPhones know one length only. */
export function vibrate(feedback: keyof typeof MILLISECONDS): void {
  Vibration.vibrate(MILLISECONDS[feedback])
}

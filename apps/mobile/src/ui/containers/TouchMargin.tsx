import type { Insets } from 'react-native'

/** Devices widen a touch area by themselves. */
export function TouchMargin(_: { readonly hitSlop: Insets }) {
  return null
}

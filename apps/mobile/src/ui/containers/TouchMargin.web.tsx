import { type Insets, View } from 'react-native'

/** Browsers know no touch margin: an invisible child that stands out takes the touches. */
export function TouchMargin({ hitSlop }: { readonly hitSlop: Insets }) {
  const { top = 0, bottom = 0, left = 0, right = 0 } = hitSlop
  return (
    <View
      style={{ position: 'absolute', top: -top, bottom: -bottom, left: -left, right: -right }}
    />
  )
}

import { type Insets, View } from 'react-native'

/** The places of a child count from inside the border, of which there are two points at most. */
const BORDER = 2

/** Browsers know no touch margin: an invisible child that stands out takes the touches. */
export function TouchMargin({ hitSlop }: { readonly hitSlop: Insets }) {
  const reach = (margin = 0) => -margin - BORDER
  const { top, bottom, left, right } = hitSlop
  return (
    <View
      style={{
        position: 'absolute',
        top: reach(top),
        bottom: reach(bottom),
        left: reach(left),
        right: reach(right),
      }}
    />
  )
}

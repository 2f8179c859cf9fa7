import { Pressable, StyleSheet } from 'react-native'

export interface FieldTouchAreaProps {
  /** Does what a touch on the field itself does. */
  readonly onPress: () => void
  /** How far the area stands out above and below the box that holds it. */
  readonly reach?: number | undefined
}

/** Lies behind a field that is lower than a thumb needs it to be, and takes the touches beside it. */
export function FieldTouchArea({ onPress, reach = 5 }: FieldTouchAreaProps) {
  return (
    <Pressable
      aria-hidden
      accessible={false}
      tabIndex={-1}
      onPress={onPress}
      style={[styles.area, { top: -reach, bottom: -reach }]}
    />
  )
}

const styles = StyleSheet.create({
  // By itself it would cover the field in a browser.
  area: { position: 'absolute', left: 0, right: 0, zIndex: -1 },
})

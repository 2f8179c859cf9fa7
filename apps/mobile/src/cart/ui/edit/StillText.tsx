import { type StyleProp, StyleSheet, Text, type TextStyle } from 'react-native'
import { APP_MAX_FONT_SIZE_MULTIPLIER, Colors } from '../../../ui/tokens'

/** What stands in a field, where the field itself would take too long to draw. */
export function StillText(props: {
  readonly children: string
  readonly style: StyleProp<TextStyle>
}) {
  return (
    <Text
      numberOfLines={1}
      maxFontSizeMultiplier={APP_MAX_FONT_SIZE_MULTIPLIER}
      style={[styles.text, props.style]}
    >
      {props.children}
    </Text>
  )
}

const styles = StyleSheet.create({ text: { width: '100%', color: Colors.text.primary } })

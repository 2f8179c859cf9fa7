import { type StyleProp, StyleSheet, Text, type TextStyle } from 'react-native'
import { APP_MAX_FONT_SIZE_MULTIPLIER } from '../tokens'
import type { TextLayoutReport } from './fitting'
import { UnseenBox } from './UnseenBox'

export interface TextWidthProbeProps {
  readonly text: string
  readonly fontSize: number
  readonly style?: StyleProp<TextStyle>
  /** That of the text it stands for. */
  readonly maxFontSizeMultiplier?: number
  readonly onTextLayout: (layout: TextLayoutReport) => void
  readonly testID?: string | undefined
}

/** No letter is wider than this many times its size, enlarged by the system's text size. */
const WIDEST_LETTER = 1.5

/** Lays a text out on one line, unseen and without taking room, to learn its width. */
export function TextWidthProbe({
  text,
  fontSize,
  style,
  maxFontSizeMultiplier = APP_MAX_FONT_SIZE_MULTIPLIER,
  onTextLayout,
  testID,
}: TextWidthProbeProps) {
  // Left to itself the text would be cut to the width of the box around it.
  const width = text.length * fontSize * WIDEST_LETTER
  return (
    <UnseenBox>
      <Text
        key={text}
        testID={testID}
        numberOfLines={1}
        maxFontSizeMultiplier={maxFontSizeMultiplier}
        onTextLayout={onTextLayout}
        style={[style, styles.text, { fontSize, width }]}
      >
        {text}
      </Text>
    </UnseenBox>
  )
}

const styles = StyleSheet.create({
  text: { position: 'absolute' },
})

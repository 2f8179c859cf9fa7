import { StyleSheet, Text } from 'react-native'
import { boxWidth } from './boxWidth'
import type { TextWidthProbeProps } from './TextWidthProbe'
import { UnseenBox } from './UnseenBox'

// As generated content the copy can't be found, selected or read aloud beside the text it stands for.
const copyRule = document.createElement('style')
copyRule.textContent = '[data-measured-text]::before { content: attr(data-measured-text) }'
document.head.append(copyRule)

/** Browsers report no text layout: the width is that of a box around the text. */
export function TextWidthProbe({
  text,
  fontSize,
  style,
  onTextLayout,
  testID,
}: TextWidthProbeProps) {
  const copy = { dataSet: { measuredText: text } }
  return (
    <UnseenBox>
      <Text
        {...copy}
        key={text}
        testID={testID}
        numberOfLines={1}
        onLayout={(layout) =>
          onTextLayout({ nativeEvent: { lines: [{ width: boxWidth(layout) }] } })
        }
        style={[style, styles.text, { fontSize }]}
      />
    </UnseenBox>
  )
}

const styles = StyleSheet.create({
  // One line is cut to its box unless told otherwise.
  text: { position: 'absolute', width: 'auto', maxWidth: 100_000 },
})

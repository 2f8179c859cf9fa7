import {
  type StyleProp,
  StyleSheet,
  Text,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native'
import { APP_MAX_FONT_SIZE_MULTIPLIER, Colors } from '../tokens'
import { Typography } from '../typography'
import {
  fitText,
  resolveFittingTextContainerStyle,
  resolveFittingTextDisplayStyle,
} from './fitting'
import { TextWidthProbe } from './TextWidthProbe'
import { useMeasuredWidths } from './useMeasuredFontSize'

export interface FittingTextProps {
  readonly children: string
  /** Measured in place of the text shown, to give several texts one size. */
  readonly measureText?: string | undefined
  readonly maxFontSize?: number | undefined
  readonly minFontSize?: number | undefined
  readonly style?: StyleProp<TextStyle>
  readonly containerStyle?: StyleProp<ViewStyle>
  readonly fixedOverhead?: number | undefined
  readonly lineHeightOffset?: number | undefined
  /** Lets the text become smaller than `minFontSize`, down to `minimumFontScale` of its size. */
  readonly adjustsFontSizeToFit?: boolean | undefined
  readonly minimumFontScale?: number | undefined
  readonly allowWrapOnTruncation?: boolean | undefined
  /** Takes only the width that the text needs, and gives of it where room is short. */
  readonly hugsText?: boolean | undefined
  readonly enabled?: boolean | undefined
  readonly testID?: string | undefined
}

/** One line, as large as its box allows. */
export function FittingText({
  children,
  measureText = children,
  maxFontSize = Typography.bodySmall.fontSize,
  minFontSize = 11,
  style,
  containerStyle,
  fixedOverhead = 0,
  lineHeightOffset,
  adjustsFontSizeToFit = false,
  minimumFontScale = minFontSize / maxFontSize,
  allowWrapOnTruncation = false,
  hugsText = false,
  enabled = true,
  testID,
}: FittingTextProps) {
  const { widths, onContainerLayout, onMeasurementLayout } = useMeasuredWidths(enabled)
  const rules = {
    maxFont: maxFontSize,
    minFont: minFontSize,
    fixedOverhead,
    minimumFontScale: adjustsFontSizeToFit ? minimumFontScale : 1,
    mayWrap: allowWrapOnTruncation,
  }
  const { fontSize, isWrapped } = enabled
    ? fitText(rules, widths)
    : { fontSize: maxFontSize, isWrapped: false }
  const display = resolveFittingTextDisplayStyle({
    style: StyleSheet.flatten(style),
    fontSize,
    lineHeightOffset,
  })
  const box = resolveFittingTextContainerStyle(
    StyleSheet.flatten(containerStyle),
    display.lineHeight,
  )
  // Not the width of the text as it is drawn: that would grow narrower with every drawing.
  const room = widths.textWidth > 0 && { width: widths.textWidth + fixedOverhead }
  const idOf = (part: string) => testID && `${testID}-${part}`
  return (
    <View
      testID={idOf('container')}
      onLayout={onContainerLayout}
      style={[styles.box, hugsText && [styles.hugging, room], box]}
    >
      <Text
        testID={idOf('display')}
        maxFontSizeMultiplier={APP_MAX_FONT_SIZE_MULTIPLIER}
        numberOfLines={isWrapped ? 0 : 1}
        style={[styles.text, display]}
      >
        {children}
      </Text>
      <TextWidthProbe
        testID={idOf('probe')}
        text={measureText}
        fontSize={maxFontSize}
        style={style}
        onTextLayout={onMeasurementLayout}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  box: { flex: 1, minWidth: 0, justifyContent: 'center' },
  hugging: { flexGrow: 0, flexShrink: 1, flexBasis: 'auto', maxWidth: '100%' },
  text: { color: Colors.text.primary },
})

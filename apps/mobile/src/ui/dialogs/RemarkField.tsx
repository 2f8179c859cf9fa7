import { PLAIN_TEXT_FIELD } from '@corvane/shared/recognition'
import { StyleSheet } from 'react-native'
import { AppText } from '../AppText'
import { lineHeightOf } from '../density/tables'
import { useScaledCompactFont } from '../density/useDensityTokens'
import { SmartVoiceInput } from '../inputs/SmartVoiceInput'
import { Colors, Radius, Spacing } from '../tokens'
import { cutRemark, REMARK_MAX_LENGTH } from './remarkText'

interface RemarkFieldProps {
  readonly inputId: string
  readonly value: string
  readonly onChangeText: (text: string) => void
}

export function RemarkField({ inputId, value, onChangeText }: RemarkFieldProps) {
  const fontSize = useScaledCompactFont(15)
  const lineHeight = Math.max(24, lineHeightOf(fontSize))
  return (
    <>
      <SmartVoiceInput
        multiline
        selectTextOnFocus
        showIcon={false}
        textAlignVertical="top"
        inputId={inputId}
        testID="input-value-remark-input"
        voicePurposeId={PLAIN_TEXT_FIELD}
        voiceFeedbackLabel="订单备注"
        placeholder="例如：加急、需要包装、留货自提…"
        value={value}
        onChangeText={(text) => onChangeText(cutRemark(text))}
        outlineStyle={styles.outline}
        inputStyle={[styles.text, { fontSize, lineHeight }]}
      />
      <AppText role="meta" style={styles.counter}>
        {`${value.length}/${REMARK_MAX_LENGTH}`}
      </AppText>
    </>
  )
}

const styles = StyleSheet.create({
  outline: { borderRadius: Radius.item },
  text: { minHeight: 72 + 2 * Spacing.md, paddingVertical: Spacing.md },
  counter: {
    marginTop: Spacing.xs,
    marginBottom: Spacing.md,
    color: Colors.text.tertiary,
    textAlign: 'right',
  },
})

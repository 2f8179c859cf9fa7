import { PLAIN_TEXT_FIELD, PRICE_DECIMAL } from '@corvane/shared/recognition'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { SmartVoiceInput } from '../inputs/SmartVoiceInput'
import { Spacing } from '../tokens'

export interface DocumentFooterFieldProps {
  readonly remark?: string | undefined
  readonly onRemarkChange?: ((text: string) => void) | undefined
  readonly remarkPlaceholder?: string | undefined
  readonly remarkShowIcon?: boolean | undefined
  /** A label with 收 or 退 in it asks for money. */
  readonly customInputLabel?: string | undefined
  readonly customInputValue?: string | undefined
  readonly onCustomInputChange?: ((text: string) => void) | undefined
  readonly customInputPlaceholder?: string | undefined
  readonly customInputId?: string | undefined
  readonly footerFocusProps?: FooterFocusProps | undefined
}

export interface FooterFocusProps {
  readonly onFocus?: () => void
  readonly onBlur?: () => void
}

/** The one field beside a document's total: an input of the screen's own, or else the remark. */
export function DocumentFooterField(props: DocumentFooterFieldProps) {
  if (props.customInputValue !== undefined || props.onCustomInputChange) {
    return <CustomInput {...props} />
  }
  return props.onRemarkChange ? (
    <RemarkInput {...props} onRemarkChange={props.onRemarkChange} />
  ) : null
}

function CustomInput({
  customInputLabel,
  customInputValue = '',
  onCustomInputChange,
  customInputPlaceholder = '',
  customInputId = 'footer-custom-input',
  footerFocusProps,
}: DocumentFooterFieldProps) {
  const isMoney = /[收退]/.test(customInputLabel ?? '')
  return (
    <View style={styles.labelled}>
      {customInputLabel !== undefined && (
        <AppText role="label" style={styles.label}>
          {customInputLabel}
        </AppText>
      )}
      <SmartVoiceInput
        {...FIELD}
        {...footerFocusProps}
        inputId={customInputId}
        testID={customInputId}
        voicePurposeId={isMoney ? PRICE_DECIMAL : PLAIN_TEXT_FIELD}
        keyboardType={isMoney ? 'decimal-pad' : 'default'}
        voiceFeedbackLabel={customInputLabel?.trim() || '附加输入'}
        placeholder={customInputPlaceholder}
        value={customInputValue}
        editable={onCustomInputChange !== undefined}
        onChangeText={(text) => onCustomInputChange?.(text)}
        showIcon={false}
      />
    </View>
  )
}

function RemarkInput({
  remark = '',
  onRemarkChange,
  remarkPlaceholder = '添加备注...',
  remarkShowIcon = true,
  footerFocusProps,
}: DocumentFooterFieldProps & { readonly onRemarkChange: (text: string) => void }) {
  return (
    <SmartVoiceInput
      {...FIELD}
      {...footerFocusProps}
      inputId="footer-remark-input"
      testID="footer-remark-input"
      voicePurposeId={PLAIN_TEXT_FIELD}
      voiceFeedbackLabel="单据备注"
      placeholder={remarkPlaceholder}
      value={remark}
      onChangeText={onRemarkChange}
      showIcon={remarkShowIcon}
    />
  )
}

const styles = StyleSheet.create({
  labelled: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: Spacing.xs },
  label: { fontWeight: '600' },
  // A large total beside it leaves room to type.
  input: { flex: 1, minWidth: 72, minHeight: 38 },
  outline: { borderRadius: 10 },
})

const FIELD = {
  dense: true,
  selectTextOnFocus: true,
  containerStyle: styles.input,
  outlineStyle: styles.outline,
} as const

import {
  PAYMENT_METHOD_LABELS,
  PAYMENT_METHOD_PICKER_VALUES,
  type PaymentMethod,
  parseOptionalPositiveMoney,
} from '@corvane/shared/ledger'
import { formatAmountCompact, formatCurrencyCompact } from '@corvane/shared/money'
import { PRICE_DECIMAL } from '@corvane/shared/recognition'
import { useRef, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { tellRefusedText } from '../../../cart/ui/edit/refusedText'
import { useTypedFigure } from '../../../cart/ui/edit/useTypedFigure'
import { showToast } from '../../../services/toastStore'
import { presentCancellableAlertChoice } from '../../../ui/alerts/presentCancellableAlertChoice'
import type { FooterFocusProps } from '../../../ui/business/DocumentFooterField'
import { useSettlementChromeStyles } from '../../../ui/density/useDensityTokens'
import { InputValueDialog } from '../../../ui/dialogs/InputValueDialog'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { FieldTouchArea } from '../../../ui/inputs/FieldTouchArea'
import { SmartVoiceInput, type SmartVoiceInputHandle } from '../../../ui/inputs/SmartVoiceInput'
import {
  SETTLEMENT_GRID_COLUMN_GAP,
  settlementInputFixedOverhead,
} from '../../../ui/settlement/fitting'
import {
  type SettlementCellHandlers,
  SettlementReadonlyValue,
  SettlementValueCell,
} from '../../../ui/settlement/SettlementValueCell'
import { settlementValueStyles } from '../../../ui/settlement/styles'
import { useSettlementRow } from '../../../ui/settlement/useSettlementRow'
import { Colors } from '../../../ui/tokens'

export interface SettlementFields {
  readonly discount: Discount
  readonly paid: PaidAmount
  readonly method: PaymentMethod
  readonly onMethodChange: (method: PaymentMethod) => void
}

export interface Discount {
  readonly amount: number
  readonly onChange: (amount: number) => void
  /** What it may be at most. */
  readonly cap: number
  readonly inputId: string
}

export interface PaidAmount {
  readonly label: '实收' | '实付' | '实退'
  /** Empty until somebody names an amount. */
  readonly text: string
  readonly onChange: (text: string) => void
  /** For the walk-in customer, who can't owe: the amount follows from the others. */
  readonly readOnly?: boolean | undefined
  /** What 全额 pays: less what credit covers, or of a refund what was never paid for. */
  readonly due: number
  /** Of the partner's account. Undefined until it is known: nobody is to read a debt that credit covers. */
  readonly balance: number | undefined
  readonly inputId: string
}

/** The discount, what is paid at once, and how. */
export function SettlementRow({
  discount,
  paid,
  method,
  onMethodChange,
  focusProps,
}: SettlementFields & { readonly focusProps?: FooterFocusProps | undefined }) {
  const discountText = formatAmountCompact(discount.amount)
  const methodText = PAYMENT_METHOD_LABELS[method]
  const { fontSize, handlersOf } = useSettlementRow({
    discount: { text: discountText, fixedOverhead: settlementInputFixedOverhead() },
    paid: { text: paid.text, fixedOverhead: settlementInputFixedOverhead() },
    method: { text: methodText, fixedOverhead: settlementInputFixedOverhead(true) },
  })
  const chooseMethod = async () => {
    const chosen = await presentCancellableAlertChoice({
      title: '支付方式',
      actions: METHODS,
      chosen: method,
    })
    if (chosen) onMethodChange(chosen)
  }
  return (
    <View style={styles.row}>
      <DiscountCell {...discount} fontSize={fontSize} handlers={handlersOf('discount')} />
      <PaidCell
        {...paid}
        fontSize={fontSize}
        handlers={handlersOf('paid')}
        focusProps={focusProps}
      />
      <ChoiceCell
        label="方式"
        value={methodText}
        hasMenu
        onPress={chooseMethod}
        fontSize={fontSize}
        handlers={handlersOf('method')}
      />
    </View>
  )
}

interface CellLook {
  /** One for the whole row. */
  readonly fontSize: number
  readonly handlers: SettlementCellHandlers
}

function DiscountCell({ amount, onChange, cap, inputId, ...look }: Discount & CellLook) {
  const [isOpen, setOpen] = useState(false)
  const text = formatAmountCompact(amount)
  // What can't be given leaves the dialog open: a sale for nothing is nobody's slip of the finger.
  const confirm = (typed: string) => {
    const wished = parseOptionalPositiveMoney(typed) ?? 0
    if (wished !== 'invalid' && wished > cap) {
      return showToast(`优惠最多 ${formatCurrencyCompact(cap)}`)
    }
    setOpen(false)
    if (wished === 'invalid') tellRefusedText(typed)
    else onChange(wished)
  }
  return (
    <>
      <ChoiceCell label="优惠" value={text} onPress={() => setOpen(true)} {...look} />
      <InputValueDialog
        type="discount"
        visible={isOpen}
        value={text}
        inputId={inputId}
        onConfirm={confirm}
        onCancel={() => setOpen(false)}
      />
    </>
  )
}

function PaidCell({
  label,
  text,
  onChange,
  readOnly = false,
  inputId,
  focusProps,
  fontSize,
  handlers,
}: PaidAmount & CellLook & { readonly focusProps?: FooterFocusProps | undefined }) {
  const chrome = useSettlementChromeStyles()
  const field = useRef<SmartVoiceInputHandle>(null)
  const edit = useTypedFigure({
    editorKey: inputId,
    figure: text,
    text,
    read: readAmountText,
    onChange,
  })
  if (readOnly) {
    const settled = label === '实退' ? '当场退清' : '当场付清'
    return (
      <Pressable
        role="button"
        aria-label={`${label} ${text}`}
        onPress={() => showToast(`散户须${settled}，要记欠款请先选择客户`)}
        style={styles.choice}
      >
        <SettlementValueCell label={label} measureText={text} handlers={handlers}>
          <SettlementReadonlyValue value={text} fontSize={fontSize} />
        </SettlementValueCell>
      </Pressable>
    )
  }
  return (
    <SettlementValueCell label={label} measureText={text} handlers={handlers}>
      <View style={[settlementValueStyles.inputWrap, chrome.inputWrap]}>
        <FieldTouchArea reach={10} onPress={() => field.current?.focus()} />
        <SmartVoiceInput
          ref={field}
          mode="unstyled"
          inputId={inputId}
          testID={inputId}
          voicePurposeId={PRICE_DECIMAL}
          voiceFeedbackLabel={label}
          keyboardType="decimal-pad"
          selectTextOnFocus
          showIcon={false}
          placeholder="0"
          value={edit.value}
          onChangeText={edit.onChangeText}
          onFocus={focusProps?.onFocus}
          onBlur={() => {
            edit.onBlur()
            focusProps?.onBlur?.()
          }}
          containerStyle={settlementValueStyles.inputContainer}
          inputStyle={[settlementValueStyles.cellValue, { fontSize }]}
        />
      </View>
    </SettlementValueCell>
  )
}

function ChoiceCell({
  label,
  value,
  hasMenu = false,
  onPress,
  fontSize,
  handlers,
}: CellLook & {
  readonly label: string
  readonly value: string
  readonly hasMenu?: boolean
  readonly onPress: () => void
}) {
  const chrome = useSettlementChromeStyles()
  return (
    <Pressable
      role="button"
      aria-label={`${label} ${value}`}
      onPress={onPress}
      style={({ pressed }) => [styles.choice, pressed && styles.pressed]}
    >
      <SettlementValueCell label={label} measureText={value} handlers={handlers}>
        <View style={[settlementValueStyles.inputWrap, chrome.inputWrap, styles.value]}>
          <SettlementReadonlyValue value={value} fontSize={fontSize} style={styles.text} />
          {hasMenu && <AppIcon name="chevron-down" size={16} color={Colors.text.tertiary} />}
        </View>
      </SettlementValueCell>
    </Pressable>
  )
}

function readAmountText(typed: string): string | undefined {
  if (typed.trim() === '') return ''
  const amount = parseOptionalPositiveMoney(typed) ?? 0
  return amount === 'invalid' ? undefined : String(amount)
}

const METHODS = PAYMENT_METHOD_PICKER_VALUES.map((value) => ({
  value,
  text: PAYMENT_METHOD_LABELS[value],
}))

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: SETTLEMENT_GRID_COLUMN_GAP },
  choice: { flex: 1, flexDirection: 'row' },
  pressed: { opacity: 0.7 },
  value: { flexDirection: 'row', alignItems: 'center' },
  text: { width: 'auto' },
})

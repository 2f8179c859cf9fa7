import { formatCurrencyCompact } from '@corvane/shared/money'
import { HIDDEN_AMOUNT } from '@corvane/shared/records'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { ActionButton } from '../../../ui/business/ActionButton'
import { BusinessDocumentFooter } from '../../../ui/business/BusinessDocumentFooter'
import type { FooterFocusProps } from '../../../ui/business/DocumentFooterField'
import { isLowWindow } from '../../../ui/density/density'
import { useLayoutDimensions } from '../../../ui/density/LayoutProvider'
import { useChromeSize } from '../../../ui/density/useDensityTokens'
import { useIsTablet } from '../../../ui/density/useIsTablet'
import { useHasSideColumn } from '../../../ui/entry/useHasSideColumn'
import { useHasVoiceFabSlot } from '../../../ui/entry/VoiceFabRoom'
import { VOICE_FAB_SLOT } from '../../../ui/entry/voiceFabDock'
import { Colors, Spacing } from '../../../ui/tokens'
import { OpenAmount, TOTAL_SIZE } from './OpenAmount'
import { RemarkAndDay, type RemarkAndDayProps } from './RemarkAndDay'
import { type SettlementFields, SettlementRow } from './SettlementRow'

export interface OrderSummarySectionProps extends RemarkAndDayProps {
  /** What the lines hold: "3款", "12件", or with a label "退货 ¥35". */
  readonly stats: readonly SummaryStat[]
  readonly payable: Payable | PlainTotal
  /** Missing on documents that are not paid at once. */
  readonly settlement?: SettlementFields | undefined
  readonly confirm: ConfirmButton
  /** What else can be done with the lines. The header has to lead there, too: narrow windows have no room for it. */
  readonly aside?: Pick<ConfirmButton, 'label' | 'onPress'> | undefined
  /** Those of `useSmartLayout`, so that the section rides on the keyboard while it is typed in. */
  readonly focusProps?: FooterFocusProps | undefined
}

export interface SummaryStat {
  readonly label?: string | undefined
  readonly value: string
}

export interface Payable {
  /** "应收", "应付" or "应退". */
  readonly label: string
  /** Never below 0: the label says who pays. */
  readonly amount: number
  /** For users who may not see it. */
  readonly masked?: boolean | undefined
}

/** Of documents that nobody pays. */
export interface PlainTotal {
  readonly label: string
  readonly text: string
  /** For a difference; otherwise it is written like any other text. */
  readonly color?: string | undefined
}

export interface ConfirmButton {
  readonly label: string
  readonly onPress: () => void
  readonly loading?: boolean | undefined
  readonly disabled?: boolean | undefined
}

/** Docked below the lines of a document: what it comes to, how it is paid, and the button that writes it. */
export function OrderSummarySection({
  stats,
  payable,
  settlement,
  confirm,
  aside,
  focusProps,
  ...remarkAndDay
}: OrderSummarySectionProps) {
  const { width, height } = useLayoutDimensions()
  const hasSideColumn = useHasSideColumn()
  const isLow = isLowWindow(height) && width >= LEAST_ROW_WIDTH
  const isInOneRow = (useIsTablet() && !hasSideColumn) || isLow
  const hasSlot = useHasVoiceFabSlot()
  const totalSize = useChromeSize(TOTAL_SIZE)
  const settlementRow = settlement && <SettlementRow {...settlement} focusProps={focusProps} />
  return (
    <BusinessDocumentFooter
      flatDock
      topContent={
        <View style={styles.rows}>
          <View style={styles.stats}>
            <Stats stats={stats} isHalf={hasSlot} />
            {hasSlot && <View style={VOICE_FAB_SLOT} />}
            <RemarkAndDay {...remarkAndDay} />
          </View>
          {!isInOneRow && settlementRow}
        </View>
      }
      totalLabel={payable.label}
      totalValue={'text' in payable ? payable.text : textOf(payable)}
      totalValueStyle={{
        fontSize: totalSize,
        ...('text' in payable && { color: payable.color ?? Colors.text.primary }),
      }}
      beforeActionContent={
        <>
          {settlement && 'amount' in payable && !payable.masked && (
            <OpenAmount payable={payable.amount} {...settlement.paid} />
          )}
          {isInOneRow && settlementRow && <View style={styles.beside}>{settlementRow}</View>}
          {aside && width >= LEAST_ASIDE_WIDTH && (
            <View style={!isInOneRow && styles.aside}>
              <ActionButton
                variant="ghost"
                size="medium"
                onPress={aside.onPress}
                style={styles.asideButton}
              >
                {aside.label}
              </ActionButton>
            </View>
          )}
        </>
      }
      actionLabel={confirm.label}
      onAction={confirm.onPress}
      isActionLoading={confirm.loading}
      isActionDisabled={confirm.disabled}
    />
  )
}

function textOf({ amount, masked = false }: Payable): string {
  return masked ? HIDDEN_AMOUNT : formatCurrencyCompact(amount)
}

function Stats({
  stats,
  isHalf,
}: Pick<OrderSummarySectionProps, 'stats'> & {
  /** As wide as what stands on the other side of the voice button. */
  readonly isHalf: boolean
}) {
  const isLong = stats.some(({ label }) => label !== undefined)
  return (
    <AppText
      role="body"
      numberOfLines={isHalf ? undefined : 1}
      style={isHalf ? styles.half : styles.text}
    >
      {stats.map(({ label, value }, index) => (
        <AppText key={label ?? value} role="body" style={styles.value}>
          {index > 0 && (
            <AppText role="body" style={styles.label}>
              {isHalf && isLong && index === stats.length - 1 ? '\n' : ' · '}
            </AppText>
          )}
          {label && <AppText role="body" style={styles.label}>{`${label} `}</AppText>}
          {value}
        </AppText>
      ))}
    </AppText>
  )
}

/** Narrower windows have no room for the fields between the total and the button. */
const LEAST_ROW_WIDTH = 560
/** Below it, the button would lie on 全额. */
const LEAST_ASIDE_WIDTH = 340

const styles = StyleSheet.create({
  // Room for a thumb between the fields and the button.
  rows: { gap: Spacing.xs, paddingBottom: Spacing.xs },
  stats: { minHeight: 32, flexDirection: 'row', alignItems: 'center', gap: Spacing.md },
  // Beside the main button, whatever the amounts before it come to: they change as a field is left for it.
  aside: { flexGrow: 1, alignItems: 'flex-end', marginRight: Spacing.sm },
  asideButton: { paddingHorizontal: Spacing.sm },
  // Large totals become smaller rather than the fields.
  beside: { flex: 1, minWidth: 340, paddingHorizontal: Spacing.md },
  text: { flexShrink: 0 },
  half: { flex: 1 },
  label: { color: Colors.text.tertiary },
  value: { fontWeight: '600', fontVariant: ['tabular-nums'] },
})

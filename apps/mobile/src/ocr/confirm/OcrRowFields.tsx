/*
 * Offers the code, quantity and price that were read from a slip row for correction, and turns
 * each committed text into a session action. Nothing is kept here: the fields show what the row
 * holds, so a correction becomes visible when the session hands down a changed row. Rows with one
 * price get a quantity and a price field. Rows priced by colour and size show those two as figures
 * and are corrected line by line below.
 */
import { formatCurrencyCompact, readTypedWholeNumber } from '@corvane/shared/money'
import {
  formatIdentifierCodeForDisplay,
  formatOcrMultiSkuUnitPriceSummary,
  getPurchaseOcrProposedDisplayCode,
  hasInvalidOcrQuantity,
  hasInvalidOcrUnitPrice,
  hasUnreadSkuPrice,
  isMixedPriceOcrRow,
  isOcrAmountMismatch,
  PRICE_DECIMAL,
  QUANTITY_INTEGER,
  resolveOcrRowDisplayAmount,
} from '@corvane/shared/recognition'
import type { Dispatch } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { FieldNote } from '../../ui/inputs/FieldNote'
import { Colors, Spacing } from '../../ui/tokens'
import { CommittedField } from './CommittedField'
import { needsPostCartSkuAllocation, withTypedCode } from './rowTexts'
import { SkuAllocationPriceRows } from './SkuAllocationPriceRows'
import type { OcrConfirmAction, OcrConfirmRow } from './session'
import { takeTypedPrice } from './typedPrice'

interface OcrRowFieldsProps {
  readonly row: OcrConfirmRow
  readonly dispatch: Dispatch<OcrConfirmAction>
}

/** What was read, for the user to correct. */
export function OcrRowFields({ row, dispatch }: OcrRowFieldsProps) {
  // The breakdown is both counted for the quantity figure and listed as price lines, so the two
  // agree.
  const { id: rowId, skuBreakdown } = row
  // A size that the slip prices twice has no price until the user has said which.
  const hasOwnPrices =
    isMixedPriceOcrRow(row) || row.issues.some(({ code }) => code === 'SAME_SKU_MIXED_PRICE')
  // In the branch with own prices the quantity can't be typed, except when it is invalid; then the
  // field comes back, since the row couldn't be put right otherwise.
  return (
    <View style={styles.fields}>
      <CommittedField
        label="AI识别商品"
        placeholder="AI识别商品"
        shown={formatIdentifierCodeForDisplay(getPurchaseOcrProposedDisplayCode(row))}
        autoCapitalize="none"
        error={row.codeConflictHint !== undefined}
        onCommit={(code) => {
          // The typed code is worked into the fields of the present row, and the result replaces
          // the identifier fields as a whole rather than one by one.
          const fields = withTypedCode(row, code)
          dispatch({ type: 'IDENTIFIER_FIELDS_REPLACED', rowId, fields })
        }}
      />
      <FieldNote isError>{row.codeConflictHint}</FieldNote>
      <View style={styles.pair}>
        {hasOwnPrices ? (
          <>
            {hasInvalidOcrQuantity(row) ? (
              <QuantityField row={row} dispatch={dispatch} />
            ) : (
              <Figure label="数量" text={`${row.quantity} · ${skuBreakdown.length} 个规格`} />
            )}
            <Figure label="单价" text={formatOcrMultiSkuUnitPriceSummary(row)} />
          </>
        ) : (
          <>
            <QuantityField row={row} dispatch={dispatch} />
            <PriceField row={row} dispatch={dispatch} />
          </>
        )}
      </View>
      <Amount row={row} />
      {hasOwnPrices && (
        <SkuAllocationPriceRows
          rows={skuBreakdown}
          onSkuUnitPriceChange={({ colorName, sizeName, unitPrice }) => {
            // Only the names and the price are taken over. Colour and size together tell the
            // session which line is meant, and other values of the line stay out of the action.
            const cell = { colorName, sizeName, unitPrice }
            dispatch({ type: 'SKU_BREAKDOWN_UNIT_PRICE_CHANGED', rowId, ...cell })
          }}
        />
      )}
    </View>
  )
}

function QuantityField({ row, dispatch }: OcrRowFieldsProps) {
  const { id: rowId, quantity, quantityMissing } = row
  // The quantity of such a row is settled after it has been added, so a figure stands in for the
  // field. The number that was read is kept in view as a reference: 24 gives "识别参考 24 · 入车后为 0".
  if (needsPostCartSkuAllocation(row)) {
    return <Figure label="数量" text="入车后分配" note={`识别参考 ${quantity} · 入车后为 0`} />
  }
  return (
    <CommittedField
      isBesideOthers
      label="数量"
      placeholder="请输入数量"
      shown={quantityMissing ? '' : String(quantity)}
      keyboardType="number-pad"
      voicePurposeId={QUANTITY_INTEGER}
      error={hasInvalidOcrQuantity(row)}
      onCommit={(text) => {
        // Text without a readable whole number is committed as 0 and replaces the old quantity.
        // This differs from the price field, which keeps its value in that case.
        const typed = readTypedWholeNumber(text) ?? 0
        dispatch({ type: 'QUANTITY_CHANGED', rowId, quantity: typed })
      }}
    />
  )
}

function PriceField({ row, dispatch }: OcrRowFieldsProps) {
  const { id: rowId, unitPrice } = row
  // A price that is missing, or one that leaves some line unread, is not shown as a number. The
  // user then sees the placeholder and not a figure to be taken as certain.
  return (
    <CommittedField
      isBesideOthers
      label="单价"
      placeholder="请输入单价"
      shown={unitPrice === undefined || hasUnreadSkuPrice(row) ? '' : String(unitPrice)}
      keyboardType="decimal-pad"
      voicePurposeId={PRICE_DECIMAL}
      error={hasInvalidOcrUnitPrice(row)}
      onCommit={(text) => {
        const typed = takeTypedPrice(text)
        // Undefined means that no price could be taken from the text, and the row keeps what it
        // had. The comparison is with undefined, so a price of 0 would still be dispatched.
        if (typed !== undefined) dispatch({ type: 'UNIT_PRICE_CHANGED', rowId, unitPrice: typed })
      }}
    />
  )
}

/** Beside what the slip says, where that differs. */
function Amount({ row }: Pick<OcrRowFieldsProps, 'row'>) {
  // The calculated amount is always shown; the ticket amount joins it only on a mismatch, so a
  // single figure means that no difference was found.
  return (
    <View style={styles.amount}>
      <AppText role="body">{`金额 ${formatCurrencyCompact(resolveOcrRowDisplayAmount(row))}`}</AppText>
      {isOcrAmountMismatch(row) && (
        <AppText role="body" style={styles.mismatch}>
          {`票据 ${formatCurrencyCompact(row.ticketAmount)}`}
        </AppText>
      )}
    </View>
  )
}

interface FigureProps {
  readonly label: string
  readonly text: string
  /**
   * Shown in the warning colour beneath the text; without it the figure has just its label and
   * value.
   */
  readonly note?: string
}

/** Stands where a field would be that can't be typed in here. */
function Figure({ label, text, note }: FigureProps) {
  return (
    <View style={styles.figure}>
      <AppText role="meta" style={styles.label}>
        {label}
      </AppText>
      <AppText role="body">{text}</AppText>
      {note && (
        <AppText role="meta" style={styles.mismatch}>
          {note}
        </AppText>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  fields: { gap: Spacing.md },
  pair: { flexDirection: 'row', gap: Spacing.md },
  amount: { flexDirection: 'row', gap: Spacing.lg },
  mismatch: { color: Colors.warning.main },
  figure: { flex: 1, gap: Spacing.xxs },
  label: { color: Colors.text.tertiary },
})

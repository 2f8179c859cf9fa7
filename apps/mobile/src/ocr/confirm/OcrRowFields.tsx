import { isWritableUnitPrice } from '@corvane/shared/money'
import {
  applyPurchaseOcrDisplayCodeToFields,
  formatIdentifierCodeForDisplay,
  getPurchaseOcrProposedDisplayCode,
  hasInvalidOcrQuantity,
  hasInvalidOcrUnitPrice,
  isMixedPriceOcrRow,
  parseHandwrittenPrice,
  QUANTITY_INTEGER,
} from '@corvane/shared/recognition'
import { type Dispatch, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { FormTextField, type FormTextFieldProps } from '../../ui/dialogs/fields'
import { FieldNote } from '../../ui/inputs/FieldNote'
import { Spacing } from '../../ui/tokens'
import type { OcrConfirmAction, OcrConfirmRow } from './session'

interface OcrRowFieldsProps {
  readonly row: OcrConfirmRow
  readonly dispatch: Dispatch<OcrConfirmAction>
}

/** What was read, for the user to correct. */
export function OcrRowFields({ row, dispatch }: OcrRowFieldsProps) {
  const { id: rowId, quantity, unitPrice, identifierFields } = row
  const setCode = (code: string) => {
    const fields = applyPurchaseOcrDisplayCodeToFields(code, row.editedFields ?? identifierFields)
    const named = fields.map(({ name, value }) => ({ name, value: value ?? '' }))
    dispatch({ type: 'IDENTIFIER_FIELDS_REPLACED', rowId, fields: named })
  }
  return (
    <View style={styles.fields}>
      <CommittedField
        label="款号"
        shown={formatIdentifierCodeForDisplay(getPurchaseOcrProposedDisplayCode(row))}
        autoCapitalize="characters"
        error={row.codeConflictHint !== undefined}
        onCommit={setCode}
      />
      <FieldNote isError>{row.codeConflictHint}</FieldNote>
      {isMixedPriceOcrRow(row) || row.issues.some(({ code }) => code === 'SAME_SKU_MIXED_PRICE') ? (
        row.skuBreakdown.map(({ colorName, sizeName, quantity: pieces, unitPrice: price }) => (
          <CommittedField
            key={`${colorName}/${sizeName}`}
            label={`${colorName}/${sizeName} × ${pieces} 单价`}
            shown={price === undefined ? '' : String(price)}
            keyboardType="decimal-pad"
            error={price === undefined}
            onCommit={(text) => {
              const typed = parseHandwrittenPrice(text)
              if (!isWritableUnitPrice(typed)) return
              const cell = { colorName, sizeName, unitPrice: typed }
              dispatch({ type: 'SKU_BREAKDOWN_UNIT_PRICE_CHANGED', rowId, ...cell })
            }}
          />
        ))
      ) : (
        <View style={styles.pair}>
          <CommittedField
            label="数量"
            shown={row.quantityMissing ? '' : String(quantity)}
            keyboardType="number-pad"
            voicePurposeId={QUANTITY_INTEGER}
            error={hasInvalidOcrQuantity(row)}
            onCommit={(text) => {
              const typed = /^\d+$/.test(text.trim()) ? Number(text) : 0
              dispatch({ type: 'QUANTITY_CHANGED', rowId, quantity: typed })
            }}
          />
          <CommittedField
            label="单价"
            shown={unitPrice === undefined ? '' : String(unitPrice)}
            keyboardType="decimal-pad"
            error={hasInvalidOcrUnitPrice(row)}
            onCommit={(text) => {
              const typed = parseHandwrittenPrice(text)
              if (isWritableUnitPrice(typed)) {
                dispatch({ type: 'UNIT_PRICE_CHANGED', rowId, unitPrice: typed })
              }
            }}
          />
        </View>
      )}
    </View>
  )
}

interface CommittedFieldProps extends Omit<FormTextFieldProps, 'value' | 'onChangeText'> {
  readonly shown: string
  readonly onCommit: (text: string) => void
}

/** Keeps what is typed to itself until the user goes on: half a price is no price. */
function CommittedField({ shown, onCommit, ...field }: CommittedFieldProps) {
  const [typed, setTyped] = useState<string>()
  return (
    <FormTextField
      {...field}
      value={typed ?? shown}
      onChangeText={setTyped}
      onBlur={() => {
        if (typed !== undefined && typed.trim() !== shown) onCommit(typed)
        setTyped(undefined)
      }}
      containerStyle={styles.field}
    />
  )
}

const styles = StyleSheet.create({
  fields: { gap: Spacing.md },
  pair: { flexDirection: 'row', gap: Spacing.md },
  field: { flexGrow: 1, flexShrink: 1, marginBottom: 0 },
})

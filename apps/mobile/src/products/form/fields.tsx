/** What the product form is built from. */

import { formatScreenQty } from '@corvane/shared/catalog'
import { PRICE_DECIMAL, QUANTITY_INTEGER, type VoicePurposeId } from '@corvane/shared/recognition'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { resolveTypedPrice, resolveTypedQuantity } from '../../cart/ui/edit/drafts'
import { FormTextField } from '../../ui/dialogs/fields'
import { FieldNote } from '../../ui/inputs/FieldNote'

interface FigureFieldProps {
  readonly label: string
  /** What is in force; what is typed stands in its place until the field is left. */
  readonly text: string
  readonly onType: (text: string) => void
  readonly keyboardType: 'decimal-pad' | 'number-pad'
  readonly voicePurposeId: VoicePurposeId
  readonly error?: boolean | undefined
}

/** A figure counts as it is typed, so that what follows from it is in sight at once. */
function FigureField({ text, onType, ...field }: FigureFieldProps) {
  const [typed, setTyped] = useState<string>()
  return (
    <FormTextField
      {...field}
      value={typed ?? text}
      onChangeText={(next) => {
        setTyped(next)
        onType(next)
      }}
      onBlur={() => setTyped(undefined)}
      containerStyle={styles.input}
    />
  )
}

export function FormPriceField({
  label,
  price,
  onChangePrice,
  note,
  error,
}: {
  readonly label: string
  readonly price: number | null
  /** Null when the field was emptied. */
  readonly onChangePrice: (price: number | null, text: string) => void
  readonly note?: string | undefined
  readonly error?: string | undefined
}) {
  return (
    <View style={styles.field}>
      <FigureField
        label={label}
        keyboardType="decimal-pad"
        voicePurposeId={PRICE_DECIMAL}
        error={error !== undefined}
        text={price === null ? '' : String(price)}
        onType={(text) => {
          const value = resolveTypedPrice(text)
          if (value !== undefined) onChangePrice(value, text)
        }}
      />
      <FieldNote isError={error !== undefined}>{error ?? note}</FieldNote>
    </View>
  )
}

export function FormQuantityField({
  label,
  quantity,
  onChangeQuantity,
}: {
  readonly label: string
  readonly quantity: number
  readonly onChangeQuantity: (quantity: number) => void
}) {
  return (
    <FigureField
      label={label}
      keyboardType="number-pad"
      voicePurposeId={QUANTITY_INTEGER}
      text={quantity === 0 ? '' : formatScreenQty(quantity)}
      onType={(text) => {
        const value = resolveTypedQuantity(text, 0, 0)
        if (value !== undefined) onChangeQuantity(value)
      }}
    />
  )
}

const styles = StyleSheet.create({
  field: { flex: 1, minWidth: 0 },
  input: { marginBottom: 0 },
})

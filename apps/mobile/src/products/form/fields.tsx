/** What the product form is built from. */

import { formatScreenQty } from '@corvane/shared/catalog'
import { PRICE_DECIMAL, QUANTITY_INTEGER, type VoicePurposeId } from '@corvane/shared/recognition'
import { useId } from 'react'
import { StyleSheet, View } from 'react-native'
import { resolveTypedPrice, resolveTypedQuantity } from '../../cart/ui/edit/drafts'
import { useTypedFigure } from '../../cart/ui/edit/useTypedFigure'
import { FormTextField } from '../../ui/dialogs/fields'
import { FieldNote } from '../../ui/inputs/FieldNote'

interface FigureFieldProps<Figure> {
  readonly label: string
  readonly figure: Figure
  readonly text: string
  readonly read: (typed: string) => Figure | undefined
  readonly onChange: (figure: Figure, typed: string) => void
  readonly keyboardType: 'decimal-pad' | 'number-pad'
  readonly voicePurposeId: VoicePurposeId
  readonly error?: boolean | undefined
}

function FigureField<Figure>({ figure, text, read, onChange, ...field }: FigureFieldProps<Figure>) {
  const edit = useTypedFigure({ editorKey: useId(), figure, text, read, onChange })
  return <FormTextField {...field} {...edit} containerStyle={styles.input} />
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
        figure={price}
        text={price === null ? '' : String(price)}
        read={resolveTypedPrice}
        onChange={onChangePrice}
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
      figure={quantity}
      text={quantity === 0 ? '' : formatScreenQty(quantity)}
      read={(typed) => resolveTypedQuantity(typed, 0, 0)}
      onChange={onChangeQuantity}
    />
  )
}

const styles = StyleSheet.create({
  field: { flex: 1, minWidth: 0 },
  input: { marginBottom: 0 },
})

/** What the product form is built from. */

import { formatScreenQty } from '@corvane/shared/catalog'
import { PRICE_DECIMAL, QUANTITY_INTEGER } from '@corvane/shared/recognition'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { resolveTypedPrice, resolveTypedQuantity } from '../../cart/ui/edit/drafts'
import { AppText } from '../../ui/AppText'
import { PlatformPressable } from '../../ui/containers/PlatformPressable'
import { FormTextField, type FormTextFieldProps } from '../../ui/dialogs/fields'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors, Spacing } from '../../ui/tokens'

/** Below a field: what is wrong with it, or how its value came about. */
export function FieldNote({
  children,
  isError = false,
}: {
  readonly children: string | null | undefined
  readonly isError?: boolean | undefined
}) {
  if (!children) return null
  return (
    <AppText
      role="meta"
      accessibilityLiveRegion={isError ? 'polite' : 'none'}
      style={[styles.note, isError && styles.error]}
    >
      {children}
    </AppText>
  )
}

interface FigureFieldProps
  extends Pick<FormTextFieldProps, 'label' | 'containerStyle' | 'inputId'> {
  readonly note?: string | undefined
}

/** A price counts as it is typed, so that what follows from it is in sight at once. */
export function FormPriceField({
  price,
  onChangePrice,
  note,
  ...field
}: FigureFieldProps & {
  readonly price: number | null
  /** Null when the field was emptied. */
  readonly onChangePrice: (price: number | null, text: string) => void
}) {
  const [typed, setTyped] = useState<string>()
  return (
    <View style={styles.field}>
      <FormTextField
        {...field}
        keyboardType="decimal-pad"
        voicePurposeId={PRICE_DECIMAL}
        value={typed ?? (price === null ? '' : String(price))}
        onChangeText={(text) => {
          setTyped(text)
          const value = resolveTypedPrice(text)
          if (value !== undefined) onChangePrice(value, text)
        }}
        onBlur={() => setTyped(undefined)}
        containerStyle={styles.input}
      />
      <FieldNote>{note}</FieldNote>
    </View>
  )
}

export function FormQuantityField({
  quantity,
  onChangeQuantity,
  note,
  ...field
}: FigureFieldProps & {
  readonly quantity: number
  readonly onChangeQuantity: (quantity: number) => void
}) {
  const [typed, setTyped] = useState<string>()
  return (
    <View>
      <FormTextField
        {...field}
        keyboardType="number-pad"
        voicePurposeId={QUANTITY_INTEGER}
        value={typed ?? (quantity === 0 ? '' : formatScreenQty(quantity))}
        onChangeText={(text) => {
          setTyped(text)
          const value = resolveTypedQuantity(text, 0, 0)
          if (value !== undefined) onChangeQuantity(value)
        }}
        onBlur={() => setTyped(undefined)}
        containerStyle={styles.input}
      />
      <FieldNote>{note}</FieldNote>
    </View>
  )
}

/** Leads to where its value is chosen. */
export function ChoiceRow({
  label,
  value,
  onPress,
}: {
  readonly label: string
  readonly value: string
  readonly onPress: () => void
}) {
  return (
    <PlatformPressable
      accessibilityRole="button"
      accessibilityLabel={`${label}：${value}`}
      onPress={onPress}
      style={styles.choice}
    >
      <AppText role="body" style={styles.choiceLabel}>
        {label}
      </AppText>
      <AppText role="body" numberOfLines={1} style={styles.choiceValue}>
        {value}
      </AppText>
      <AppIcon name="ChevronRight" size={18} color={Colors.text.tertiary} />
    </PlatformPressable>
  )
}

const styles = StyleSheet.create({
  field: { flex: 1, minWidth: 0 },
  input: { marginBottom: 0 },
  note: { marginTop: Spacing.xs, color: Colors.text.tertiary },
  error: { color: Colors.danger },
  choice: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  choiceLabel: { color: Colors.text.secondary },
  choiceValue: { flex: 1, textAlign: 'right' },
})

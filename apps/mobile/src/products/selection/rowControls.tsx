/** What a row of the selection offers at its end: to add the product, to count it or to take it out again. */

import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { policyOf } from '../../cart/policies/policies'
import type { CartScene } from '../../cart/scenes'
import { PackQuantityUnitAffix } from '../../cart/ui/edit/PackUnitAffix'
import type { PackQuantityUnit } from '../../cart/ui/edit/packUnit'
import { CartQuantityStepper } from '../../cart/ui/edit/QuantityStepper'
import { useQuantityStepperEdit } from '../../cart/ui/edit/useQuantityStepperEdit'
import { buildInlineQuantityInputWidth } from '../../cart/ui/formula/layout'
import { selectionQuantity } from '../../cart/ui/matrix/voiceLabels'
import { AppText } from '../../ui/AppText'
import { TouchArea } from '../../ui/containers/TouchArea'
import { thumbSlop } from '../../ui/containers/thumbSlop'
import { useChromeSize, useTypeRoleStyle } from '../../ui/density/useDensityTokens'
import { AppIcon } from '../../ui/icons/AppIcon'
import { sameControl } from '../../ui/taps/strayTaps'
import { Colors, Radius } from '../../ui/tokens'

/**
 * Carries the same sameControl id as QuantityStepper does for this product, so the two count as
 * one control although they are different components. Keep both ids derived from the product id
 * alone.
 */
export function AddOnlyButton({
  productBusinessId,
  label,
  onPress,
  isPending = false,
}: {
  readonly productBusinessId: string
  readonly label: string
  readonly onPress: () => void
  /**
   * Blocks further presses and swaps the icon for a spinner in a circle of the same size, so the
   * row does not shift while the product is being added.
   */
  readonly isPending?: boolean
}) {
  const size = useChromeSize(28)
  const iconSize = useChromeSize(18)
  return (
    <TouchArea
      nativeID={sameControl(productBusinessId)}
      accessibilityLabel={label}
      aria-busy={isPending}
      disabled={isPending}
      hitSlop={thumbSlop(size, size)}
      onPress={onPress}
      style={[styles.round, styles.add, { width: size, height: size }, isPending && styles.pending]}
    >
      {isPending ? (
        <ActivityIndicator size="small" color={Colors.text.onPrimary} />
      ) : (
        <AppIcon name="Add" size={iconSize} color={Colors.text.onPrimary} />
      )}
    </TouchArea>
  )
}

export function RemoveButton({
  compactSize,
  onPress,
}: {
  /**
   * The size before density scaling. The touch slop is worked out from the scaled result, so a
   * smaller button does not need its own slop.
   */
  readonly compactSize: number
  readonly onPress: () => void
}) {
  const size = useChromeSize(compactSize)
  return (
    <TouchArea
      accessibilityLabel="取消选择"
      hitSlop={thumbSlop(size, size)}
      onPress={onPress}
      style={[styles.round, styles.remove, { width: size, height: size }]}
    >
      <AppIcon name="Close" size={useChromeSize(14)} color={Colors.text.secondary} />
    </TouchArea>
  )
}

/** A quantity that is the sum of colours and sizes, or of several lines. */
export function MultiSpecReadonly({
  quantity,
  packQuantityUnit,
  onRemove,
}: {
  /**
   * Already formatted by the caller; nothing here calculates with it.
   */
  readonly quantity: string
  readonly packQuantityUnit: PackQuantityUnit | undefined
  readonly onRemove: () => void
}) {
  // There is no plus or minus, because one tap could not say which colour, size or line it meant;
  // the product can only be taken out as a whole. The unit gets a small trailing slop because the
  // remove button follows closely.
  return (
    <View style={styles.counted}>
      <AppText role="numeric" style={styles.quantity}>
        {quantity}
      </AppText>
      {packQuantityUnit && <PackQuantityUnitAffix {...packQuantityUnit} trailingHitSlop={2} />}
      <RemoveButton compactSize={22} onPress={onRemove} />
    </View>
  )
}

export function QuantityStepper({
  productBusinessId,
  productCode,
  scene,
  quantity,
  packQuantityUnit,
  onIncrement,
  onDecrement,
  onSetQuantity,
  onBeginEdit,
}: {
  readonly productBusinessId: string
  readonly productCode: string
  readonly scene: CartScene
  /** As it is shown: in packs on a line in packs. */
  readonly quantity: number
  readonly packQuantityUnit: PackQuantityUnit | undefined
  readonly onIncrement: () => void
  readonly onDecrement: () => void
  /**
   * Receives the quantity as shown, not in pieces. The cart selection converts it: 3 on a line in
   * packs of 12 is stored as 36.
   */
  readonly onSetQuantity: (quantity: number) => void
  readonly onBeginEdit: () => void
}) {
  const { fontSize } = useTypeRoleStyle('numeric')
  // The edit hook and the input itself must get the same id, so it is built once. The scene is
  // part of it, which keeps fields for one product in different scenes apart.
  const inputId = `${scene}-selection-qty-${productBusinessId}`
  // A typed 0 is accepted in any scene, while an emptied field depends on the policy. With 6
  // committed, emptying it gives 0 where the scene's minimum is 0, and otherwise goes back to 6.
  const edit = useQuantityStepperEdit({
    editorKey: `product-selection-qty-${productBusinessId}`,
    inputId,
    committedQuantity: quantity,
    minQuantity: 0,
    // As on the lines of a cart: who empties the field has not asked for one piece.
    emptyQuantity: policyOf(scene).minQuantity === 0 ? 0 : quantity,
    onCommit: onSetQuantity,
  })
  // Wraps a change into a press handler that bumps the step revision first, so the edit state
  // already knows of a step when the new quantity comes back through the props.
  const step = (change: () => void) => () => {
    edit.bumpStepRevision()
    change()
  }
  // Decrementing stays possible at 1, since the cart selection answers it there by removing the
  // line instead of storing 0.
  return (
    <View nativeID={sameControl(productBusinessId)} style={styles.stepper}>
      <CartQuantityStepper
        quantityText={edit.quantityText}
        isFocused={edit.isFocused}
        canDecrement
        inputId={inputId}
        stepRevision={edit.stepRevision}
        boxRef={edit.keyboardTargetRef}
        voiceFeedbackLabel={selectionQuantity(productCode)}
        qtyInputWidth={buildInlineQuantityInputWidth(edit.quantityText, fontSize)}
        onPrepareStep={edit.onPrepareStep}
        onDecrement={step(onDecrement)}
        onIncrement={step(onIncrement)}
        onChangeText={edit.onChangeText}
        onFocus={() => {
          // The row is asked to scroll into place before the edit state takes the focus.
          onBeginEdit()
          edit.onFocus()
        }}
        onBlur={edit.onBlur}
        onSubmitEditing={edit.onSubmitEditing}
        onPressBeforeFocus={edit.onPressBeforeFocus}
      />
      {packQuantityUnit && <PackQuantityUnitAffix {...packQuantityUnit} />}
    </View>
  )
}

/**
 * The fixed minimum width keeps short quantities centred and stops the unit and the button from
 * shifting between one digit and two.
 */
const styles = StyleSheet.create({
  round: { alignItems: 'center', justifyContent: 'center', borderRadius: Radius.round },
  add: { backgroundColor: Colors.primary.main },
  pending: { opacity: 0.6 },
  remove: { backgroundColor: Colors.interactive.disabled },
  counted: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  quantity: { minWidth: 20, fontWeight: '700', textAlign: 'center' },
  stepper: { flexDirection: 'row', alignItems: 'center' },
})

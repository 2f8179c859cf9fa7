/*
 * Draws the quantity of a line as a stepper, with its pack unit beside it. Typed text goes to the
 * quantity editor that is passed in, while steps go to updateQuantity from the line's context. The
 * rule for when the quantity is read-only is exported, so that the resting line can choose the
 * same look.
 */
import { formatScreenQty } from '@corvane/shared/catalog'
import { StyleSheet, View } from 'react-native'
import { useTypeRoleStyle } from '../../../ui/density/useDensityTokens'
import type { CartPackContext } from '../../packs'
import { policyOf } from '../../policies/policies'
import { PACK_UNIT_GAP, PackQuantityUnitAffix } from '../edit/PackUnitAffix'
import { resolvePackQuantityUnitAffixProps, resolvePackQuantityUnitLabel } from '../edit/packUnit'
import { CartQuantityStepper } from '../edit/QuantityStepper'
import { estimateCartFormulaQuantityUnitWidth } from '../formula/layout'
import { voiceField } from '../matrix/voiceLabels'
import { useProductItemContext } from './LineProvider'
import type { LineEditors } from './useLineEditors'

interface LineQuantityProps {
  readonly editors: LineEditors
  readonly inputWidth?: number | undefined
  readonly controlHeight?: number | undefined
  readonly fontSize?: number | undefined
}

/** The quantity of a line and its unit, where there are two. */
export function LineQuantity(props: LineQuantityProps) {
  return (
    <View style={styles.quantity}>
      <LineQuantityStepper {...props} />
      <LineQuantityUnit editors={props.editors} />
    </View>
  )
}

/** Typed, stepped, or the sum of the cells. */
export function LineQuantityStepper({
  editors: { quantity, fields },
  inputWidth,
  controlHeight,
  fontSize,
}: LineQuantityProps) {
  const { scene, config, updateQuantity, ...item } = useProductItemContext()
  const readOnly = isQuantityReadOnly(item)
  const { effectiveQuantity } = quantity
  // Both buttons come through here, so that neither leaves out the revision that the stepper
  // receives as stepRevision. Only the sign differs: -1 for minus, 1 for plus.
  const step = (steps: number) => {
    quantity.bumpStepRevision()
    updateQuantity(steps)
  }
  // A read-only field shows the effective quantity, as nobody types a text there. Minus is off at
  // the minimum of the scene: with a minimum of 1, a quantity of 2 can still go down and 1 can't.
  // A line without a scene can go down to 0.
  return (
    <CartQuantityStepper
      quantityText={readOnly ? formatScreenQty(effectiveQuantity) : quantity.quantityText}
      readOnly={readOnly}
      isFocused={quantity.isFocused}
      canDecrement={effectiveQuantity > (scene ? policyOf(scene).minQuantity : 0)}
      inputId={fields.quantityInputId}
      stepRevision={quantity.stepRevision}
      boxRef={quantity.keyboardTargetRef}
      voiceFeedbackLabel={config.quantityLabel || voiceField.quantity}
      qtyInputWidth={inputWidth}
      controlHeight={controlHeight}
      fontSize={fontSize}
      onPrepareStep={quantity.onPrepareStep}
      onDecrement={() => step(-1)}
      onIncrement={() => step(1)}
      onChangeText={quantity.onChangeText}
      onFocus={() => {
        // Not for a step: the list would move the button away from under the finger.
        item.onInteractionStart?.()
        // The host hears of the interaction first, then the editor takes the focus.
        quantity.onFocus()
      }}
      onBlur={quantity.onBlur}
      onSubmitEditing={quantity.onSubmitEditing}
      onPressBeforeFocus={quantity.onPressBeforeFocus}
    />
  )
}

/**
 * Changing the unit sets the pack price mode of the line, so it concerns the price as well as the
 * quantity. Where no unit is resolved, nothing is drawn.
 */
export function LineQuantityUnit({ editors }: Pick<LineQuantityProps, 'editors'>) {
  const { setPackPriceMode } = useProductItemContext()
  const unit = resolvePackQuantityUnitAffixProps({ ...editors.pack, onChange: setPackPriceMode })
  return unit && <PackQuantityUnitAffix {...unit} trailingHitSlop={24} />
}

/** 0 for goods without packs. */
export function useLineQuantityUnitWidth(pack: CartPackContext): number {
  // Read before the early return, since React needs the same hooks on each render. The unit is
  // taken to be one font size wide per letter: two letters at 16 put 32 into the estimate, and the
  // gap is added to the result.
  const { fontSize } = useTypeRoleStyle('numeric')
  if (!pack.hasValidPack) return 0
  const unit = resolvePackQuantityUnitLabel(pack.isPackPrice, pack.packUnitName)
  return estimateCartFormulaQuantityUnitWidth(unit.length * fontSize) + PACK_UNIT_GAP
}

/**
 * Either reason is enough: several specs, or a quantity that comes from the cells. It asks for
 * just these two fields, so LineStill can call it without a provider around it.
 */
export function isQuantityReadOnly({
  data,
  quantityLocked,
}: Pick<ReturnType<typeof useProductItemContext>, 'data' | 'quantityLocked'>): boolean {
  return data.specMode === 'multi' || quantityLocked
}

const styles = StyleSheet.create({ quantity: { flexDirection: 'row', alignItems: 'center' } })

/*
 * Draws the unit after a quantity and, where packs are allowed, makes it a switch between packs
 * and pieces. The touch blurs the focused voice inputs; the press then finalises the registered
 * editors before onChange gets the opposite of isPackPrice. What was typed is thus committed under
 * the old unit.
 */
import { formatPackUnitSuffix } from '@corvane/shared/catalog'
import { StyleSheet } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { blurFocusedSmartVoiceInputs } from '../../../ui/inputs/focusedInputs'
import { Colors } from '../../../ui/tokens'
import { useInlineEditContext } from './InlineEditContext'
import { type PackQuantityUnit, resolvePackQuantityUnitLabel } from './packUnit'

export interface PackQuantityUnitAffixProps extends PackQuantityUnit {
  readonly allowPackOption?: boolean | undefined
  /**
   * How far to the right of the label a tap still counts. On the left it is 4 of the gap of 16,
   * which leaves 12 to the quantity.
   */
  readonly trailingHitSlop?: number | undefined
  readonly testID?: string | undefined
}

/** Between a quantity and its unit: room for the thumb on the plus. */
export const PACK_UNIT_GAP = 16

/** The unit after a quantity. A tap shows the line in packs or in pieces; what it holds stays. */
export function PackQuantityUnitAffix({
  packUnitName,
  isPackPrice,
  onChange,
  allowPackOption = true,
  trailingHitSlop = 8,
  testID = 'pack-quantity-unit',
}: PackQuantityUnitAffixProps) {
  const { runWithFinalizedEdits } = useInlineEditContext()
  // The label takes the left margin itself when it stands alone. Inside the touch area that margin
  // is on the outer box, and both together would make the gap 32 instead of 16.
  const label = (
    <AppText role="numeric" style={[styles.label, !allowPackOption && styles.button]}>
      {resolvePackQuantityUnitLabel(allowPackOption && isPackPrice, packUnitName)}
    </AppText>
  )
  if (!allowPackOption) return label
  const pack = formatPackUnitSuffix(packUnitName)
  return (
    <TouchArea
      testID={testID}
      accessibilityLabel={isPackPrice ? `按${pack}，点按改为按个` : `按个，点按改为按${pack}`}
      accessibilityState={{ selected: isPackPrice }}
      hitSlop={{ top: 12, bottom: 12, left: 4, right: trailingHitSlop }}
      onPressIn={blurFocusedSmartVoiceInputs}
      onPress={() => runWithFinalizedEdits(onChange)(!isPackPrice)}
      style={styles.button}
    >
      {label}
    </TouchArea>
  )
}

const styles = StyleSheet.create({
  button: { flexShrink: 0, marginLeft: PACK_UNIT_GAP },
  label: {
    minWidth: 18,
    color: Colors.primary.main,
    fontWeight: '600',
    textAlign: 'center',
  },
})

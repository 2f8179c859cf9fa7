/*
 * Draws the row below the formula, with the retail price field, the barcode, the choice of spec
 * mode and the toggle of the colours and sizes, as far as the line calls for them. The line and
 * its write callbacks come from the product item context, the names of the fields and the pricing
 * flags from the editors. A change of spec mode and the toggle both pass through
 * runWithFinalizedEdits before they act on the line. With nothing to show, the row isn't drawn at
 * all.
 */
import { displayUnitPrice, type SpecMode } from '@corvane/shared/catalog'
import { unitPriceValue } from '@corvane/shared/money'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { thumbSlop } from '../../../ui/containers/thumbSlop'
import { useCartMetaStyles } from '../../../ui/density/useDensityTokens'
import { Colors, Spacing } from '../../../ui/tokens'
import { resolveCartDisplayRatio } from '../../packs'
import { resolvePurchaseRetailIntent } from '../../purchaseDraft/retailIntent'
import { useInlineEditContext } from '../edit/InlineEditContext'
import { InlineMoneyField } from '../edit/InlineMoneyField'
import { voiceField } from '../matrix/voiceLabels'
import { useProductItemContext } from './LineProvider'
import { RefinementToggle } from './RefinementToggle'
import { unifiedStyles } from './styles'
import type { LineEditors } from './useLineEditors'

/** Below the formula: colours and sizes, and what else a new product needs. */
export function MetaRow({ editors }: { readonly editors: LineEditors }) {
  const { data, showSkuMatrix, showSpecModePicker, isNewProductDraft } = useProductItemContext()
  // The barcode is shown for a new product draft alone, and one of blanks counts as none in the
  // check below.
  const barcode = isNewProductDraft ? data.draftProductMeta?.barcode?.trim() : undefined
  // Where the mode can be picked, 'multi' alone is enough for a toggle, even before there is a
  // matrix to show.
  const hasPanel = showSkuMatrix || (showSpecModePicker && data.specMode === 'multi')
  const { showSuggestedRetailEditor } = editors.pricing
  // The picker is asked for by itself, since in 'single' mode hasPanel can be false while the user
  // must still be able to switch to 'multi'.
  if (!hasPanel && !showSpecModePicker && !showSuggestedRetailEditor && !barcode) return null
  return (
    <View style={[metaStyles.row, showSuggestedRetailEditor && metaStyles.withField]}>
      {showSuggestedRetailEditor && <RetailPrice editors={editors} />}
      {barcode && (
        <AppText role="meta" numberOfLines={1} style={metaStyles.barcode}>
          {`条形码 ${barcode}`}
        </AppText>
      )}
      <View style={metaStyles.specs}>
        {showSpecModePicker && <SpecModePicker />}
        {hasPanel && <LineRefinementToggle />}
      </View>
    </View>
  )
}

/** What the new product will sell at. */
function RetailPrice({ editors: { fields } }: { readonly editors: LineEditors }) {
  const { data, updatePurchaseRetailIntent, onInteractionStart } = useProductItemContext()
  const { retailPrice } = useCartMetaStyles()
  // The intent is held per piece, and the field shows it for the display unit of the line. The
  // write in lineActions.ts goes back by the same ratio, so 120 typed on a line in packs of 12 is
  // kept as 10. An unknown price stays undefined instead of turning into a zero.
  const piecePrice = unitPriceValue(resolvePurchaseRetailIntent(data))
  return (
    <View style={unifiedStyles.formulaInlineGroup}>
      <AppText role="label" style={metaStyles.label}>
        {voiceField.retailPrice}
      </AppText>
      <InlineMoneyField
        canEdit
        canDisplay
        editorKey={fields.retailEditorKey}
        inputId={fields.retailInputId}
        testIDPrefix={fields.retailInputId}
        committedValue={
          piecePrice === undefined
            ? undefined
            : displayUnitPrice(piecePrice, resolveCartDisplayRatio(data))
        }
        fontSize={retailPrice.fontSize}
        voiceFeedbackLabel={voiceField.retailPrice}
        onCommit={updatePurchaseRetailIntent}
        onInteractionStart={onInteractionStart}
      />
    </View>
  )
}

/**
 * The order here is the order on screen, and it must agree with the picker's styles, which give
 * 'single' the left half and the other mode the right one.
 */
const SPEC_MODES: readonly { readonly mode: SpecMode; readonly label: string }[] = [
  { mode: 'single', label: '单规格' },
  { mode: 'multi', label: '多规格' },
]

function SpecModePicker() {
  const { data, setSpecMode, onInteractionStart } = useProductItemContext()
  const { runWithFinalizedEdits } = useInlineEditContext()
  const { specMode } = useCartMetaStyles()
  // Left and right are zeroed after the spread, so that the touch area of one half doesn't reach
  // into its neighbour; it grows only upwards and downwards.
  const slop = { ...thumbSlop(specMode.lineHeight + 4), left: 0, right: 0 }
  return (
    <View role="radiogroup" style={unifiedStyles.specModeSegment}>
      {SPEC_MODES.map(({ mode, label }) => {
        const isChosen = mode === data.specMode
        return (
          <TouchArea
            key={mode}
            accessibilityRole="radio"
            aria-checked={isChosen}
            hitSlop={slop}
            onPress={() => {
              // A tap on the mode already chosen still counts as an interaction with the line,
              // though it changes nothing.
              onInteractionStart?.()
              // runWithFinalizedEdits returns a wrapped setSpecMode, which is then called with the
              // mode.
              if (!isChosen) runWithFinalizedEdits(setSpecMode)(mode)
            }}
            style={[
              unifiedStyles.specModeHalf,
              isChosen && unifiedStyles.specModeHalfSelected,
              mode === 'single' ? unifiedStyles.specModeLeft : unifiedStyles.specModeRight,
            ]}
          >
            <AppText
              role="body"
              style={[
                specMode,
                unifiedStyles.specModeText,
                isChosen && unifiedStyles.specModeTextSelected,
              ]}
            >
              {label}
            </AppText>
          </TouchArea>
        )
      })}
    </View>
  )
}

/**
 * RefinementToggle wraps this whole callback in runWithFinalizedEdits, so it must not be wrapped
 * here again. In the picker, by contrast, the wrapper holds setSpecMode alone and
 * onInteractionStart runs before it.
 */
function LineRefinementToggle() {
  const { isExpanded, toggleExpand, onInteractionStart } = useProductItemContext()
  const toggle = () => {
    onInteractionStart?.()
    toggleExpand()
  }
  return <RefinementToggle isOpen={isExpanded} onPress={toggle} />
}

/**
 * The automatic left margin of specs pushes the picker and the toggle to the far end of the row,
 * whatever stands before them.
 */
export const metaStyles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: Spacing.sm },
  // A thumb tells its field from the one above.
  withField: { marginTop: Spacing.sm },
  specs: { flexDirection: 'row', alignItems: 'center', gap: Spacing.md, marginLeft: 'auto' },
  label: { color: Colors.text.secondary },
  barcode: { flexShrink: 1, color: Colors.text.secondary },
})

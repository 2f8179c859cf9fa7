/*
 * Puts together the choice of a colour, the sizes of that colour and the catalogue actions. The
 * source holds the data and the selected colour; the selected size is state of this panel, set by
 * the size list and handed on to CatalogActions. Choosing a colour goes through
 * runWithFinalizedEdits, so that open edits are settled before the fields change. A prompt
 * replaces the list while no colour is found or the colour has no sizes.
 */
import { specAxisNoun } from '@corvane/shared/catalog'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSpecAxisLabels } from '../../../services/settings/specAxisLabels'
import { AppText } from '../../../ui/AppText'
import { Colors, Spacing } from '../../../ui/tokens'
import { CatalogActions } from '../attributes/CatalogActions'
import { ColorChipRow } from '../attributes/ColorChipRow'
import { useInlineEditContext } from '../edit/InlineEditContext'
import { unifiedStyles } from '../line/styles'
import { ColumnHeaderBatchFillTipBanner } from '../list/tips'
import { MatrixTable } from './MatrixTable'
import { SizePanel } from './SizePanel'
import type { SkuRefinementSource } from './source'
import { type BatchFillTipScene, shouldShowColumnHeaderBatchFillTip } from './tipScenes'

export interface SkuRefinementPanelProps {
  readonly source: SkuRefinementSource
  /** Tells the fields of this panel from those of others. */
  readonly idPrefix: string
  /** Whose colours and sizes are offered. */
  readonly scope?: string | undefined
  /**
   * Null where no tip is wanted; otherwise the columns decide as well.
   */
  readonly tipScene: BatchFillTipScene | null
}

/** The colours of a line or a product, and the sizes of the chosen one with their prices and quantities. */
export function SkuRefinementPanel({ source, idPrefix, scope, tipScene }: SkuRefinementPanelProps) {
  // Undefined until a size is tapped. It is kept above the keyed list, so it outlasts a change of
  // colour.
  const [selectedSizeId, selectSize] = useState<string>()
  const { runWithFinalizedEdits } = useInlineEditContext()
  const { skuBreakdown, selectedColorId, columns } = source
  // Undefined, too, when the selected id isn't in the breakdown; the prompt then asks for a colour
  // and the tip is not enabled.
  const color = skuBreakdown.find(({ colorId }) => colorId === selectedColorId)
  // Both lists take SizeListProps, but they are different components, so a switch between them
  // mounts the fields anew.
  const SizeList = columns.length > 0 ? MatrixTable : SizePanel
  // The key of the list is the colour, so another colour gets new fields instead of taking over
  // those of the last one.
  return (
    <View style={[unifiedStyles.refinementPanel, styles.panel]}>
      {tipScene && shouldShowColumnHeaderBatchFillTip(tipScene, columns) && (
        <ColumnHeaderBatchFillTipBanner scene={tipScene} enabled={color !== undefined} />
      )}
      {skuBreakdown.length > 0 && (
        <ColorChipRow
          colors={skuBreakdown}
          selectedColorId={selectedColorId}
          onSelect={runWithFinalizedEdits(source.onColorSelect)}
        />
      )}
      {color && color.sizes.length > 0 ? (
        <View style={unifiedStyles.sizeSection}>
          <SizeList
            key={color.colorId}
            source={source}
            color={color}
            idPrefix={idPrefix}
            selectedSizeId={selectedSizeId}
            onSelectSize={selectSize}
          />
        </View>
      ) : (
        <EmptyPrompt axis={color ? 'size' : 'color'} />
      )}
      <CatalogActions source={source} scope={scope} selectedSizeId={selectedSizeId} />
    </View>
  )
}

/** In place of what isn't there yet; the button that adds it is below. */
function EmptyPrompt({ axis }: { readonly axis: 'color' | 'size' }) {
  // Takes its word from the axis labels, like the heading above the names of the sizes, so that
  // both say the same.
  const noun = specAxisNoun(useSpecAxisLabels(), axis)
  return (
    <AppText role="body" style={styles.prompt}>
      {'点下方 '}
      <AppText role="title" style={styles.plus}>
        +
      </AppText>
      {` 添加${noun}`}
    </AppText>
  )
}

const styles = StyleSheet.create({
  panel: { gap: Spacing.sm },
  prompt: {
    paddingVertical: Spacing.md,
    color: Colors.text.secondary,
    fontWeight: '600',
    textAlign: 'center',
  },
  plus: { color: Colors.primary.main, fontWeight: '700' },
})

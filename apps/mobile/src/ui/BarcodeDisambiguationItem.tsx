import { inventoryMetricGloss } from '@corvane/shared/catalog'
import { nameProductCode } from '@corvane/shared/recognition'
import { formatSensitiveInventory } from '@corvane/shared/records'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { AppText } from './AppText'
import {
  type BarcodeDisambiguationCandidate,
  formatRetailPriceLabel,
  inventoryToneStyle,
} from './barcodeCandidate'
import { TouchArea } from './containers/TouchArea'
import { ProductThumbnail } from './ProductThumbnail'
import { Colors, Radius, Spacing } from './tokens'

export interface BarcodeDisambiguationItemProps {
  readonly candidate: BarcodeDisambiguationCandidate
  /** The barcode that several products carry. */
  readonly identity: string
  readonly canViewSensitiveInventory: boolean
  /** A choice is being applied. */
  readonly selectInFlight: boolean
  readonly onSelect?: ((identity: string, productBusinessId: string) => void) | undefined
  readonly itemContainerStyle?: StyleProp<ViewStyle>
}

export function BarcodeDisambiguationItem({
  candidate,
  identity,
  canViewSensitiveInventory,
  selectInFlight,
  onSelect,
  itemContainerStyle,
}: BarcodeDisambiguationItemProps) {
  const { productBusinessId, code, retailPrice, imageUrl, imageMediaRef } = candidate
  return (
    <View
      testID={`barcode-disambiguation-row-${productBusinessId}`}
      style={[styles.row, itemContainerStyle, selectInFlight && styles.waiting]}
    >
      <ProductThumbnail
        testID={`barcode-disambiguation-thumb-${productBusinessId}`}
        imageUrl={imageUrl}
        imageMediaRef={imageMediaRef}
        disabled={selectInFlight}
      />
      <TouchArea
        testID={`barcode-disambiguation-select-${productBusinessId}`}
        disabled={selectInFlight}
        hitSlop={HIT_SLOP}
        onPress={() => onSelect?.(identity, productBusinessId)}
        style={styles.text}
      >
        <AppText role="body" numberOfLines={1} style={styles.code}>
          {nameProductCode(code)}
        </AppText>
        <View style={styles.figures}>
          <AppText role="meta" numberOfLines={1} style={[styles.meta, styles.price]}>
            {formatRetailPriceLabel(retailPrice, candidate)}
          </AppText>
          <Stock candidate={candidate} isVisible={canViewSensitiveInventory} />
        </View>
      </TouchArea>
    </View>
  )
}

function Stock(props: {
  readonly candidate: BarcodeDisambiguationCandidate
  readonly isVisible: boolean
}) {
  const { candidate, isVisible } = props
  const quantity = candidate.inventory ?? 0
  const gloss = inventoryMetricGloss(quantity, candidate.readPack, isVisible)
  return (
    <View style={styles.stock}>
      <AppText
        role="meta"
        numberOfLines={1}
        style={[styles.meta, inventoryToneStyle(quantity, isVisible)]}
      >
        {`库存 ${formatSensitiveInventory(quantity, isVisible)}`}
      </AppText>
      {gloss !== undefined && (
        <AppText role="meta" style={styles.gloss}>
          {gloss}
        </AppText>
      )}
    </View>
  )
}

const HIT_SLOP = { top: 2, bottom: 2 } as const

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: Spacing.md,
    borderRadius: Radius.medium,
    backgroundColor: Colors.background.tertiary,
  },
  waiting: { opacity: 0.5 },
  text: { flex: 1, minWidth: 0 },
  code: { fontWeight: '600' },
  figures: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    gap: Spacing.md,
    marginTop: Spacing.xs,
  },
  meta: { color: Colors.text.secondary, fontVariant: ['tabular-nums'] },
  price: { flex: 1 },
  stock: { flexShrink: 0, alignItems: 'flex-end' },
  gloss: { marginTop: Spacing.xxs, color: Colors.text.tertiary },
})

/*
 * Shows panels that open beside a button, collapsible blocks, candidates that share one barcode,
 * and product pictures in several sizes. Each Panel and each Candidate holds its own state, so
 * opening or choosing one leaves the others as they are. The sample data and the picture stand at
 * the end of the module and are read when the components render. What a candidate shows of its
 * stock also depends on the permission check of the surrounding rights provider.
 */
import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { usePermissionCheck } from '../../services/rights/rights'
import { AppText } from '../AppText'
import {
  BarcodeDisambiguationItem,
  type BarcodeDisambiguationItemProps,
} from '../BarcodeDisambiguationItem'
import type { BarcodeDisambiguationCandidate } from '../barcodeCandidate'
import { ActionButton } from '../business/ActionButton'
import { useContentDensity } from '../density/ContentDensityProvider'
import { chromeHeight } from '../density/tables'
import { useActionButtonChromeStyles } from '../density/useDensityTokens'
import { CollapsibleBlock } from '../detail/CollapsibleBlock'
import { DetailInfoRow } from '../detail/DetailInfoRow'
import { InlinePanel } from '../detail/InlinePanel'
import { ProductThumbnail } from '../ProductThumbnail'
import { Colors, Spacing } from '../tokens'
import { GalleryCard } from './GalleryCard'
import { GalleryStage } from './GalleryStage'

export function PanelsSection() {
  return (
    <>
      <GalleryCard title="浮动面板">
        <Panel direction="down" label="向下打开" />
        <Panel direction="up" label="向上打开" />
      </GalleryCard>
      <GalleryCard title="折叠块">
        <GalleryStage>
          <CollapsibleBlock title="收起的块" rightElement={<Count />}>
            <Rows />
          </CollapsibleBlock>
          <CollapsibleBlock title="打开的块" defaultExpanded rightElement={<Count />}>
            <Rows />
          </CollapsibleBlock>
        </GalleryStage>
        <CollapsibleBlock embedded title="卡片里的块" defaultExpanded>
          <Rows />
        </CollapsibleBlock>
      </GalleryCard>
      <GalleryCard title="同码商品">
        {CANDIDATES.map((candidate) => (
          <Candidate key={candidate.productBusinessId} candidate={candidate} />
        ))}
        <Candidate candidate={{ productBusinessId: 'p5', code: 'A1028' }} selectInFlight />
      </GalleryCard>
      <GalleryCard title="商品图">
        <View style={styles.row}>
          <ProductThumbnail size={30} />
          <ProductThumbnail />
          <ProductThumbnail imageUrl={PICTURE} />
          <ProductThumbnail size={100} imageUrl={PICTURE} />
        </View>
      </GalleryCard>
    </>
  )
}

/**
 * The button toggles the panel, while the panel's own onClose can only close it. The fixed height
 * of the surrounding view gives the panel a small screen to open in, and overflow hidden cuts off
 * what would leave it. For the upward direction the button moves to the lower end.
 */
function Panel({
  direction,
  label,
}: {
  readonly direction: 'down' | 'up'
  readonly label: string
}) {
  const [isOpen, setOpen] = useState(false)
  // The button's minimum height plus a gap, taken from the density styles so that the offset
  // follows the button when the density changes. It is passed for both ends, as the button stands
  // at the top in one example and at the bottom in the other.
  const besideButton = useActionButtonChromeStyles().medium.minHeight + Spacing.sm
  return (
    <View style={[styles.screen, direction === 'up' && styles.buttonBelow]}>
      <ActionButton size="medium" variant="secondary" onPress={() => setOpen(!isOpen)}>
        {label}
      </ActionButton>
      <InlinePanel
        visible={isOpen}
        onClose={() => setOpen(false)}
        title="筛选"
        direction={direction}
        topOffset={besideButton}
        bottomOffset={besideButton}
        maxHeight={200}
      >
        <View style={styles.panel}>
          <Rows />
          <Rows />
        </View>
      </InlinePanel>
    </View>
  )
}

/**
 * The labels serve as keys and must differ within one call. Two Rows side by side don't clash,
 * since each is a component with its own list of children.
 */
function Rows(): ReactNode {
  return ['客户', '仓库', '经手人'].map((label) => (
    <DetailInfoRow key={label} label={label} value="全部" showDivider />
  ))
}

function Count() {
  return <AppText role="meta">3 项</AppText>
}

/**
 * Wraps the item with a memory of the last choice and prints it below, which makes a press
 * visible. Before the first choice the state is undefined and no text is rendered. Both paddings
 * go through chromeHeight with the current density.
 */
function Candidate({
  selectInFlight = false,
  candidate,
}: Partial<BarcodeDisambiguationItemProps> & {
  readonly candidate: BarcodeDisambiguationCandidate
}) {
  const density = useContentDensity()
  const { checkPermission } = usePermissionCheck()
  const [chosen, setChosen] = useState<string>()
  return (
    <>
      <BarcodeDisambiguationItem
        candidate={candidate}
        identity="6901234567892"
        canViewSensitiveInventory={checkPermission('sensitive.inventory.view')}
        selectInFlight={selectInFlight}
        onSelect={(identity) => setChosen(identity)}
        itemContainerStyle={{
          paddingVertical: chromeHeight(density, 12),
          paddingHorizontal: chromeHeight(density, 16),
        }}
      />
      {chosen && <AppText role="meta">{`已选择 ${chosen}`}</AppText>}
    </>
  )
}

/**
 * The markup has to be encoded: a bare # from the colour would start the fragment of the URI and
 * cut the picture off there. The constant must stay above CANDIDATES, which reads it while the
 * module loads.
 */
const PICTURE = `data:image/svg+xml,${encodeURIComponent(
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 8 8"><rect width="8" height="8" fill="${Colors.tertiary.main}"/></svg>`,
)}`

/**
 * Covers the edges of the data: a pack price with a ratio of 12, a very large price, a code of
 * blanks with a negative stock and no price, and a code of 60 characters (6 times 10) with a price
 * of 0. The productBusinessId is the React key, so it must stay unique.
 */
const CANDIDATES: readonly BarcodeDisambiguationCandidate[] = [
  {
    productBusinessId: 'p1',
    code: 'A1024',
    retailPrice: 99.5,
    inventory: 25,
    readPack: { isPackPrice: true, packRatio: 12, packUnitName: '盒' },
    imageUrl: PICTURE,
  },
  { productBusinessId: 'p2', code: 'A1025', retailPrice: 12345678.9, inventory: 5 },
  { productBusinessId: 'p3', code: '  ', inventory: -3 },
  { productBusinessId: 'p4', code: 'A1027-'.repeat(10), retailPrice: 0, inventory: 6 },
]

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: Spacing.md },
  screen: { height: 280, overflow: 'hidden' },
  buttonBelow: { justifyContent: 'flex-end' },
  panel: { paddingHorizontal: Spacing.lg },
})

/*
 * Shows the goods side of a partner's account as one list whose header carries the summary, the
 * switch between products and documents, and the product search. The rows come from the ranking or
 * from the documents, depending on a choice kept in this component. Data, search text and
 * navigation belong to the caller. Pack data is read for the products on show, to explain their
 * quantities. For a supplier, amounts are masked when the user may not see purchase prices.
 */
import { countedQuantityGloss } from '@corvane/shared/catalog'
import type { GoodsSummary } from '@corvane/shared/ledger'
import { formatCurrencyFixed } from '@corvane/shared/money'
import { PRODUCT_LIST_SEARCH } from '@corvane/shared/recognition'
import { type ReactElement, useMemo, useRef, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useReadPackDisplayMap } from '../../screenData/products/useReadPackDisplayMap'
import { useSessionShop } from '../../services/session/useSessionShop'
import { AppText } from '../../ui/AppText'
import { SegmentedTabBar, segmentedTabBarShellStyles } from '../../ui/choices/SegmentedTabBar'
import { useChromeSize } from '../../ui/density/useDensityTokens'
import { FlashListStickyLayout } from '../../ui/entry/FlashListStickyLayout'
import { AppIcon } from '../../ui/icons/AppIcon'
import { type InputSource, SmartVoiceInput } from '../../ui/inputs/SmartVoiceInput'
import { INPUT_FIELD_TOKENS } from '../../ui/inputs/tokens'
import { KEEPS_FIGURES_IN_SIGHT } from '../../ui/lists/AppFlashList'
import { useKeyboardAvoidanceTarget } from '../../ui/lists/keyboardBump/useKeyboardAvoidance'
import type { ListHandle } from '../../ui/lists/listHandle'
import { Colors, Spacing } from '../../ui/tokens'
import type { PartnerProduct } from '../data/goods'
import type { GoodsDocument } from '../data/goodsDocuments'
import { BusinessDocCard } from './BusinessDocCard'
import { getPrimaryLabels } from './labels'
import { PartnerGoodsSummaryGrid } from './PartnerGoodsSummaryGrid'
import { PartnerProductCard } from './PartnerProductCard'
import { useHidesPurchaseAmounts } from './purchaseAmounts'
import { SectionActionHeader } from './SectionActionHeader'

/**
 * Products are cut to this number here in the tab, whereas documents are shown as they are handed
 * in. With 20 products the list has 8 rows, while the count above it still reads 20 个.
 */
export const PARTNER_GOODS_PRODUCTS_PREVIEW = 8
export const PARTNER_GOODS_RECENT_DOCS_PREVIEW = 5

export interface PartnerGoodsTabProps {
  readonly partnerType: 'customer' | 'supplier'
  /**
   * Drawn above the summary, inside the list, so it scrolls along with the rows.
   */
  readonly listHeader?: ReactElement | undefined
  readonly summary: GoodsSummary | undefined
  readonly summaryLoading: boolean
  readonly summaryError: boolean
  readonly productRanking?: readonly PartnerProduct[] | undefined
  readonly productRankingLoading: boolean
  readonly onViewAllProducts: () => void
  readonly onProductPress: (product: PartnerProduct) => void
  /**
   * Held by the caller. The tab does not narrow the ranking by it: it fills the search field, goes
   * to the product cards as their keyword and decides which empty text is shown.
   */
  readonly goodsSearchText: string
  readonly onGoodsSearchTextChange: (text: string) => void
  readonly onGoodsSearchInputSourceChange: (source: InputSource) => void
  /** The newest of them. */
  readonly goodsDocs?: readonly GoodsDocument[] | undefined
  readonly goodsDocsCount?: number | undefined
  readonly goodsDocsLoading: boolean
  readonly onBusinessDocPress: (document: GoodsDocument) => void
  readonly onViewAllDocs: () => void
}

/**
 * The kind tells the two shapes apart for TypeScript, and serves as the item type, so that the
 * list recycles product cards and document cards separately.
 */
type Row =
  | { readonly kind: 'product'; readonly product: PartnerProduct }
  | { readonly kind: 'document'; readonly document: GoodsDocument }

/**
 * One shared array for missing data. A new [] as the default would differ on each render and make
 * the memoised rows be computed again each time.
 */
const NONE: readonly never[] = []
const READING = '正在读取…'

/** 看货: what the partner bought or delivered, by product and by document. */
export function PartnerGoodsTab(tab: PartnerGoodsTabProps) {
  const { partnerType, productRanking = NONE, goodsDocs = NONE, goodsSearchText } = tab
  const listRef = useRef<ListHandle>(null)
  const [activeTab, setActiveTab] = useState<'products' | 'docs'>('products')
  // The hook comes first so that it runs whatever the partner type is. Sales to customers keep
  // their amounts, as the second condition holds for suppliers alone.
  const hidesAmounts = useHidesPurchaseAmounts() && partnerType === 'supplier'
  const { tenantId } = useSessionShop()
  const rows = useMemo<readonly Row[]>(
    () =>
      activeTab === 'products'
        ? productRanking
            .slice(0, PARTNER_GOODS_PRODUCTS_PREVIEW)
            .map((product) => ({ kind: 'product', product }))
        : goodsDocs.map((document) => ({ kind: 'document', document })),
    [activeTab, productRanking, goodsDocs],
  )
  // A product id is a string, which flatMap adds whole; the empty array drops a document row. On
  // the documents tab the list of ids is therefore empty.
  const productIds = useMemo(
    () => rows.flatMap((row) => (row.kind === 'product' ? row.product.productBusinessId : [])),
    [rows],
  )
  // Also passed to the list as extraData, because the rows themselves do not change when the pack
  // data arrives and the cards would otherwise not be drawn again.
  const packs = useReadPackDisplayMap(productIds, tenantId)
  return (
    <FlashListStickyLayout
      {...KEEPS_FIGURES_IN_SIGHT}
      listRef={listRef}
      keyboardBumpScopeId={`partner-goods-${partnerType}`}
      data={rows}
      keyExtractor={keyOf}
      estimatedItemSize={128}
      extraData={packs}
      keyboardDismissMode="on-drag"
      getItemType={({ kind }) => kind}
      renderItem={({ item: row }) =>
        row.kind === 'product' ? (
          <PartnerProductCard
            item={row.product}
            searchKeyword={goodsSearchText}
            quantityGloss={countedQuantityGloss(
              row.product.quantity,
              packs.get(row.product.productBusinessId),
            )}
            hidesAmount={hidesAmounts}
            onPress={tab.onProductPress}
          />
        ) : (
          <BusinessDocCard item={row.document} onPress={tab.onBusinessDocPress} />
        )
      }
      ListHeaderComponent={
        <>
          {tab.listHeader}
          <Summary {...tab} hidesAmounts={hidesAmounts} />
          <View style={segmentedTabBarShellStyles.shell}>
            <SegmentedTabBar
              items={[
                { key: 'products', label: '商品汇总' },
                { key: 'docs', label: getPrimaryLabels(partnerType).docsTitle },
              ]}
              activeKey={activeTab}
              onChange={setActiveTab}
              testID="partner-goods"
            />
          </View>
          {activeTab === 'products' ? (
            <>
              <SectionActionHeader
                countLabel={tab.productRankingLoading ? READING : `${productRanking.length} 个`}
                actionLabel="查看全部商品"
                onAction={productRanking.length > 0 ? tab.onViewAllProducts : undefined}
              />
              <GoodsSearch {...tab} />
            </>
          ) : (
            <SectionActionHeader
              countLabel={tab.goodsDocsLoading ? READING : `${tab.goodsDocsCount} 条`}
              actionLabel="查看全部记录"
              onAction={goodsDocs.length > 0 ? tab.onViewAllDocs : undefined}
            />
          )}
        </>
      }
      ListEmptyComponent={
        activeTab === 'products' ? (
          <Empty
            isLoading={tab.productRankingLoading}
            text={goodsSearchText === '' ? '暂无商品数据' : '没有匹配的商品'}
          />
        ) : (
          <Empty isLoading={tab.goodsDocsLoading} text="暂无数据" />
        )
      }
    />
  )
}

/**
 * Stands in the list header above the switch, so it remains when the user changes between products
 * and documents.
 */
function Summary({
  partnerType,
  summary,
  summaryLoading,
  summaryError,
  hidesAmounts,
}: PartnerGoodsTabProps & { readonly hidesAmounts: boolean }) {
  // The order matters: an error is told even while loading is still set, and the spinner comes
  // before the check for a missing summary.
  if (summaryError) return <Hint text="报表数据异常，请重试或联系管理员" />
  if (summaryLoading) return <Empty isLoading text="" />
  if (!summary) return null
  // The hint explains why the net amount is lower than amount less returns, for example 1000 − 100
  // − 50 = 850. It appears for a discount above zero, and not when amounts are hidden, since it
  // would print one.
  const { discountAmount } = summary
  return (
    <>
      <PartnerGoodsSummaryGrid
        labels={getPrimaryLabels(partnerType)}
        summary={summary}
        hidesAmounts={hidesAmounts}
      />
      {discountAmount > 0 && !hidesAmounts && (
        <Hint text={`折前金额 − 退货金额 − 优惠 ${formatCurrencyFixed(discountAmount)} = 净额`} />
      )}
    </>
  )
}

function GoodsSearch({
  partnerType,
  goodsSearchText,
  onGoodsSearchTextChange,
  onGoodsSearchInputSourceChange,
}: PartnerGoodsTabProps) {
  // Includes the partner type, so the fields of the customer and supplier pages have different
  // ids. The same id goes to the keyboard handling and to the input, which ties the two together.
  const inputId = `partner-goods-search-${partnerType}`
  const keyboard = useKeyboardAvoidanceTarget(inputId)
  // The height follows the density setting, and the icon follows the height: 24 from 56 upwards,
  // 20 below.
  const minHeight = useChromeSize(INPUT_FIELD_TOKENS.searchShellHeight)
  // Setting collapsable to false keeps Android from optimising the wrapper away; the ref needs a
  // native view to point at.
  return (
    <View ref={keyboard.targetRef} collapsable={false} style={styles.search}>
      <SmartVoiceInput
        inputId={inputId}
        voicePurposeId={PRODUCT_LIST_SEARCH}
        voiceFeedbackLabel="对账单搜索商品"
        placeholder="搜索商品"
        mode="outlined"
        showIcon={false}
        value={goodsSearchText}
        onChangeText={onGoodsSearchTextChange}
        onInputSourceChange={onGoodsSearchInputSourceChange}
        onFocus={keyboard.registerFocus}
        onBlur={keyboard.registerBlur}
        left={
          <AppIcon name="Search" size={minHeight >= 56 ? 24 : 20} color={Colors.text.tertiary} />
        }
        containerStyle={{ minHeight }}
      />
    </View>
  )
}

/**
 * While loading, the spinner takes the place of the text, which is why Summary can pass an empty
 * one.
 */
function Empty({ isLoading, text }: { readonly isLoading: boolean; readonly text: string }) {
  if (!isLoading) return <Hint text={text} />
  return <ActivityIndicator color={Colors.primary.main} style={styles.loading} />
}

function Hint({ text }: { readonly text: string }) {
  return (
    <AppText role="label" style={styles.hint}>
      {text}
    </AppText>
  )
}

/**
 * A row with an empty id falls back to its position, so the third row gets the key "2". Such a key
 * belongs to the place and not to the record.
 */
function keyOf(row: Row, index: number): string {
  const id = row.kind === 'product' ? row.product.productBusinessId : row.document.id
  return id || String(index)
}

const styles = StyleSheet.create({
  search: { marginHorizontal: Spacing.lg, marginBottom: Spacing.xs },
  loading: { padding: Spacing.xl },
  hint: {
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.md,
    color: Colors.text.secondary,
    textAlign: 'center',
  },
})

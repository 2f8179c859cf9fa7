/*
 * Lists the products of a partner in a period, with a search box above them. The route gives the
 * partner, the days and the first keyword; the goods are read for that period, narrowed by the
 * search, and the products that remain feed both the pack lookup and the list. A tap on a card
 * leads on to the documents of that product. Loading, failure and the empty list are left to
 * PeriodPage.
 */
import { countedQuantityGloss } from '@corvane/shared/catalog'
import { PRODUCT_LIST_SEARCH } from '@corvane/shared/recognition'
import { useMemo, useState } from 'react'
import { useVisibleSalesCreator } from '../../screenData/lists/useVisibleSalesCreator'
import { useReadPackDisplayMap } from '../../screenData/products/useReadPackDisplayMap'
import { SearchBar } from '../../ui/business/SearchBar'
import { useMainNavigation, useRouteParams } from '../../ui/navigation/useMainNavigation'
import { usePartnerGoods } from '../data/usePartnerAccount'
import { useSearchedProducts } from '../data/useSearchedProducts'
import { PartnerProductCard } from './PartnerProductCard'
import { PeriodPage } from './PeriodPage'
import { useHidesPurchaseAmounts } from './purchaseAmounts'
import { usePartnerPeriod } from './usePartnerPeriod'
import { usePartnerRelatedDocsNavigation } from './usePartnerRelatedDocsNavigation'

/** Everything that the partner bought or delivered in the time. */
export function PartnerProductListScreen() {
  const navigation = useMainNavigation()
  const params = useRouteParams('PartnerProductList')
  const { partnerType, partnerName } = params
  const period = usePartnerPeriod(params)
  const soldBy = useVisibleSalesCreator()
  // The route only gives the first value. From then on the box owns the keyword, and new params do
  // not change it while the screen stays mounted.
  const [keyword, setKeyword] = useState(params.keyword ?? '')
  const [inputSource, setInputSource] = useState(params.inputSource ?? 'keyboard')
  const { data, failed, retry } = usePartnerGoods({ ...period, soldBy })
  const { products } = useSearchedProducts(data?.products, keyword, inputSource)
  // Memoized so that the array stays the same while the products do; otherwise the pack lookup
  // would be handed a new array on every render.
  const ids = useMemo(() => products.map((product) => product.productBusinessId), [products])
  const packs = useReadPackDisplayMap(ids, period.tenantId)
  // The hook stands left of && on purpose: with the comparison first it would be skipped for
  // customers, and hooks must run on each render. Amounts are hidden for suppliers only.
  const hidesAmount = useHidesPurchaseAmounts() && partnerType === 'supplier'
  // The range is spread last, so its days win over entries of the same name in the params and the
  // documents open for the days shown here.
  const { onProductPress } = usePartnerRelatedDocsNavigation(navigation, {
    ...params,
    ...period.range,
  })
  // Rows stay undefined until the goods are read, because PeriodPage takes an empty array for a
  // finished read without results. The packs go in as extraData, since they can arrive later than
  // the products and the cards must then be drawn again.
  return (
    <PeriodPage
      partnerName={partnerName}
      range={period.range}
      rows={data && products}
      keyOf={(product) => product.productBusinessId}
      countText={(count) => `${count} 个商品`}
      emptyTitle={keyword.trim() === '' ? '暂无商品数据' : '没有匹配的商品'}
      failed={failed}
      onRetry={retry}
      extraData={packs}
      search={
        <SearchBar
          hideCamera
          toolbarShell
          inputId="partner-product-list-search"
          searchText={keyword}
          onSearchTextChange={setKeyword}
          onInputSourceChange={setInputSource}
          placeholder="搜索商品"
          voiceFeedbackLabel="搜索商品"
          voicePurposeId={PRODUCT_LIST_SEARCH}
        />
      }
      renderRow={(product) => (
        <PartnerProductCard
          item={product}
          searchKeyword={keyword}
          quantityGloss={countedQuantityGloss(
            product.quantity,
            packs.get(product.productBusinessId),
          )}
          hidesAmount={hidesAmount}
          onPress={onProductPress}
        />
      )}
    />
  )
}

import { usePreventRemove } from '@react-navigation/native'
import { useCallback, useLayoutEffect, useState } from 'react'
import { useAddProductAction } from '../../cart/ui/entry/useAddProductAction'
import { UnfinishedPullNotice } from '../../screenData/UnfinishedPullNotice'
import { usePermissionCheck } from '../../services/rights/rights'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { EmptyState } from '../../ui/business/EmptyState'
import { PageContainer } from '../../ui/containers/PageContainer'
import { useHeaderAction } from '../../ui/header/useHeaderAction'
import { LoadFailedView } from '../../ui/LoadFailedView'
import { LoadingView } from '../../ui/LoadingView'
import { MasterDetailSplit, useLayoutWide, useMasterDetailSelection } from '../../ui/layout'
import { openMasterDetailItem } from '../../ui/layout/masterDetail'
import { type MainNavigation, useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { ProductListDetailPane, type ProductPaneSelection } from '../detail/ProductListDetailPane'
import { useMissingPictures } from '../useMissingPictures'
import { BatchActionBar } from './BatchActionBar'
import { BatchDeletePrecheckDialog } from './BatchDeletePrecheckDialog'
import { countActiveFilters, NO_PRODUCT_FILTERS } from './filters'
import { ProductRows } from './ProductRows'
import { type ProductKeyword, ProductToolbar } from './ProductToolbar'
import { ProductListStockProvider } from './stockRows'
import { useCatalogueList } from './useCatalogueList'
import { useProductBatch } from './useProductBatch'

/** All products of the shop. */
export function ProductListScreen() {
  const navigation = useMainNavigation()
  const { isWideLayout } = useLayoutWide()
  const pane = useMasterDetailSelection<ProductPaneSelection>({ getKey: keyOfSelection })
  const [search, setSearch] = useState<ProductKeyword>({ keyword: '', inputSource: 'keyboard' })
  const [filters, setFilters] = useState(NO_PRODUCT_FILTERS)
  const list = useCatalogueList(search, filters)
  const batch = useProductBatch()
  const pictures = useMissingPictures(list.syncProductRow)
  const { checkPermission } = usePermissionCheck()
  const canDisableProduct = checkPermission('goods.product.disable')
  const canDeleteProduct = checkPermission('goods.product.delete')
  const mayChoose = canDisableProduct || canDeleteProduct
  useListHeader(navigation, batch, mayChoose && (batch.isChoosing || list.products.length > 0))
  usePreventRemove(batch.isChoosing, batch.exit)

  const latest = useLatestRef({ list, batch, pane, isWideLayout })
  const open = useCallback(
    (productBusinessId: string) => {
      const { products } = latest.current.list
      const isOpened = (product: { readonly productBusinessId: string }) =>
        product.productBusinessId === productBusinessId
      openMasterDetailItem({
        isWideLayout: latest.current.isWideLayout,
        item: { productBusinessId, listAnchorIndex: products.findIndex(isOpened) },
        toSelection: (item) => item,
        setSelection: latest.current.pane.setSelection,
        navigate: (item) => navigation.navigate('ProductDetail', item),
      })
    },
    [latest, navigation],
  )
  const select = useCallback((id: string) => latest.current.batch.toggle(id), [latest])

  const content = (
    <ProductListStockProvider stock={list.inventoryState}>
      <ProductToolbar filters={filters} onFiltersChange={setFilters} onSearch={setSearch} />
      <UnfinishedPullNotice />
      <ProductRows
        products={list.products}
        listRef={list.listRef}
        onPress={open}
        onSelect={select}
        onPickImage={pictures.pick}
        uploadingId={pictures.uploadingId}
        selectable={batch.isChoosing}
        selected={batch.selected}
        openId={pane.selection?.productBusinessId}
        flashedId={list.flashedId}
        canViewPurchaseData={checkPermission('goods.purchase.view')}
        canViewSensitiveInventory={checkPermission('sensitive.inventory.view')}
        isLoadingMore={list.isLoadingMore}
        hasFailed={list.productsError !== undefined}
        onRetry={list.refreshPreservingLoadedPages}
        onEndReached={list.loadMore}
        empty={
          <NoRows
            isLoading={list.productsLoading}
            hasFailed={list.productsError !== undefined}
            onRetry={list.refreshProducts}
            isNarrowed={search.keyword.trim() !== '' || countActiveFilters(filters) > 0}
          />
        }
      />
      {batch.isChoosing && (
        <BatchActionBar
          selectedCount={batch.updating ? 0 : batch.selected.size}
          canDisableProduct={canDisableProduct}
          canDeleteProduct={canDeleteProduct}
          onActivate={batch.activate}
          onDeactivate={batch.deactivate}
          onDelete={batch.remove}
        />
      )}
      <BatchDeletePrecheckDialog
        visible={batch.blocked.length > 0}
        blocked={batch.blocked}
        confirming={batch.updating}
        onCancel={batch.keepBlocked}
        onZeroAndDelete={batch.zeroAndRemove}
      />
    </ProductListStockProvider>
  )
  return (
    <PageContainer hasFooterActions={batch.isChoosing}>
      {isWideLayout ? (
        <MasterDetailSplit
          master={content}
          detail={
            <ProductListDetailPane
              selection={pane.selection}
              selectionKey={pane.selectionKey}
              onDeleted={pane.clearSelection}
            />
          }
        />
      ) : (
        content
      )}
    </PageContainer>
  )
}

function useListHeader(
  navigation: MainNavigation,
  { isChoosing, selected, toggleMode }: ReturnType<typeof useProductBatch>,
  canChoose: boolean,
): void {
  const title = isChoosing ? `已选 ${selected.size} 件` : '商品管理'
  useLayoutEffect(() => navigation.setOptions({ title }), [navigation, title])
  const label = isChoosing ? '取消' : '多选'
  useHeaderAction(canChoose ? label : undefined, toggleMode)
}

function NoRows({
  isLoading,
  hasFailed,
  onRetry,
  isNarrowed,
}: {
  readonly isLoading: boolean
  readonly hasFailed: boolean
  readonly onRetry: () => void
  readonly isNarrowed: boolean
}) {
  const { canCreateProduct, createBlocked, addProduct } = useAddProductAction()
  if (hasFailed) return <LoadFailedView onRetry={onRetry} />
  if (isLoading) return <LoadingView />
  if (isNarrowed) {
    return <EmptyState icon="Search" title="未找到相关商品" description="试试其他搜索词" />
  }
  const add = {
    label: '添加商品',
    primary: true,
    blocked: createBlocked,
    onPress: () => addProduct(),
  }
  return <EmptyState icon="Products" title="还没有商品" actions={canCreateProduct ? [add] : []} />
}

const keyOfSelection = ({ productBusinessId }: ProductPaneSelection) => productBusinessId

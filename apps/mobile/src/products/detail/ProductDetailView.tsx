/*
 * Gathers the data, permissions and actions for one product and lays them out as a hero card, a
 * price and stock summary and a list of SKUs. One data hook feeds all three parts, and one actions
 * hook serves the status tabs and the delete button. The listeners are passed straight on to the
 * actions, so whoever shows the view decides what follows a change or deletion.
 */
import { StyleSheet } from 'react-native'
import { usePermissionCheck } from '../../services/rights/rights'
import { EmptyState } from '../../ui/business/EmptyState'
import { PageContainer } from '../../ui/containers/PageContainer'
import { DetailFooter } from '../../ui/detail/DetailFooter'
import { useHeaderDangerAction } from '../../ui/header/useHeaderDangerAction'
import { LoadingView } from '../../ui/LoadingView'
import { KeyboardSafeFormScreen } from '../../ui/layout/KeyboardSafeFormScreen'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { Spacing } from '../../ui/tokens'
import { HeroCard } from './HeroCard'
import { SkuList } from './SkuList'
import { SummaryCard } from './SummaryCard'
import { type ProductActionListeners, useProductActions } from './useProductActions'
import { useProductDetailData } from './useProductDetailData'

export interface ProductDetailViewProps extends ProductActionListeners {
  readonly productBusinessId: string
}

/** All about one product, on a screen of its own or beside the list. */
export function ProductDetailView({ productBusinessId, ...listeners }: ProductDetailViewProps) {
  const data = useProductDetailData(productBusinessId)
  const { product } = data
  // Empty while the identity is missing; the SKU list then falls back to the SKU's own code.
  const code = data.productIdentity?.code ?? ''
  const navigation = useMainNavigation()
  const { checkPermission } = usePermissionCheck()
  const actions = useProductActions(productBusinessId, code, listeners)
  // Called before the early return below, because hooks must run in the same order on every
  // render. Until there is a product the button stays hidden.
  const removeButton = useHeaderDangerAction({
    visible: product !== undefined && checkPermission('goods.product.delete'),
    icon: 'Delete',
    testID: 'product-delete',
    onPress: actions.remove,
  })

  // No product means either that it is still being read or that there is none, and only
  // productLoading tells these apart.
  if (!product) {
    return (
      <PageContainer>
        {data.productLoading ? (
          <LoadingView />
        ) : (
          <EmptyState icon="Products" title="商品不存在或已删除" />
        )}
      </PageContainer>
    )
  }
  const edit = {
    label: '编辑商品',
    icon: 'Pencil',
    onPress: () => navigation.navigate('ProductCreateEdit', { productBusinessId }),
  }
  // Props written after {...data} win over the same names in it. Each action has its own
  // permission: without the one for disabling, the hero card gets no handler and shows the status
  // as plain text, and without the one for editing there is no footer.
  return (
    <PageContainer hasFooterActions>
      <KeyboardSafeFormScreen
        contentContainerStyle={styles.content}
        footer={checkPermission('goods.product.edit') && <DetailFooter primaryAction={edit} />}
      >
        <HeroCard
          product={product}
          code={code}
          category={data.categories.find(({ id }) => id === product.categoryId)?.name}
          isBusy={actions.isBusy}
          onStatusChange={checkPermission('goods.product.disable') ? actions.setStatus : undefined}
          removeButton={removeButton}
        />
        <SummaryCard {...data} retailPrice={product.retailPrice} costPrice={product.costPrice} />
        <SkuList
          {...data}
          productBusinessId={productBusinessId}
          productDisplayCode={code}
          loading={data.loadingSkus}
        />
      </KeyboardSafeFormScreen>
    </PageContainer>
  )
}

const styles = StyleSheet.create({ content: { paddingTop: Spacing.md, paddingBottom: Spacing.xl } })

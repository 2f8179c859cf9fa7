/*
 * Draws one product with its code, stock, price and a control for what is picked of it, and below
 * them the panel of colours and sizes while that is open. The first cart line, the number of lines
 * and the scene give a state that decides whether the panel is offered and which control
 * `RowControl` shows. Quantities go out through the callbacks by product id, while the open panel
 * and the pack unit are written straight to the cart store by line id.
 */
import { formatScreenQty } from '@corvane/shared/catalog'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import {
  formatSensitiveInventory,
  SENSITIVE_INVENTORY_VIEW_PERMISSION,
} from '@corvane/shared/records'
import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import type { CartItem } from '../../cart/line'
import { resolveCartPackContext, resolveCartScreenQuantity } from '../../cart/packs'
import type { CartScene } from '../../cart/scenes'
import { deriveCartItemSelectionState, resolveProductSelectionLineMode } from '../../cart/selection'
import { resolvePackQuantityUnitAffixProps } from '../../cart/ui/edit/packUnit'
import { InlineBadgeView, REPURCHASE_INLINE_BADGE } from '../../cart/ui/line/badges'
import { resolveProductSelectionRowConfig } from '../../cart/ui/line/config'
import { ProductItemProvider } from '../../cart/ui/line/LineProvider'
import { LineRefinementPanel } from '../../cart/ui/line/LineRefinementPanel'
import { RefinementToggle } from '../../cart/ui/line/RefinementToggle'
import { useCartStore } from '../../cart/ui/stores/cartStore'
import type { SearchProduct } from '../../queries/products/searchProduct'
import { usePermission } from '../../services/rights/rights'
import { AppText } from '../../ui/AppText'
import { useChromeSize } from '../../ui/density/useDensityTokens'
import { ProductThumbnail } from '../../ui/ProductThumbnail'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import { AddOnlyButton, MultiSpecReadonly, QuantityStepper, RemoveButton } from './rowControls'
import { formatSelectionRowPrice } from './rowPrice'

/** The same functions for the life of the list: a tap redraws the row that it concerns. */
export interface SelectionRowActions {
  readonly onIncrement: (productBusinessId: string) => void
  readonly onDecrement: (productBusinessId: string) => void
  readonly onSetQuantity: (productBusinessId: string, quantity: number) => void
  readonly onRemoveProduct: (productBusinessId: string) => void
  /**
   * Takes the id of a cart line, not of the product, and is called on each tap of the toggle, also
   * on one that folds the panel up.
   */
  readonly onOpenRefinement: (lineId: string) => void
  /** A field at the end of the list moves up, above the keyboard. */
  readonly onBeginEdit: (productBusinessId: string) => void
}

export interface ProductSelectionRowProps extends SelectionRowActions {
  readonly product: SearchProduct
  readonly scene: CartScene
  /** The product's first line in the cart. */
  readonly line: CartItem | undefined
  /**
   * 0 for a product that is not in the cart. The panel is offered at exactly 1.
   */
  readonly lineCount: number
  /** In pieces, of all its lines. */
  readonly quantity: number
  readonly preferredSupplierId: string | undefined
  readonly showTradedBadge: boolean
  readonly isLocateHighlighted: boolean
  readonly isPending: boolean
  /** Its colours and sizes are folded up here, however the cart shows them. */
  readonly isFolded: boolean
}

/**
 * `memo` compares the props one by one by identity, so a row is skipped while its product, line
 * and callbacks stay the same objects. A parent that passes new functions on each render would
 * redraw all rows at each tap.
 */
export const ProductSelectionRow = memo(function ProductSelectionRow(
  props: ProductSelectionRowProps,
) {
  const { product, scene, line, lineCount, preferredSupplierId, isFolded } = props
  // Two separate rights: a user may see the stock and not the purchase price, or the other way
  // round. The flags go to the functions that format the texts.
  const canViewPurchasePrice = usePermission('sensitive.price.purchase')
  const canViewStock = usePermission(SENSITIVE_INVENTORY_VIEW_PERMISSION)
  const lineMode = resolveProductSelectionLineMode(lineCount)
  const state = deriveCartItemSelectionState({ item: line, scene, lineMode })
  // The panel edits a single line, the first one, so a product with two lines does not get it
  // here. The check of `line` also lets the code below read the line without asking again.
  const mayRefine = line !== undefined && state.shouldEnableSelectionRefinement && lineCount === 1
  // The fold of this list wins over the cart: with `isExpanded` true and `isFolded` true the panel
  // stays closed.
  const isOpen = mayRefine && line.isExpanded === true && !isFolded
  // Writes the opposite of what is shown, not of what is stored. A line that the cart has expanded
  // but that is folded here shows closed, so a tap writes true again, and the panel opens once the
  // parent also clears `isFolded`.
  const toggle = () => {
    if (!line) return
    props.onOpenRefinement(line.id)
    useCartStore.getState().setItemRefinementExpanded(scene, line.id, !isOpen)
  }
  // The thumbnail's size comes from a hook, so that element must not become conditional. The key
  // on the provider gives another cart line a fresh panel, with no state left over from the line
  // before.
  return (
    <View
      testID={`selection-row-${product.productCode}`}
      style={[styles.row, props.isLocateHighlighted && styles.located]}
    >
      <View style={styles.main}>
        <ProductThumbnail
          imageUrl={product.imageUrl}
          imageMediaRef={product.imageMediaRef}
          size={useChromeSize(56)}
        />
        <View style={styles.facts}>
          <View style={styles.titleRow}>
            <AppText role="body" numberOfLines={2} style={styles.code}>
              {formatIdentifierCodeForDisplay(product.productCode)}
            </AppText>
            {props.showTradedBadge && <InlineBadgeView badge={REPURCHASE_INLINE_BADGE} />}
          </View>
          <View style={styles.stockRow}>
            <AppText role="label" style={styles.stock}>
              {`库存 ${formatSensitiveInventory(product.inventory, canViewStock)}`}
            </AppText>
            {mayRefine && <RefinementToggle isOpen={isOpen} onPress={toggle} />}
          </View>
          <View style={[styles.between, mayRefine && styles.apart]}>
            <AppText role="numeric" numberOfLines={1} style={styles.price}>
              {formatSelectionRowPrice({
                product,
                scene,
                canViewPurchasePrice,
                preferredSupplierId,
              })}
            </AppText>
            <View style={styles.control}>
              <RowControl {...props} mode={state.selectionActionMode} />
            </View>
          </View>
        </View>
      </View>
      {isOpen && (
        <ProductItemProvider
          key={line.id}
          scene={scene}
          itemId={line.id}
          config={SELECTION_CONFIG}
          suppressRefinementPanelPricing
        >
          <LineRefinementPanel />
        </ProductItemProvider>
      )}
    </View>
  )
})

/**
 * Picks one control in a fixed order: without a line the add button, for `inventoryToggle` just a
 * remove button, for `stepper` the stepper, and for the other modes the quantity as text with a
 * remove button. The missing line has to be handled first, because the pack helpers below read it.
 */
function RowControl({
  mode,
  product: { productBusinessId, productCode },
  scene,
  line,
  quantity,
  isPending,
  onIncrement,
  onDecrement,
  onSetQuantity,
  onRemoveProduct,
  onBeginEdit,
}: ProductSelectionRowProps & {
  readonly mode: ReturnType<typeof deriveCartItemSelectionState>['selectionActionMode']
}) {
  const shownCode = formatIdentifierCodeForDisplay(productCode)
  const remove = () => onRemoveProduct(productBusinessId)
  if (!line) {
    // Adding is the same call as one step up, so `onIncrement` has to cope with a product that has
    // no line yet.
    const add = () => onIncrement(productBusinessId)
    return (
      <AddOnlyButton
        productBusinessId={productBusinessId}
        label={`选择 ${shownCode}`}
        isPending={isPending}
        onPress={add}
      />
    )
  }
  if (mode === 'inventoryToggle') return <RemoveButton compactSize={28} onPress={remove} />
  const pack = resolveCartPackContext(line)
  // The quantity comes in pieces and covers all lines of the product, while the pack is that of
  // the first line; together they give the number on the screen.
  const shown = resolveCartScreenQuantity(quantity, pack)
  const packQuantityUnit = resolvePackQuantityUnitAffixProps({
    ...pack,
    // `getState` reaches the store at the moment of the tap and does not subscribe the row to it.
    // The change applies to the first line and comes back through the `line` prop.
    onChange: (toPacks) => useCartStore.getState().setItemPackPriceMode(scene, line.id, toPacks),
  })
  // The read-only control takes the quantity as formatted text, the stepper takes the number
  // itself.
  if (mode !== 'stepper') {
    return (
      <MultiSpecReadonly
        quantity={formatScreenQty(shown)}
        packQuantityUnit={packQuantityUnit}
        onRemove={remove}
      />
    )
  }
  return (
    <QuantityStepper
      productBusinessId={productBusinessId}
      productCode={shownCode}
      scene={scene}
      quantity={shown}
      packQuantityUnit={packQuantityUnit}
      onIncrement={() => onIncrement(productBusinessId)}
      onDecrement={() => onDecrement(productBusinessId)}
      onSetQuantity={(next) => onSetQuantity(productBusinessId, next)}
      onBeginEdit={() => onBeginEdit(productBusinessId)}
    />
  )
}

/**
 * Resolved once for the module, so the panels of all rows share one object instead of getting a
 * new one at each render.
 */
const SELECTION_CONFIG = resolveProductSelectionRowConfig()

/**
 * The row has its border of 2 even when it is transparent, so the highlight changes the colour and
 * moves nothing. `minWidth: 0` lets the texts shrink beside the thumbnail, and `marginLeft:
 * 'auto'` keeps the control at the right edge, also when it wraps below a long price.
 */
const styles = StyleSheet.create({
  row: {
    gap: Spacing.sm,
    marginHorizontal: Spacing.sm,
    marginVertical: 3,
    padding: Spacing.md,
    borderWidth: 2,
    borderColor: 'transparent',
    borderRadius: Radius.large,
    backgroundColor: Colors.background.primary,
  },
  located: { borderColor: Colors.primary.main },
  main: { flexDirection: 'row', gap: Spacing.md },
  facts: { flex: 1, gap: 2, minWidth: 0 },
  titleRow: { flexDirection: 'row', alignItems: 'flex-start', gap: Spacing.xs },
  code: { flex: 1, fontWeight: '600' },
  stockRow: { flexDirection: 'row', alignItems: 'center', gap: Spacing.lg },
  stock: { color: Colors.text.secondary },
  between: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: Spacing.xs,
  },
  // A thumb on 细化 must not reach the controls below, one of which takes the product out.
  apart: { marginTop: 6 },
  price: { flexShrink: 1, color: Colors.primary.main, fontWeight: '700' },
  control: { marginLeft: 'auto' },
})

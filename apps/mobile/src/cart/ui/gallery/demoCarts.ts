/** A line of every kind, for the gallery. */

import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import type { CartItem } from '../../line'
import { policyOf } from '../../policies/policies'
import { createEmptyPurchaseProductDraft } from '../../purchaseDraft/draft'
import { purchaseDraftToAddCartParams } from '../../purchaseDraft/handoff'
import type { CartScene } from '../../scenes'
import { useAttributeStore } from '../stores/attributeStore'
import { cartActionsOf } from '../stores/cartActions'
import { useCartStore } from '../stores/cartStore'

/**
 * The literal types of the scenes are kept by "as const", and CartSection takes its state type
 * from them. The order is that of the chips.
 */
export const DEMO_SCENES = [
  { scene: 'sales', label: '销售' },
  { scene: 'purchase', label: '进货' },
  { scene: 'purchaseReturn', label: '退货' },
  { scene: 'inventoryCheck', label: '盘点' },
  { scene: 'inventoryTransfer', label: '调拨' },
] as const satisfies readonly { readonly scene: CartScene; readonly label: string }[]

/**
 * The cells add up to the figures on the line C2201: 2 + 1 + 1 = 4 pieces and 6 + 4 + 2 = 12 in
 * stock. The one entered price makes the line show 250-268 instead of a single price.
 */
const COATS = matrixOf(
  {
    '黑/M': { quantity: 2, inventory: 6, catalog: 268 },
    '黑/L': { quantity: 1, inventory: 4, catalog: 268 },
    '驼/M': { quantity: 1, inventory: 2, entered: 250, catalog: 268 },
  },
  { policy: 'optional' },
)

/**
 * Ten pieces of sixteen in stock, as on the line S3050. With 5 to a pack, each size is exactly one
 * pack.
 */
const SHIRTS = matrixOf(
  {
    '白/S': { quantity: 5, inventory: 8, catalog: 89 },
    '白/M': { quantity: 5, inventory: 8, catalog: 89 },
  },
  { policy: 'optional' },
)

/**
 * Leaves out what depends on the cart into which a line is put; the fill functions add it.
 */
type DemoLine = Omit<CartItem, 'id' | 'scene' | 'productBusinessId'>

/**
 * The browser tests count on these figures. The quantities add up to 1240, and the new product in
 * the purchase cart makes it 1241.
 */
const GOODS: readonly DemoLine[] = [
  {
    productCode: 'A1024',
    specMode: 'single',
    quantity: 2,
    inventory: 12,
    linePricing: { catalog: 89 },
    skus: [{ id: 'A1024' }],
    retailPrice: 89,
    costPrice: 52,
  },
  {
    productCode: 'C2201',
    specMode: 'multi',
    quantity: 4,
    inventory: 12,
    skuState: COATS,
    isExpanded: true,
  },
  {
    productCode: 'S3050',
    specMode: 'multi',
    quantity: 10,
    inventory: 16,
    skuState: SHIRTS,
    imageUrl: 'data:image/png;base64,damaged',
    packRatio: 5,
    packUnitName: '包',
  },
  {
    productCode: '袜子 0618',
    specMode: 'single',
    quantity: 24,
    inventory: 100,
    linePricing: { catalog: 2.5 },
    skus: [{ id: '0618' }],
    retailPrice: 2.5,
    costPrice: 1.2,
    packRatio: 12,
    packUnitName: '盒',
    isPackPrice: true,
  },
  {
    productCode: 'KT-2026-羊绒大衣-加长款',
    specMode: 'single',
    quantity: 1200,
    inventory: 0,
    linePricing: { entered: 1288.55 },
  },
]

/**
 * The name is the id as well, so it may stand only once in its list.
 */
const named = (name: string) => ({ id: name, name, sortOrder: 0 })

/**
 * Fills the attribute lists and the carts of all the demo scenes. The extra lines come last,
 * because replaceSceneItems puts a new list in place of the old one and would drop them.
 */
export function fillDemoCarts(): void {
  useAttributeStore.setState({
    globalColors: ['红', '黑', '白', '驼'].map(named),
    globalSizes: ['S', 'M', 'L', 'XL'].map(named),
  })
  const { replaceSceneItems } = useCartStore.getState()
  for (const { scene } of DEMO_SCENES) {
    replaceSceneItems(
      scene,
      GOODS.map((line) => ({
        ...line,
        id: line.productCode,
        productBusinessId: line.productCode,
        scene,
      })),
    )
  }
  sellFromTag()
  addNewProducts()
}

/** All kinds of lines over and over, for a list that scrolls. */
export function fillLongCart(scene: CartScene): void {
  // Twelve rounds of the five goods make 60 lines.
  const lines = Array.from({ length: 12 }, (_, round) =>
    GOODS.map((line) => {
      // The round in front keeps the ids apart, as in 0-A1024 and 1-A1024. The new id is spread
      // after the line, so that its code replaces the old one.
      const productCode = `${round}-${line.productCode}`
      const id = { id: productCode, productBusinessId: productCode, productCode }
      return { ...line, ...id, scene, isExpanded: false }
    }),
  )
  useCartStore.getState().replaceSceneItems(scene, lines.flat())
}

const BIG_ORDER_LINES = 200

/** As much as a wholesaler's customer takes in spring. */
export function fillBigOrder(): void {
  // Four colours by four sizes give 16 cells of one piece, which is the quantity 16 written on
  // each line. All the lines share this one matrix, so an edit must replace it and not change it
  // in place.
  const skuState = matrixOf(
    Object.fromEntries(
      ['红', '黑', '白', '驼'].flatMap((color) =>
        ['S', 'M', 'L', 'XL'].map((size) => [`${color}/${size}`, { quantity: 1, catalog: 89 }]),
      ),
    ),
    { policy: 'optional' },
  )
  const lines = Array.from({ length: BIG_ORDER_LINES }, (_, index) => {
    // The codes run from D1000 to D1199.
    const productCode = `D${1000 + index}`
    const line = { id: productCode, productBusinessId: productCode, productCode }
    return { ...line, scene: 'sales', specMode: 'multi', quantity: 16, skuState } as const
  })
  useCartStore.getState().replaceSceneItems('sales', lines)
}

function sellFromTag(): void {
  const { carts, takeLines } = useCartStore.getState()
  // The ids give the order of the lines; an id without a line is passed over.
  const lines = carts.sales.ids.flatMap((id) => carts.sales.byId[id] ?? [])
  // Not every policy need offer this call, and it may give no result; the cart then stays as it
  // is.
  const added = policyOf('sales').addNonSearchLine?.(lines, {
    kind: 'inventorySale',
    inventoryProduct: { productBusinessId: 'stock', defaultSkuId: 'stock' },
    payload: { productCode: 'T88', colorName: '红', sizeName: 'L' },
  })
  if (added) takeLines('sales', added.items)
}

function addNewProducts(): void {
  // Starts from an empty purchase draft with its prices and adds a barcode, which the handoff then
  // turns into what the cart takes.
  const draft = (productCode: string) => ({
    ...createEmptyPurchaseProductDraft({
      productBusinessId: productCode,
      productCode,
      spuCostPrice: 35,
      spuRetailPrice: 79,
    }),
    meta: { barcode: '6901234567892' },
  })
  cartActionsOf('purchase').addNewProductDraftToCart(purchaseDraftToAddCartParams(draft('N100')))
  // The sales cart takes a new product by another action, with the sale price and quantity beside
  // the catalogue draft.
  const sales = cartActionsOf('sales')
  sales.addSalesProductDraftToCart({
    productBusinessId: 'N200',
    productCode: 'N200',
    quantity: 3,
    quantityDenomination: 'base',
    salePrice: 79,
    initialSpecMode: 'single',
    salesNewProductDraft: {
      productBusinessId: 'N200',
      productCode: 'N200',
      catalogDraft: {
        spuCostPrice: null,
        spuRetailPrice: 79,
        retailManuallyEdited: true,
        singleOpeningQuantity: 0,
        pricing: null,
        pricingStash: null,
      },
    },
  })
}

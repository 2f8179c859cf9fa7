import { generateId } from '@corvane/shared/catalog'
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { DEFAULT_SPEC_AXIS_LABELS } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, expect, it } from 'vitest'
import type { ProductCommand } from '../../bookkeeping/product/commands'
import { registerDocumentServices } from '../../bookkeeping/services/register'
import { openTestShop, SHIRT, SHOP } from '../../bookkeeping/testShop'
import { createEmptyPurchaseProductDraft } from '../../cart/purchaseDraft/draft'
import { purchaseDraftFromHandoffData } from '../../cart/purchaseDraft/handoff'
import { pricingStateFromMatrix } from '../../cart/purchaseDraft/matrixPricing'
import { findLatestByBusinessId } from '../../database/queries/versionedRows'
import { mobileContainer } from '../../services/container'
import { chooseSpecs, type EditedSkus, startEditingSkus } from './editedSkus'
import { startOfNewProduct } from './formStart'
import {
  buildNewProduct,
  buildProductUpdate,
  buildPurchaseDraftHandoff,
  type NewProductToSave,
} from './save'
import type { ProductFormValues } from './schema'
import { readStoredProduct, type StoredProduct } from './storedProduct'

const { tenantId, shopId, permissions, operatedBy: userId } = SHOP
const context = { tenantId, shopId, permissions, userId }

const PIECES: NewProductToSave['pack'] = {
  resolvedIsPackPrice: false,
  packConversion: undefined,
  draftPackFields: {
    isPackPrice: false,
    packRatio: null,
    packUnitName: null,
    productIsPackPrice: false,
  },
}

let database: Database
beforeEach(async () => {
  database = await openTestShop()
  registerDocumentServices(database)
})

async function execute(command: ProductCommand): Promise<void> {
  const products = mobileContainer.resolve('PRODUCT_EDIT_COMMAND_SERVICE')
  expect(await products.execute(command)).toEqual({ success: true })
}

async function create(values: Partial<ProductFormValues>): Promise<string> {
  const id = generateId()
  const { values: empty, retailManuallyEdited } = startOfNewProduct({ initialProductCode: 'K1' })
  const typed = { ...empty, ...values }
  const pricing = pricingStateFromMatrix(matrixOf({ '红/S': 2, '红/M': 3 }), typed)
  const payload = buildNewProduct(id, {
    values: typed,
    pricing,
    retailManuallyEdited,
    pack: PIECES,
  })
  await execute({ type: 'CREATE_PRODUCT', context, payload })
  return id
}

async function read(productBusinessId: string): Promise<StoredProduct> {
  const product = await readStoredProduct(database, { tenantId, shopId }, productBusinessId)
  if (!product) throw new Error('the product is not there')
  return product
}

async function edit(
  product: StoredProduct,
  values: Partial<ProductFormValues>,
  change: (skus: EditedSkus) => EditedSkus = (skus) => skus,
  pack = PIECES,
): Promise<StoredProduct> {
  const { rows, pricedKeys } = change(startEditingSkus(product.skus))
  const typed = { ...product.values, ...values }
  const payload = buildProductUpdate(product, {
    values: typed,
    pack,
    skus: rows,
    pricedKeys,
  })
  await execute({ type: 'UPDATE_PRODUCT', context, payload })
  return read(product.productBusinessId)
}

const cellsOf = ({ skus }: StoredProduct) =>
  skus.map((sku) => [`${sku.colorName}/${sku.sizeName}`, sku.inventory])

it('a new price of a product is the price at which its only SKU sells', async () => {
  const id = await create({ specMode: 'single', costPrice: 10, retailPrice: 20, singleQuantity: 4 })
  const product = await read(id)
  expect(cellsOf(product)).toEqual([['均色/均码', 4]])
  await edit(product, { retailPrice: 25 })
  const skuId = product.skus[0]?.skuBusinessId ?? ''
  const sku = await findLatestByBusinessId(database, 'product_skus', tenantId, skuId)
  expect(sku).toMatchObject({ costPrice: 10, retailPrice: 25 })
})

it('a new colour brings its own SKUs, at the price that was typed with it, and fills no gap', async () => {
  const before = await read(await create({ specMode: 'multi', costPrice: 20, retailPrice: 39 }))
  const attributes = {
    allColors: [
      { id: before.skus[0]?.colorId ?? '', name: '红' },
      { id: 'tmp_color_1', name: '绿' },
    ],
    allSizes: before.skus.map(({ sizeId, sizeName }) => ({ id: sizeId ?? '', name: sizeName })),
    specAxisLabels: DEFAULT_SPEC_AXIS_LABELS,
  }
  const withGap = { ...before, skus: before.skus.filter(({ sizeName }) => sizeName !== 'M') }
  const selectedSizes = attributes.allSizes.map(({ id }) => id)
  const after = await edit(withGap, { retailPrice: 45 }, (skus) => {
    const selectedColors = [...skus.selectedColors, 'tmp_color_1']
    const grown = chooseSpecs(skus, { selectedColors }, attributes)
    expect(grown.rows.map(({ colorName, sizeName }) => colorName + sizeName)).toEqual([
      '红S',
      '绿S',
    ])
    return chooseSpecs(grown, { selectedSizes }, attributes)
  })
  expect(cellsOf(after)).toEqual([
    ['红/S', 2],
    ['绿/S', 0],
    ['红/M', 3],
    ['绿/M', 0],
  ])
  expect(after.skus.map(({ retailPrice }) => retailPrice)).toEqual([null, null, null, null])
  expect(after.values.retailPrice).toBe(45)
})

it('a new colour has the price of its product, also when that is emptied or changed by somebody else', async () => {
  const before = await read(await create({ specMode: 'multi', costPrice: 20, retailPrice: 39 }))
  const addColor = (name: string) => (skus: EditedSkus) => {
    const added = { skuBusinessId: undefined, colorId: name, colorName: name }
    return { ...skus, rows: [...skus.rows, ...before.skus.map((row) => ({ ...row, ...added }))] }
  }
  await edit(before, { retailPrice: 59 })
  const changed = await edit(before, {}, addColor('蓝'))
  const emptied = await edit(changed, { retailPrice: null }, addColor('绿'))
  expect([changed, emptied].map(({ values }) => values.retailPrice)).toEqual([59, null])
  const own = [changed, emptied].flatMap(({ skus }) => skus.map(({ retailPrice }) => retailPrice))
  expect(own).toEqual(Array(10).fill(null))
})

it('a pack of another size leaves the price of a piece, and changes that of the pack', async () => {
  const before = await read(await create({ specMode: 'single', costPrice: 5, retailPrice: 10 }))
  const packed = (packRatio: number) => ({
    ...PIECES,
    resolvedIsPackPrice: true,
    packConversion: { packUnitName: '盒', packRatio },
  })
  const six = await edit(before, {}, undefined, packed(6))
  const twelve = await edit(six, {}, undefined, packed(12))
  expect(twelve.pack).toEqual({ packUnitName: '盒', packRatio: 12, isPackPrice: true })
  expect(twelve.values).toMatchObject({ costPrice: 5, retailPrice: 10 })
})

it('writes only what was changed', async () => {
  const product = await read(SHIRT)
  const untouched = { values: product.values, pack: PIECES, skus: product.skus }
  const update = buildProductUpdate(product, { ...untouched, pricedKeys: [] })
  expect(JSON.parse(JSON.stringify(update))).toEqual({
    productBusinessId: SHIRT,
    spu: {},
    skuPriceUpdates: [],
    skuUpserts: [],
  })
})

it.each([
  ['of 30 pieces stays one', { cartItemId: 'line', lineQuantity: 30 }, 30],
  ['that begins has one pack', {}, 12],
])('a purchase %s when its new product is saved', (_, line, pieces) => {
  const pack = { isPackPrice: true, packRatio: 12, packUnitName: '盒', productIsPackPrice: true }
  const draft = {
    ...createEmptyPurchaseProductDraft({ productBusinessId: 'new', productCode: 'K2' }),
    ...line,
    spuCostPrice: 5,
  }
  const { values } = startOfNewProduct()
  const handoff = buildPurchaseDraftHandoff(draft, {
    values: { ...values, code: 'K2', costPrice: 5, barcode: '6901234567892' },
    pack: { ...PIECES, draftPackFields: pack },
    pricing: pricingStateFromMatrix(matrixOf({}), { costPrice: 5, retailPrice: null }),
    retailManuallyEdited: true,
  })
  expect(purchaseDraftFromHandoffData(handoff)).toMatchObject({
    ...pack,
    ...line,
    lineQuantity: pieces,
    retailManuallyEdited: true,
    meta: { barcode: '6901234567892' },
  })
})

/** Whatever somebody does in the product form, the shop buys and sells at the prices that it showed. */

import { generateId } from '@corvane/shared/catalog'
import type { Database } from '@nozbe/watermelondb'
import fc from 'fast-check'
import { beforeAll, expect, it, vi } from 'vitest'
import type { ProductCommand } from '../../bookkeeping/product/commands'
import { registerDocumentServices } from '../../bookkeeping/services/register'
import { openTestShop, SHOP } from '../../bookkeeping/testShop'
import type { MatrixHost } from '../../cart/ui/matrix/policy'
import { useAttributeStore } from '../../cart/ui/stores/attributeStore'
import { recordsOf } from '../../database/models'
import { storeRows } from '../../database/testDatabase'
import { type Edit, editOf } from '../../platform/testEdits'
import { openTestScreen } from '../../platform/testScreen'
import { mobileContainer } from '../../services/container'
import { usePurchasePricingConfigStore } from '../../services/settings/purchasePricing'
import { offeredAttributes } from '../attributes/offered'
import { type ProductFormStart, startOfNewProduct, startOfStoredProduct } from './formStart'
import { buildNewProduct, buildProductUpdate } from './save'
import { readStoredProduct } from './storedProduct'
import { type ProductForm, useProductForm } from './useProductForm'

vi.mock('../../services/rights/rights', () => ({ usePermission: () => true }))
vi.mock('../../services/settings/switches', () => ({ usePackUnitEnabled: () => true }))

const { tenantId, shopId, permissions, operatedBy: userId } = SHOP
const context = { tenantId, shopId, permissions, userId }

const edit = editOf<[ProductForm]>()

/** Any of them; the list may have shrunk meanwhile. */
const pick = <Item>(items: readonly Item[], place: number) => items[place % items.length]
const cellAt = ({ specSource: { skuBreakdown } }: ProductForm, place: number) => {
  const color = pick(skuBreakdown, place)
  const size = pick(color?.sizes ?? [], place)
  return { colorId: color?.colorId ?? '', sizeId: size?.sizeId ?? '' }
}
const inPieces = ({ packForm }: ProductForm, shown: number | null) =>
  shown === null ? null : packForm.fromDisplayPrice(shown)

const place = fc.nat(11)
const price = fc.constantFrom(5, 12.5, 99.9)
const field = fc.constantFrom('costPrice' as const, 'retailPrice' as const)

const anyEdit = fc.oneof(
  edit('cost', (form, cost) => form.setCost(inPieces(form, cost)), fc.option(price)),
  edit(
    'retail',
    (form, retail) => form.setRetail(inPieces(form, retail), String(retail ?? '')),
    fc.option(price),
  ),
  edit('colours', (form) => form.change({ specMode: 'multi' })),
  edit(
    'colour',
    ({ specSource }, at) => {
      const color = pick(offeredAttributes(useAttributeStore.getState().globalColors, []), at)
      if (color) specSource.onAddColor(color)
    },
    place,
  ),
  edit(
    'size',
    ({ specSource }, at) => {
      const size = pick(offeredAttributes(useAttributeStore.getState().globalSizes, []), at)
      if (size) specSource.onAddSize('', { ...size, sortOrder: 0 })
    },
    place,
  ),
  edit('no colour', (form, at) => form.specSource.onDeleteColor(cellAt(form, at).colorId), place),
  edit(
    'cell',
    (form, at, name, shown) => {
      const { colorId, sizeId } = cellAt(form, at)
      if (colorId && sizeId) form.specSource.onSkuPriceChange(colorId, sizeId, name, shown)
    },
    place,
    field,
    price,
  ),
  edit(
    'cells',
    (form, at, shown) => form.specSource.fillCostForColor(cellAt(form, at).colorId, shown),
    place,
    price,
  ),
  edit(
    'pack',
    ({ packForm }, ratio) => packForm.commitPackRatio(ratio),
    fc.constantFrom('6', '12'),
  ),
  edit('unit', ({ packForm }) => packForm.toggleViewUnit()),
)

let database: Database
beforeAll(async () => {
  database = await openTestShop()
  registerDocumentServices(database)
  await storeRows(database, {
    colors: [{ tenant_id: tenantId, name: '绿' }],
    sizes: [{ tenant_id: tenantId, name: 'L' }],
  })
  useAttributeStore.getState().initialize(database, tenantId)
  await vi.waitFor(() => expect(useAttributeStore.getState().globalSizes).toHaveLength(3))
  usePurchasePricingConfigStore.setState({ markupRatePercent: 50, tailDigit: 9, configured: true })
  return () => useAttributeStore.getState().cleanup()
})

it('prices of new and of changed products', async () => {
  const edits = fc.array(anyEdit, { maxLength: 12 })
  await fc.assert(
    fc.asyncProperty(edits, edits, async (first, then) => {
      const id = generateId()
      const created = await play(
        startOfNewProduct({ initialProductCode: id }),
        'catalog-create',
        first,
      )
      if (!created) return
      const payload = buildNewProduct(id, created.typed)
      await execute({ type: 'CREATE_PRODUCT', context, payload })
      expect(await readPrices(id, created.form)).toEqual(created.shown)

      const stored = await readStoredProduct(database, { tenantId, shopId }, id)
      if (!stored) return expect.fail('the product is not there')
      const changed = await play(startOfStoredProduct(stored), 'archive-edit', then)
      if (!changed) return
      const update = buildProductUpdate(stored, changed.typed)
      await execute({ type: 'UPDATE_PRODUCT', context, payload: update })
      expect(await readPrices(id, changed.form)).toEqual(changed.shown)
    }),
    { numRuns: 40 },
  )
}, 60_000)

/** Half-way the application ends, and the form goes on. Nothing for a product that the form refuses. */
async function play(
  start: ProductFormStart,
  host: MatrixHost,
  edits: readonly Edit<[ProductForm]>[],
) {
  const open = (from: ProductFormStart) => openTestScreen(() => useProductForm(from, host))
  let screen = open(start)
  const drawAnew = () => {
    const { length } = screen.drawn
    screen.redraw()
    return screen.until(() => screen.drawn.length > length)
  }
  for (const [index, { run }] of edits.entries()) {
    run(await drawAnew())
    if (index !== Math.floor(edits.length / 2)) continue
    const typed = JSON.parse(JSON.stringify((await drawAnew()).readTyped()))
    screen.close()
    screen = open({ ...start, typed })
  }
  const errors = (await drawAnew()).check()
  const form = await drawAnew()
  screen.close()
  if (Object.keys(errors).length > 0) return undefined
  return { form, shown: pricesIn(form), typed: form.readForSaving() }
}

/** What is unknown counts as 0. */
function pricesIn({ values, specSource, packForm }: ProductForm) {
  const { costPrice, retailPrice, specMode } = values
  if (specMode === 'single') {
    return [[packForm.toDisplayPrice(costPrice ?? 0), packForm.toDisplayPrice(retailPrice ?? 0)]]
  }
  return specSource.skuBreakdown
    .flatMap(({ colorName, colorId, sizes }) =>
      sizes.map(({ sizeName, sizeId }) => {
        const prices = specSource.rowPrices(colorId, sizeId)
        return [`${colorName}/${sizeName}`, prices.costPrice ?? 0, prices.retailPrice ?? 0]
      }),
    )
    .sort()
}

/** In the unit in which the form showed them. */
async function readPrices(id: string, { values, packForm }: ProductForm) {
  const stored = await readStoredProduct(database, { tenantId, shopId }, id)
  const rows = await recordsOf(database, 'product_skus').query().fetch()
  const shown = (price: number | null | undefined) => packForm.toDisplayPrice(price ?? 0)
  return stored?.skus
    .map(({ skuBusinessId, colorName, sizeName }) => {
      const sku = rows.find(({ businessId }) => businessId === skuBusinessId)
      const prices = [shown(sku?.costPrice), shown(sku?.retailPrice)]
      return values.specMode === 'single' ? prices : [`${colorName}/${sizeName}`, ...prices]
    })
    .sort()
}

async function execute(command: ProductCommand): Promise<void> {
  const products = mobileContainer.resolve('PRODUCT_EDIT_COMMAND_SERVICE')
  expect(await products.execute(command)).toEqual({ success: true })
}

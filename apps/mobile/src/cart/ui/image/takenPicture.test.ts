import type { MediaReference } from '@corvane/shared/records'
import { beforeEach, expect, it, test, vi } from 'vitest'
import { createEventStore } from '../../../bookkeeping/eventStore'
import { createProductEditCommandService } from '../../../bookkeeping/product/commands'
import { writeProductImageIfEmpty } from '../../../bookkeeping/product/firstImage'
import type { ProductUpdate } from '../../../bookkeeping/product/update'
import { createStockWriteCostPolicyService } from '../../../bookkeeping/services/costs'
import { createOperationLogService } from '../../../bookkeeping/services/operationLog'
import { openTestShop, SHIRT, SHOP } from '../../../bookkeeping/testShop'
import type { CartItem } from '../../line'
import { salesDraftLine } from '../../salesDraft/testDrafts'
import { lineOf } from '../../testLines'
import { useCartStore } from '../stores/cartStore'
import { applyCartLineProductImage, canReceiveCartLineImage } from './takenPicture'

const pictureOf = (name: string): MediaReference => ({
  assetId: SHIRT,
  originalKey: `${name}.jpg`,
  originalUrl: `https://pictures/${name}.jpg`,
})
const [mine, theirs] = [pictureOf('mine'), pictureOf('theirs')]

const database = await openTestShop()
const products = createProductEditCommandService({
  database,
  eventStore: createEventStore(database),
  operationLogService: createOperationLogService(database),
  stockWriteCostPolicyService: createStockWriteCostPolicyService(database),
})
const { tenantId, shopId, permissions, operatedBy: userId } = SHOP
const context = { tenantId, shopId, permissions, userId }
const updateProduct = (payload: ProductUpdate) =>
  products.execute({ type: 'UPDATE_PRODUCT', context, payload })
const setImages = (...images: readonly MediaReference[]) =>
  updateProduct({ productBusinessId: SHIRT, spu: { images: JSON.stringify(images) } })
const write = (productBusinessId: string, image: MediaReference, update = updateProduct) =>
  writeProductImageIfEmpty({ database, tenantId, productBusinessId, image, updateProduct: update })

beforeEach(() => setImages())

/** What the line shows afterwards, and what was told. */
async function takePicture(line: CartItem, writeProductImage = write) {
  const { takeLines } = useCartStore.getState()
  takeLines(line.scene, [line])
  const onApplied = vi.fn()
  await applyCartLineProductImage(line, mine, { writeProductImage, onApplied })
  const shown = useCartStore.getState().carts[line.scene].byId[line.id]
  return { shown, told: onApplied.mock.calls.flat() }
}

test.each<[string, Partial<CartItem>, boolean]>([
  ['a new product that is bought', { scene: 'purchase', isNewProductDraft: true }, true],
  ['a draft without a record', { isNewProductDraft: true }, false],
  ['a counted product', { scene: 'inventoryCheck' }, true],
  ['stock without a name', { scene: 'inventoryCheck', productBusinessId: '' }, false],
])('%s takes a picture: %o', (_name, fields, isTaken) => {
  expect(canReceiveCartLineImage(lineOf(fields))).toBe(isTaken)
})

it('gives a product its first picture, and later ones to nobody', async () => {
  const shirt = lineOf({ productBusinessId: SHIRT })
  const first = await takePicture(shirt)
  expect(first).toMatchObject({ shown: { imageMediaRef: mine }, told: [mine] })
  await setImages(theirs)
  const bought = await takePicture({ ...shirt, scene: 'purchase' })
  expect(bought).toMatchObject({
    shown: { imageUrl: theirs.originalUrl, draftProductMeta: { images: [theirs] } },
    told: [theirs],
  })
})

it('shows the picture that another device has sent meanwhile', async () => {
  const late = async (update: ProductUpdate) => {
    await setImages(theirs)
    return updateProduct(update)
  }
  expect(await write(SHIRT, mine, late)).toEqual({ kind: 'already-has-image', existing: [theirs] })
  expect(await write('gone', mine)).toEqual({ kind: 'failed' })
  const failing = takePicture(lineOf({ productBusinessId: 'gone' }))
  await expect(failing).rejects.toThrow('product image SPU write failed')
})

it('keeps the picture of a new product in its draft', async () => {
  const neverWrite = vi.fn(write)
  const { shown } = await takePicture(salesDraftLine({}), neverWrite)
  expect(shown).toMatchObject({
    imageUrl: mine.originalUrl,
    salesNewProductDraft: { images: [mine] },
  })
  expect(neverWrite).not.toHaveBeenCalled()
})

it('doesn’t bring back a line that was removed while its picture was on the way', async () => {
  const removing = async (id: string, image: MediaReference) => {
    useCartStore.getState().clearScene('sales')
    return write(id, image)
  }
  const { shown, told } = await takePicture(lineOf({ productBusinessId: SHIRT }), removing)
  expect([shown, told]).toEqual([undefined, [mine]])
})

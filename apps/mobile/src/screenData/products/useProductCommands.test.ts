/*
 * Runs the product commands against the document services over a test shop, and watches the
 * outcome through useProduct and the picture store. Database provider, sign-in and alerts are
 * replaced; the rest is wired through the container as registered before each test. A spy on the
 * silent error handler shows which refusals are logged.
 */
import type { Database } from '@nozbe/watermelondb'
import { createElement } from 'react'
import { beforeEach, expect, it, vi } from 'vitest'
import { registerDocumentServices } from '../../bookkeeping/services/register'
import { figuresOf, openTestShop, SHIRT, SHOP } from '../../bookkeeping/testShop'
import { openTestScreen } from '../../platform/testScreen'
import { mobileContainer } from '../../services/container'
import { ErrorHandler } from '../../services/errors/errorHandler'
import { setCachedIsOffline } from '../../services/offline/offlineFlag'
import { ProductAggregateProvider, useProductAggregate } from './ProductAggregateProvider'
import { useSessionProductImageStore } from './sessionProductImages'
import { useProduct } from './useProduct'
import { useProductCommands } from './useProductCommands'

/**
 * Hoisted because vi.mock factories are moved above the imports. The mock reads the field when it
 * is called, so each test gets the database that beforeEach has put there.
 */
const device = vi.hoisted(() => ({ database: undefined as Database | undefined }))
vi.mock('../../database/DatabaseProvider', () => ({ useDatabase: () => device.database }))
vi.mock('../../platform/alert', () => ({ showAlert: () => expect.fail('the screen tells it') }))
// Stands for a signed-in user with all rights. Its shop list is empty, so the permissions of the
// current shop do not come from that list.
vi.mock('../../services/session/authState', () => {
  const user = { ...SHOP, id: SHOP.operatedBy, isSuperAdmin: true, shops: [] }
  return { useAuthStore: (read: (state: object) => unknown) => read({ user }) }
})

const IMAGE = { assetId: '5ca1ab1e-0000-4000-8000-00000000000a', originalKey: 'shirt.jpg' }
const reported = vi.spyOn(ErrorHandler, 'handleSilent')

let database: Database
beforeEach(async () => {
  database = await openTestShop()
  device.database = database
  mobileContainer.register('DATABASE', () => database)
  registerDocumentServices(database)
  // The spy lives as long as the module, so its calls are cleared for the counts below to start at
  // 0.
  reported.mockClear()
})

const commands = () => openTestScreen(useProductCommands).until(() => true)

it('gives a product its first picture, and tells silently that it has one already', async () => {
  const { updateProduct } = await commands()
  const shown = openTestScreen(() => useProduct(SHIRT, SHOP.tenantId))
  // The precondition makes the update hold only for a product without pictures, which is why the
  // same request succeeds once and is refused the second time.
  const picture = {
    productBusinessId: SHIRT,
    spu: { images: JSON.stringify([IMAGE]) },
    preconditions: { emptyImages: true },
  }
  const imageOf = () => useSessionProductImageStore.getState().images.get(SHIRT)
  expect(await updateProduct(picture)).toEqual({ success: true })
  expect(imageOf()).toEqual(IMAGE)
  await shown.until(({ product }) => product?.images === picture.spu.images)

  const refused = await updateProduct({ ...picture, spu: { images: '[]' } })
  // A refusal comes back as a result and is logged once. The picture in the store stays, because
  // the store is touched after a success only.
  expect(refused).toMatchObject({ error: { code: 'PRODUCT_ALREADY_HAS_IMAGE' } })
  expect(reported).toHaveBeenCalledTimes(1)
  expect(imageOf()).toEqual(IMAGE)

  // An update that does not mention pictures leaves the stored one alone, while an empty list of
  // pictures removes it.
  await updateProduct({ productBusinessId: SHIRT, spu: { retailPrice: 40 } })
  expect(imageOf()).toEqual(IMAGE)
  await updateProduct({ productBusinessId: SHIRT, spu: { images: '[]' } })
  expect(imageOf()).toBeUndefined()
})

it('leaves it to the screen what to do about stock, and then books it out with the product', async () => {
  const { deleteProduct, deleteProductsWithInventoryZeroing } = await commands()
  const shown = openTestScreen(() => useProduct(SHIRT, SHOP.tenantId))
  await shown.until(({ product }) => product?.code === 'A1')
  // Stock that is left is a question for the screen and no failure, so nothing is logged.
  expect(await deleteProduct(SHIRT)).toMatchObject({ error: { code: 'INVENTORY_NOT_ZERO' } })
  expect(reported).not.toHaveBeenCalled()

  expect(await deleteProductsWithInventoryZeroing([SHIRT])).toEqual({
    success: true,
    batchSummary: { deleted: [SHIRT], skipped: [] },
  })
  // Both colours are booked down to 0 along with the deletion, and the open screen loses the
  // product without being asked to reload.
  expect(await figuresOf(database)).toMatchObject({ red: 0, blue: 0 })
  await shown.until(({ product, loading }) => !product && !loading)

  // Deleting again is refused and, unlike the stock question, logged.
  expect(await deleteProductsWithInventoryZeroing([SHIRT])).toMatchObject({
    error: { code: 'PRODUCT_NOT_FOUND' },
  })
  expect(reported).toHaveBeenCalledTimes(1)
})

it('changes no product without a network', async () => {
  const { deleteProduct } = await commands()
  // The flag is shared by the whole module and is therefore put back even when the expectation
  // fails. Being offline rejects the promise; it is not answered as a refusal.
  setCachedIsOffline(true)
  try {
    await expect(deleteProduct(SHIRT)).rejects.toThrow('离线')
  } finally {
    setCachedIsOffline(false)
  }
})

it('hands the aggregate service to the screens of a signed-in user', async () => {
  const screen = openTestScreen(useProductAggregate, (view) =>
    createElement(ProductAggregateProvider, null, view),
  )
  // It must be the same instance as the container's, not a second one.
  expect(await screen.until(() => true)).toBe(mobileContainer.resolve('PRODUCT_AGGREGATE'))
})

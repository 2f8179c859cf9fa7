import { useState } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import { openTestShop, SHIRT, SHOP } from '../../../bookkeeping/testShop'
import type { CartScene } from '../../../cart/scenes'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { readOpenDocument, writeCarts } from '../../../cart/ui/stores/writtenCarts'
import { getDatabase, setDatabaseInstance } from '../../../database/instance'
import { showAlert } from '../../../platform/alert'
import { HapticService } from '../../../platform/haptics'
import { openTestScreen } from '../../../platform/testScreen'
import { ProductSearchService } from '../../../queries/search/ProductSearchService'
import { useGlobalTransientToastStore } from '../../../services/toastStore'
import { useAddFoundProduct } from './useAddFoundProduct'
import { useProductSearch } from './useProductSearch'
import { useTypedCodes } from './useTypedCodes'

vi.mock('../../../platform/haptics', () => ({
  HapticService: { success: vi.fn(), error: vi.fn() },
}))
vi.mock('../../../database/DatabaseProvider', () => ({ useDatabase: getDatabase }))
vi.mock('../../../services/session/useSessionShop', () => ({ useSessionShop: () => SHOP }))
vi.mock('../../../platform/alert', () => ({ showAlert: vi.fn(async () => undefined) }))

afterEach(() => {
  useCartStore.getState().leaveShop()
  setDatabaseInstance(undefined)
})

async function openShopWithShirt() {
  const database = await openTestShop()
  setDatabaseInstance(database)
  const { tenantId, shopId } = SHOP
  useCartStore.getState().setShopContext(shopId, tenantId)
  const catalogue = new ProductSearchService(database, tenantId)
  const [shirt] = await catalogue.searchByBusinessIds([SHIRT], shopId)
  if (!shirt) throw new Error('The shop has no shirt')
  return shirt
}

it.each<readonly [CartScene, string]>([
  ['sales', 'A1 已在单上，这一件请点颜色尺码'],
  ['purchase', 'A1 已在单上，这一件请点颜色尺码'],
  ['inventoryCheck', 'A1 已在单上，请核对件数'],
])(
  'in a cart of %s a piece that is scanned and can’t be counted is not taken for counted',
  async (scene, told) => {
    const shirt = await openShopWithShirt()
    const screen = openTestScreen(() => {
      const search = useProductSearch()
      return useAddFoundProduct({ scene, search, scrollToNewItem: () => {} })
    })
    const add = await screen.until(() => true)
    const success = vi.mocked(HapticService.success).mockClear()
    await add(shirt, { tagOcrHint: { colorName: '红', sizeName: 'M' } })
    expect(success).toHaveBeenCalledOnce()
    await add(shirt, { fromBarcode: true })
    expect(success).toHaveBeenCalledOnce()
    expect(HapticService.error).toHaveBeenCalled()
    const { message } = useGlobalTransientToastStore.getState()
    expect(message).toBe(told)
  },
)

it('what was photographed to be taken back is not handed out when the other list is open by then', async () => {
  const shirt = await openShopWithShirt()
  const screen = openTestScreen(() => {
    const [scene, setScene] = useState<CartScene>('salesExchangeReturn')
    const search = useProductSearch()
    const add = useAddFoundProduct({ scene, search, scrollToNewItem: () => {} })
    return { add, scene, setScene }
  })
  const { add, setScene } = await screen.until(() => true)
  setScene('salesExchangeOut')
  await screen.until(({ scene }) => scene === 'salesExchangeOut')
  await add(shirt)
  expect(getCartSceneItems('salesExchangeReturn')).toHaveLength(1)
  expect(getCartSceneItems('salesExchangeOut')).toEqual([])
})

it('goods that are found too late for their document are on no other one, and the user is told', async () => {
  const shirt = await openShopWithShirt()
  const screen = openTestScreen(() => {
    const search = useProductSearch()
    const add = useAddFoundProduct({ scene: 'sales', search, scrollToNewItem: () => {} })
    const pressEnter = useTypedCodes({
      scene: 'sales',
      search,
      addFoundFor: (_code, product, document) => add(product, { document }),
      takesStrayCodes: false,
    })
    return { search, add, pressEnter }
  })
  const { search, add, pressEnter } = await screen.until(() => true)
  await add(shirt)
  const sales = getCartSceneItems('sales')
  search.setState({ searchText: 'A1' })
  const entered = pressEnter(true)
  const written = writeCarts(getDatabase(), { billNo: 'SO-1' }, { sales }, async () => undefined)
  const scannedMeanwhile = { document: await readOpenDocument('sales') }
  await Promise.all([entered, written])
  expect(getCartSceneItems('sales')).toEqual([])
  const message = expect.stringMatching(/^A1 .*请重新添加/)
  expect(showAlert).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ message }))
  expect(await add(shirt, scannedMeanwhile)).toBe(true)
})

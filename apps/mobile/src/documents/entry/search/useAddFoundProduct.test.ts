import { afterEach, expect, it, vi } from 'vitest'
import { openTestShop, SHIRT, SHOP } from '../../../bookkeeping/testShop'
import type { CartScene } from '../../../cart/scenes'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import { setDatabaseInstance } from '../../../database/instance'
import { HapticService } from '../../../platform/haptics'
import { openTestScreen } from '../../../platform/testScreen'
import { ProductSearchService } from '../../../queries/search/ProductSearchService'
import { useGlobalTransientToastStore } from '../../../services/toastStore'
import { useAddFoundProduct } from './useAddFoundProduct'
import { useProductSearch } from './useProductSearch'

vi.mock('../../../platform/haptics', () => ({
  HapticService: { success: vi.fn(), error: vi.fn() },
}))
vi.mock('../../../platform/alert', () => ({ showAlert: vi.fn() }))

afterEach(() => {
  useCartStore.getState().leaveShop()
  setDatabaseInstance(undefined)
})

it.each<readonly [CartScene, string]>([
  ['sales', 'A1 已在单上，这一件请点颜色尺码'],
  ['purchase', 'A1 已在单上，这一件请点颜色尺码'],
  ['inventoryCheck', 'A1 已在单上，请核对件数'],
])(
  'in a cart of %s a piece that is scanned and can’t be counted is not taken for counted',
  async (scene, told) => {
    const database = await openTestShop()
    setDatabaseInstance(database)
    const { tenantId, shopId } = SHOP
    useCartStore.getState().setShopContext(shopId, tenantId)
    const catalogue = new ProductSearchService(database, tenantId)
    const [shirt] = await catalogue.searchByBusinessIds([SHIRT], shopId)
    if (!shirt) throw new Error('The shop has no shirt')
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

import { beforeEach, expect, it, vi } from 'vitest'
import { createStore } from 'zustand/vanilla'
import { lineOf } from '../../../cart/testLines'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { openTestScreen } from '../../../platform/testScreen'
import { openTestCatalogue } from '../../../queries/products/testCatalogue'
import { ProductSearchService } from '../../../queries/search/ProductSearchService'
import type { ProductSearchText } from '../search/useProductSearch'
import { usePurchaseScreenAgentContext } from './usePurchaseScreenAgentContext'

beforeEach(() => useCartStore.getState().leaveShop())

it('acts on the screen as it is by then, and only on what the screen shows', async () => {
  const catalogue = new ProductSearchService(await openTestCatalogue(), 'a')
  const products = await catalogue.searchByBusinessIds(['coat', 'scarf'], 's')
  const search = createStore<ProductSearchText>(() => ({
    searchText: '',
    inputSource: 'keyboard',
    found: products.slice(0, 1),
  }))
  const screen = {
    search,
    selectProduct: vi.fn(),
    openSupplierPicker: vi.fn(),
    openProductSelection: vi.fn(),
    openEditProductDraft: vi.fn(),
  }
  const hook = openTestScreen(() => usePurchaseScreenAgentContext(screen))
  const early = await hook.until(({ searchResults }) => searchResults.length === 1)
  early.onSelectSearchResult('scarf')
  expect(screen.selectProduct).not.toHaveBeenCalled()
  search.setState({ found: products.slice(1) })
  await hook.until(({ searchResults }) => searchResults[0]?.label === 'K2')
  early.onSelectSearchResult('scarf')
  expect(screen.selectProduct).toHaveBeenCalledWith(products[1])

  const draft = lineOf({ id: 'draft', scene: 'purchase', isNewProductDraft: true })
  const stored = lineOf({ id: 'stored', scene: 'purchase', productBusinessId: 'stored' })
  useCartStore.getState().takeLines('purchase', [draft, stored])
  for (const itemId of ['stored', 'gone', 'draft']) early.onEditDraftItem(itemId)
  expect(screen.openEditProductDraft.mock.calls).toEqual([[draft]])
  early.removeItem('stored')
  expect(getCartSceneItems('purchase')).toEqual([draft])

  early.setSearchKeyword('K1')
  early.setDiscount(5)
  const now = await hook.until(({ discount }) => discount === 5)
  expect(now).toMatchObject({ searchKeyword: 'K1', paidAmount: '', selectedSupplier: null })
})

import { afterEach, expect, it, vi } from 'vitest'
import { lineOf } from '../../../cart/testLines'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import { openTestScreen } from '../../../platform/testScreen'
import { purchaseCheckout } from '../purchase/checkout'
import { usePurchaseSummary } from '../purchase/usePurchaseSummary'
import { salesCheckout } from '../sales/checkout'
import { useTakenRequest } from '../sales/useTakenRequest'

vi.mock('../../../platform/keyValue', () => import('../../../services/testDevice'))
vi.mock('../../../database/DatabaseProvider', () => ({ useDatabase: () => undefined }))
vi.mock('../sales/customerRequestApi', () => ({ releaseCustomerRequest: vi.fn() }))

afterEach(() => useCartStore.getState().leaveShop())

const usePurchase = () => usePurchaseSummary({ onPress() {}, loading: false }, 0)

it.each([
  ['sales', salesCheckout, useTakenRequest],
  ['purchase', purchaseCheckout, usePurchase],
] as const)('without its goods a reopened order of %s is another one', async (scene, form, use) => {
  const { takeLines, clearScene } = useCartStore.getState()
  takeLines(scene, [lineOf({ scene })])
  form.change({ originalOrderId: 'voided' })
  const screen = openTestScreen(() => use() ?? null)
  await expect.poll(() => screen.drawn.length).toBeGreaterThan(0)
  expect(form.read().originalOrderId).toBe('voided')
  clearScene(scene)
  await expect.poll(() => form.read().originalOrderId).toBeNull()
})

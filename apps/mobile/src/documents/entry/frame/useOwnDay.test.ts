import { afterEach, expect, it, vi } from 'vitest'
import { lineOf } from '../../../cart/testLines'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import { openTestScreen } from '../../../platform/testScreen'
import { salesCheckout } from '../sales/checkout'
import { useOwnDay } from './useOwnDay'

vi.mock('../../../platform/keyValue', () => import('../../../services/testDevice'))

afterEach(() => useCartStore.getState().leaveShop())

const YESTERDAY = 1_790_000_000_000

it.each([
  ['without goods begins today', [], null],
  ['with goods keeps its day', [lineOf()], YESTERDAY],
])('a sale that is opened %s', async (_case, lines, day) => {
  useCartStore.setState({ isRestoring: true })
  const screen = openTestScreen(() => useOwnDay(['sales']) ?? null)
  await screen.until(() => true)
  useCartStore.getState().takeLines('sales', lines)
  salesCheckout.change({ day: YESTERDAY, remark: '加急' })
  useCartStore.setState({ isRestoring: false })
  await expect.poll(() => salesCheckout.read()).toMatchObject({ day, remark: '加急' })
})

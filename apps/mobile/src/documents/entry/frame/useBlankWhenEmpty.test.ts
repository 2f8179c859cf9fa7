import { afterEach, expect, it, vi } from 'vitest'
import { lineOf } from '../../../cart/testLines'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import { openTestScreen } from '../../../platform/testScreen'
import { purchaseCheckout } from '../purchase/checkout'
import { salesCheckout } from '../sales/checkout'
import { useBlankWhenEmpty } from './useBlankWhenEmpty'

vi.mock('../../../platform/keyValue', () => import('../../../services/testDevice'))

afterEach(() => useCartStore.getState().leaveShop())

const SAID = {
  paymentMethod: 'cash',
  day: 1_790_000_000_000,
  paidAmount: '50',
  originalOrderId: 'voided',
} as const
const BLANK = { paymentMethod: 'wechat', day: null, paidAmount: '', originalOrderId: null }

it('what was said of goods that never came, or have gone, is not said of the next ones', async () => {
  const { takeLines, clearScene } = useCartStore.getState()
  const selectedCustomer = { id: 'wang', name: '王姐', phone: '' }
  useCartStore.setState({ isRestoring: true })
  const screen = openTestScreen(() => useBlankWhenEmpty(['purchase']) ?? null)
  openTestScreen(() => useBlankWhenEmpty(['sales']) ?? null)
  await screen.until(() => true)
  takeLines('purchase', [lineOf({ scene: 'purchase' })])
  purchaseCheckout.change(SAID)
  salesCheckout.change({ ...SAID, selectedCustomer })
  useCartStore.setState({ isRestoring: false })
  await expect.poll(() => salesCheckout.read()).toMatchObject({ ...BLANK, selectedCustomer })
  expect(purchaseCheckout.read()).toMatchObject(SAID)
  clearScene('purchase')
  await expect.poll(() => purchaseCheckout.read()).toMatchObject(BLANK)
})

it('goods that are deleted by mistake take nothing along that was said of their customer', async () => {
  const { takeLines, removeItem, clearScene, finishScenes } = useCartStore.getState()
  const wang = { id: 'wang', name: '王姐', phone: '' }
  const li = { ...wang, id: 'li' }
  const screen = openTestScreen(() => {
    useBlankWhenEmpty(['sales'])
    const { length } = useCartStore(({ carts }) => carts.sales.ids)
    return `${length} for ${salesCheckout.useForm().selectedCustomer?.id}`
  })
  const remove = () => removeItem('sales', 'line')
  for (const [customer, leave, isKept] of [
    [wang, remove, true],
    [wang, () => clearScene('sales'), false],
    [null, remove, false],
  ] as const) {
    takeLines('sales', [lineOf()])
    salesCheckout.change({ ...SAID, selectedCustomer: customer })
    await screen.until((drawn) => drawn === `1 for ${customer?.id}`)
    leave()
    await screen.until((drawn) => drawn === `0 for ${customer?.id}`)
    expect(salesCheckout.read()).toMatchObject(isKept ? SAID : BLANK)
  }
  takeLines('sales', [lineOf()])
  // Another one was chosen by mistake.
  salesCheckout.change({ ...SAID, selectedCustomer: wang })
  await screen.until((drawn) => drawn === '1 for wang')
  salesCheckout.change({ selectedCustomer: { ...wang, id: 'zhao' } })
  await screen.until((drawn) => drawn === '1 for zhao')
  remove()
  await screen.until((drawn) => drawn === '0 for zhao')
  salesCheckout.change({ selectedCustomer: wang })
  await screen.until((drawn) => drawn === '0 for wang')
  salesCheckout.change({ selectedCustomer: li })
  await screen.until((drawn) => drawn === '0 for li')
  expect(salesCheckout.read()).toMatchObject(BLANK)
  salesCheckout.change({ selectedCustomer: wang })
  await screen.until((drawn) => drawn === '0 for wang')
  expect(salesCheckout.read()).toMatchObject(SAID)
  clearScene('sales')
  await expect.poll(() => salesCheckout.read()).toMatchObject(BLANK)
  takeLines('sales', [lineOf()])
  await screen.until((drawn) => drawn === '1 for wang')
  finishScenes('sales')
  await screen.until((drawn) => drawn === '0 for undefined')
  // What is said before there are goods is said of those that come.
  for (const selectedCustomer of [wang, li]) {
    salesCheckout.change({ ...SAID, selectedCustomer })
    await screen.until((drawn) => drawn === `0 for ${selectedCustomer.id}`)
    expect(salesCheckout.read()).toMatchObject(SAID)
  }
  salesCheckout.change({ selectedCustomer: wang })
  await screen.until((drawn) => drawn === '0 for wang')
  expect(salesCheckout.read()).toMatchObject(SAID)
})

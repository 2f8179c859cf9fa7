/*
 * Submits a return of goods for ¥100 against a sale with a given debt, and checks the amount that
 * would be written or the question that was asked. The commit passed in runs the write at once and
 * keeps its paidAmount, and the alert is replaced by one that declines.
 */
import { expect, it, vi } from 'vitest'
import { CUSTOMER, openTestShop, SHOP, shirtsOf } from '../../../bookkeeping/testShop'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import { IN_FULL } from '../frame/formFields'
import { exchangeForm, RETURN_SCENE } from './form'
import { submitExchange } from './submit'

/**
 * Vitest moves vi.mock above the imports, so the mock function has to be hoisted too or it would
 * not exist yet. The answer is the button that goes back to editing, so any question ends the
 * submission.
 */
const showAlert = vi.hoisted(() => vi.fn(async () => ({ text: '返回修改' })))
vi.mock('../../../platform/alert', () => ({ showAlert }))

const database = await openTestShop()

/** Gives back what is written as paid, or what the user was asked instead. */
async function takeBack(unpaidAmount: number, lostAmount: number, typed?: string) {
  const shirts = shirtsOf(RETURN_SCENE, { '红/M': { quantity: 2, entered: 50 } }, 50)
  useCartStore.getState().replaceSceneItems(RETURN_SCENE, [shirts])
  exchangeForm.change({
    selectedCustomer: { ...CUSTOMER, phone: '13800000000' },
    originalOrder: { id: 's', billNo: 'SO-1', unpaidAmount, lostAmount, discountAmount: 0 },
    paidAmount: typed ?? IN_FULL,
  })
  const needs = {
    database,
    user: { ...SHOP, userId: SHOP.operatedBy },
    balance: unpaidAmount,
    canSeeStock: true,
    specAxisLabels: { color: '颜色', size: '尺码' },
    createSalesExchange: async () => ({ id: 'e', billNo: 'EX-1' }),
  }
  // Stays undefined if submitExchange stops before commit; the calls of the alert are given back
  // then. A paid amount of 0 is still a result, which is why ?? is used below.
  let paid: number | undefined
  showAlert.mockClear()
  await submitExchange(needs, async (write) => {
    const data = await write()
    paid = data.paidAmount
    return { status: 'committed', data }
  })
  return paid ?? showAlert.mock.calls
}

// With 40 still owed of 100, 60 goes back. If those 40 were also written off as lost they are not
// taken off again, and the full 100 goes back.
it.each([
  ['was paid', 0, 0, -100],
  ['was paid in part', 40, 0, -60],
  ['was never paid', 100, 0, 0],
  ['was paid in part, by a customer who is gone: its prices are only what was paid', 40, 40, -100],
])(
  'of goods for ¥100 whose sale %s, the money that came goes back',
  async (_, owed, lost, paid) => {
    expect(await takeBack(owed, lost)).toBe(paid)
  },
)

it('more money than the customer has paid does not go back before the user has agreed', async () => {
  // Exactly the 60 that came in may go back without a question; one cent more brings up the alert,
  // and nothing is written.
  expect(await takeBack(40, 0, '60')).toBe(-60)
  expect(await takeBack(40, 0, '60.01')).toMatchObject([
    [{ title: '退的钱比客户付过的多，仍要提交？', message: '实退 ¥60.01，这些商品只付过 ¥60' }],
  ])
})

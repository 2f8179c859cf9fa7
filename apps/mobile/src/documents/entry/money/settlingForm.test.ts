/*
 * Covers the rules by which the settling form fills itself, explains an amount, orders the bills
 * and refuses input. The first test runs the form hook in a test screen and waits for each
 * expected state, because the cascades act through the form. The others call the functions
 * directly with plain values.
 */
import { expect, it } from 'vitest'
import { openTestScreen } from '../../../platform/testScreen'
import { useDocumentForm } from '../../../screenData/form/useDocumentForm'
import {
  checkSettling,
  emptySettling,
  type OpenOrder,
  ordersToSettle,
  settlingCascades,
  settlingNotes,
} from './settlingForm'

const order = (id: string, unpaidAmount: number, billDate = '2026-01-01'): OpenOrder => ({
  id,
  billNo: id,
  billDate,
  unpaidAmount,
})
/**
 * The newer order stands first, so a missing sort would show. Plain addition of 0.2 and 0.1 gives
 * 0.30000000000000004, which the expected "0.3" rules out.
 */
const ORDERS = [order('SO-2', 0.2, '2026-01-02'), order('SO-1', 0.1)]

it('takes the amount from the chosen orders until the user types one', async () => {
  const screen = openTestScreen(() =>
    useDocumentForm({
      initial: emptySettling<OpenOrder>(),
      onCascade: settlingCascades<OpenOrder>(),
    }),
  )
  const { setField, setMany } = await screen.until(() => true)
  setField('partner', { id: '1', name: '王姐' })
  setField('orders', ORDERS)
  await screen.until(({ values }) => values.amount === '0.3')
  setMany({ amount: '5', isAmountTyped: true })
  setField('orders', ORDERS.slice(1))
  const typed = await screen.until(({ values }) => values.orders.length === 1)
  expect(typed.values.amount).toBe('5')
  setField('partner', { id: '2', name: '李姐' })
  await screen.until(({ values }) => values.orders.length === 0)
  // She was chosen by mistake, and so is the next one.
  setField('partner', { id: '3', name: '陈姐' })
  // The first change of partner stored the single order under id 1. Passing through 2 and 3 stores
  // empty lists under their own ids only, so it is still there.
  setField('partner', { id: '1', name: '王姐' })
  const back = await screen.until(({ values }) => values.orders.length === 1)
  expect(back.values.amount).toBe('5')
})

const SETTLED = '所选单据刚有收款、退货或作废，未收'

// In the second row the partner has 20 in advance: the debt counts as 0, so the surplus is the
// whole 10, not 30. In the third, 600 stays below the 900 owed but exceeds the order's 500 by 100.
it.each([
  ['500', 500, 300, { surplus: '比欠款多 ¥200，多出的记为预收' }],
  ['10', 500, -20, { surplus: '比欠款多 ¥10，多出的记为预收' }],
  ['600', 500, 900, { note: '超出所选单据 ¥100，冲抵其他欠款' }],
  ['600', 500, undefined, { note: '超出所选单据 ¥100，冲抵其他欠款或记为预收' }],
  ['500', 500, 500, {}],
  ['500', 0, 900, { doubt: `${SETTLED} ¥0`, note: '超出所选单据 ¥500，冲抵其他欠款' }],
  ['500', 0, 0, { doubt: `${SETTLED} ¥0`, surplus: '比欠款多 ¥500，多出的记为预收' }],
  // It may be the 100 that somebody else has entered.
  ['100', 400, 900, { doubt: `${SETTLED} ¥400` }],
])(
  'tells where "%s" goes when the order of 500 lacks %s and %s is owed',
  (amount, open, owed, notes) => {
    const values = { orders: [order('SO-1', 500)], amount }
    // The same order as it stands now; only a lower unpaid amount than the chosen 500 raises the
    // doubt.
    const byNow = { orders: [order('SO-1', open)], owed }
    expect(settlingNotes(values, byNow, 'customer')).toEqual(notes)
  },
)

it('pays the oldest order first', () => {
  expect(ordersToSettle(ORDERS).map(({ orderId }) => orderId)).toEqual(['SO-1', 'SO-2'])
})

// An unfinished "12." passes as an amount, while zero is treated like an empty field.
it.each([
  ['', ['请输入金额', '请选择客户']],
  ['0', ['请输入金额', '请选择客户']],
  ['1.234', ['金额最多保留两位小数', '请选择客户']],
  ['12.', ['请选择客户']],
])('says what is missing beside the amount "%s"', (amount, messages) => {
  const check = checkSettling({ partner: undefined, amount }, '客户')
  expect(check.ok ? [] : check.issues.map(({ message }) => message)).toEqual(messages)
})

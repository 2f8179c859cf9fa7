/** What documents write into the ledgers: stock movements, debts and money. */

import { linesOf } from './documentsOfBills'
import { idOf, insertRows, yuan } from './rowsSql'

/**
 * Makes one insert statement per entry. `map` passes the entry's position as second argument, and
 * the builders make row ids from it. The statements read the bills, their lines and the goods, so
 * they must run while those tables still exist.
 */
export function ledgersSql(): readonly string[] {
  return [...MOVEMENTS.map(movementsSql), ...FLOWS.map(flowsSql), ...MONEY.map(moneySql)]
}

/**
 * One kind of stock movement. Apart from `type`, `referenceType` and the kind in `from`, the
 * fields are SQL that is evaluated for each source row.
 */
interface Movements {
  /** The kind of the bills, or where else the goods come from. */
  readonly from: string
  /**
   * Left out, it counts as `true` and takes every line of the source.
   */
  readonly where?: string
  readonly type: string
  /**
   * Signed: goods that leave the shop are negative. It is also put unbracketed behind `cost *`, so
   * it has to stay a single term.
   */
  readonly quantity: string
  readonly referenceType: string
  /**
   * The shop's number, not its id. Left out, it is the line's own shop.
   */
  readonly shop?: string
}

/**
 * Offers the same column names that the movements read from the lines of bills, so one builder
 * serves both. It gives shop 1 twenty pieces of the goods whose product number divides by five,
 * with the product's id in place of a bill number.
 */
const OPENING_STOCK = `(select goods.*, number as line, 1 as shop, 20 as quantity, product_id as bill_no,
  price as unit from goods where product % 5 = 0)`

/**
 * An entry's position goes into the ids of its rows, so moving, adding or removing entries changes
 * ids. A cancelled order keeps its sale and gets a return as well: 3 pieces give -3 and +3. A
 * transfer is booked twice, and `3 - shop` turns shop 1 into 2 and 2 into 1. Quantities of a check
 * carry their own sign, so gain and loss both pass them on unchanged, and a difference of zero
 * writes nothing.
 */
const MOVEMENTS: readonly Movements[] = [
  { from: OPENING_STOCK, type: 'init', quantity: 'quantity', referenceType: 'product_init' },
  { from: 'PO', type: 'purchase', quantity: 'quantity', referenceType: 'purchase' },
  { from: 'SO', type: 'sale', quantity: '-quantity', referenceType: 'sales' },
  {
    from: 'SO',
    where: 'is_cancelled',
    type: 'sale_return',
    quantity: 'quantity',
    referenceType: 'sales_cancellation',
  },
  {
    from: 'EX',
    where: 'is_returned',
    type: 'sale_return',
    quantity: 'quantity',
    referenceType: 'sales_exchange_in',
  },
  {
    from: 'EX',
    where: 'not is_returned',
    type: 'sale',
    quantity: '-quantity',
    referenceType: 'sales_exchange_out',
  },
  { from: 'PR', type: 'purchase_return', quantity: '-quantity', referenceType: 'purchase_return' },
  { from: 'TRF', type: 'transfer_out', quantity: '-quantity', referenceType: 'inventory_transfer' },
  {
    from: 'TRF',
    type: 'transfer_in',
    quantity: 'quantity',
    referenceType: 'inventory_transfer',
    shop: '3 - shop',
  },
  {
    from: 'IC',
    where: 'quantity > 0',
    type: 'check_gain',
    quantity: 'quantity',
    referenceType: 'inventory_check',
  },
  {
    from: 'IC',
    where: 'quantity < 0',
    type: 'check_loss',
    quantity: 'quantity',
    referenceType: 'inventory_check',
  },
]

function movementsSql(movements: Movements, position: number): string {
  const { from, where = 'true', type, quantity, referenceType, shop = 'shop' } = movements
  const lines = from === OPENING_STOCK ? from : linesOf(from)
  return insertRows(
    'stock_movements',
    `line * ${MOVEMENTS.length} + ${position}`,
    {
      shop_id: idOf('shops', shop),
      sku_business_id: 'sku_id',
      sku: 'sku',
      quantity,
      type: `'${type}'`,
      reference_type: `'${referenceType}'`,
      reference_no: 'bill_no',
      unit_cost: yuan('cost'),
      total_cost: yuan(`cost * ${quantity}`),
      unit_price: yuan('unit'),
      occurred_at: 'at',
      operated_at: 'at',
    },
    `${lines} where ${where}`,
  )
}

/**
 * One kind of flow between the shop and a partner. `amount` is SQL in cents, and its sign decides
 * the type of the flow.
 */
interface Flows {
  readonly bills: string
  readonly where?: string
  readonly amount: string
  readonly referenceType: string
}

/** A debt and what was paid on it at once are two rows. */
const FLOWS: readonly Flows[] = [
  { bills: 'SO', amount: 'final', referenceType: 'sales' },
  { bills: 'SO', amount: '-paid', referenceType: 'sales' },
  { bills: 'SO', where: 'is_cancelled', amount: '-final', referenceType: 'sales_cancellation' },
  { bills: 'SO', where: 'is_cancelled', amount: 'paid', referenceType: 'sales_cancellation' },
  { bills: 'EX', amount: '-returned', referenceType: 'sales_exchange_in' },
  { bills: 'EX', amount: 'total', referenceType: 'sales_exchange_out' },
  { bills: 'EX', amount: '-paid', referenceType: 'sales_exchange_out' },
  { bills: 'REC', amount: '-final', referenceType: 'manual_receipt' },
  { bills: 'PO', amount: '-final', referenceType: 'purchase' },
  { bills: 'PO', amount: 'paid', referenceType: 'purchase' },
  { bills: 'PR', amount: 'final', referenceType: 'purchase_return' },
]

/**
 * A kind that starts with P belongs to a supplier, any other to a customer, so a new kind needs a
 * fitting first letter. An order of 10000 cents with 4000 paid gives a receivable of 100.00 and a
 * receipt of -40.00; the same purchase gives a payable of -100.00 and a payment of 40.00. Bills
 * without a partner and amounts of zero write no row. `where` is joined on without brackets, so an
 * `or` in it would need its own.
 */
function flowsSql({ bills, where = 'true', amount, referenceType }: Flows, position: number) {
  const isSupplier = bills.startsWith('P')
  const [raised, lowered] = isSupplier ? ['payment', 'payable'] : ['receivable', 'receipt']
  return insertRows(
    'partner_ar_flows',
    `number * ${FLOWS.length} + ${position}`,
    {
      shop_id: idOf('shops', 'shop'),
      partner_type: isSupplier ? "'supplier'" : "'customer'",
      partner_id: 'partner_id',
      flow_type: `case when ${amount} > 0 then '${raised}' else '${lowered}' end`,
      amount: yuan(amount),
      reference_type: `'${referenceType}'`,
      reference_no: 'bill_no',
      occurred_at: 'at',
      operated_at: 'at',
    },
    `bills where kind = '${bills}' and partner_id is not null and ${amount} <> 0 and ${where}`,
  )
}

/**
 * Money that changes hands for a bill. The prefix is put before the bill's number to make the
 * number of the receipt or payment.
 */
interface Money extends Flows {
  readonly prefix: string
}

/**
 * A cancelled order that was paid 40.00 has two receipts, 40.00 and -40.00, which add up to zero.
 * Their prefixes differ, so they do not share a number.
 */
const MONEY: readonly Money[] = [
  { bills: 'SO', amount: 'paid', referenceType: 'sales', prefix: 'RCT-' },
  {
    bills: 'SO',
    where: 'is_cancelled',
    amount: '-paid',
    referenceType: 'sales_cancellation',
    prefix: 'RCT-CAN-',
  },
  { bills: 'EX', amount: 'paid', referenceType: 'sales_exchange_out', prefix: 'RCT-' },
  { bills: 'REC', amount: 'paid', referenceType: 'manual_receipt', prefix: 'RCT-' },
  { bills: 'PO', amount: 'paid', referenceType: 'purchase', prefix: 'PMT-' },
]

/**
 * Unlike the flows, this does not ask for a partner: money paid on a bill without one is still
 * recorded.
 */
function moneySql(money: Money, position: number): string {
  const { bills, where = 'true', amount, referenceType, prefix } = money
  const number = `number * ${MONEY.length} + ${position}`
  const source = `bills where kind = '${bills}' and ${amount} <> 0 and ${where}`
  const row = {
    shop_id: idOf('shops', 'shop'),
    bill_no: `'${prefix}' || bill_no`,
    amount: yuan(amount),
    payment_method: "'wechat'",
    reference_type: `'${referenceType}'`,
    reference_no: 'bill_no',
  }
  // Only purchases go to `payments`. Both tables take the same basic row and differ in the column
  // names for partner and date.
  return bills === 'PO'
    ? insertRows(
        'payments',
        number,
        { ...row, supplier_id: 'partner_id', supplier_name: 'partner_name', payment_date: 'at' },
        source,
      )
    : insertRows(
        'receipts',
        number,
        { ...row, customer_id: 'partner_id', customer_name: 'partner_name', receipt_date: 'at' },
        source,
      )
}

/** Bills as documents: headers with their versions, and lines that copy what was sold. */

import type { TableName } from '../schema/tables'
import { idOf, insertRows, text, USER_ID, yuan } from './rowsSql'

/**
 * Needs the temporary tables `bills`, `lines` and `goods`, with the amounts of the bills already
 * settled. The statements only read those and insert into the real tables.
 */
export function documentsSql(): readonly string[] {
  return [...salesSql(), ...exchangesSql(), ...purchasesSql(), ...stockDocumentsSql()]
}

const HEADER = { shop_id: idOf('shops', 'shop'), bill_no: 'bill_no' }
/**
 * The first case that fits wins, so a bill over nothing is completed and not merely confirmed. Of
 * 9000, a payment of 4500 is partial and 0 is confirmed.
 */
const STATUS = `case when paid >= final then 'completed' when paid = 0 then 'confirmed' else 'partial' end`

/** A cancelled order has a second version, which is in force. */
function salesSql(): readonly string[] {
  // Without an else, the first version gets null.
  const whenCancelled = (value: string) => `case version when 2 then ${value} end`
  // Each bill has two row numbers to itself, whether it needs the second or not: bill 7 has 15 and
  // 16, bill 8 has 17 and 18. The previous version is therefore always `row - 1`.
  const versions = `(select *, number * 2 + version as row from bills, (select 1 as version union all select 2)
    where kind = 'SO' and (version = 1 or is_cancelled))`
  // The lines are stored once and belong to the first version, `bill * 2 + 1`, even when the order
  // was cancelled. This has to follow the numbering of `row` above, or lines would hang on another
  // order.
  return [
    insertRows(
      'sales_orders',
      'row',
      {
        ...HEADER,
        sequence: 'version',
        event_type: "case version when 1 then 'created' else 'cancelled' end",
        is_latest: 'version = 2 or not is_cancelled',
        prev_event_id: whenCancelled(idOf('sales_orders', 'row - 1', 'event')),
        customer_id: 'partner_id',
        customer_name: 'partner_name',
        bill_date: 'at',
        status: `case version when 2 then 'cancelled' else ${STATUS} end`,
        total_amount: yuan('total'),
        total_quantity: 'quantity',
        discount_amount: yuan('discount'),
        final_amount: yuan('final'),
        paid_amount: yuan('paid'),
        payment_method: "'wechat'",
        cancelled_at: whenCancelled('at + 60000'),
        cancelled_by: whenCancelled(text(USER_ID)),
      },
      versions,
    ),
    insertRows(
      'sales_order_details',
      'line',
      {
        ...lineOf('sales_order_details'),
        ...COST,
        order_id: idOf('sales_orders', 'bill * 2 + 1'),
        quantity: 'quantity',
        unit_price: yuan('unit'),
        amount: yuan('amount'),
        final_amount: yuan('amount'),
      },
      linesOf('SO'),
    ),
  ]
}

function exchangesSql(): readonly string[] {
  // Shared by the goods that come back and those that go out. Both count their quantity as
  // positive; the table tells the direction.
  const sold = {
    ...COST,
    exchange_id: idOf('sales_exchanges', 'bill'),
    quantity: 'quantity',
    unit_price: yuan('unit'),
    amount: yuan('amount'),
  }
  // The net amount is negative when more comes back than goes out: 30000 returned against 24000
  // leaves -6000. Exchanges are paid at once, so the same -6000 is stored as paid. Positions
  // aren't numbered anew for each table, so the lines that go out begin with sequence 3.
  return [
    insertRows(
      'sales_exchanges',
      'number',
      {
        ...HEADER,
        bill_date: 'at',
        customer_id: 'partner_id',
        customer_name: 'partner_name',
        return_total_amount: yuan('returned'),
        out_total_amount: yuan('total'),
        net_amount: yuan('final'),
        discount_amount: '0',
        total_quantity: 'quantity',
        paid_amount: yuan('paid'),
        status: "'completed'",
      },
      billsOf('EX'),
    ),
    insertRows(
      'sales_exchange_return_details',
      'line',
      { ...lineOf('sales_exchange_return_details'), ...sold },
      `${linesOf('EX')} where is_returned`,
    ),
    insertRows(
      'sales_exchange_out_details',
      'line',
      { ...lineOf('sales_exchange_out_details'), ...sold },
      `${linesOf('EX')} where not is_returned`,
    ),
  ]
}

function purchasesSql(): readonly string[] {
  const supplier = {
    ...HEADER,
    supplier_id: 'partner_id',
    supplier_name: 'partner_name',
    bill_date: 'at',
    total_quantity: 'quantity',
    total_amount: yuan('total'),
  }
  // The unit price of a purchase is the cost itself, as `linesSql` values these lines. Only the
  // returns add the columns of `COST` besides.
  const bought = { quantity: 'quantity', unit_price: yuan('unit'), amount: yuan('amount') }
  // Purchases have one version each, so the bill's number is the row's number and the lines refer
  // to it directly, unlike those of sales.
  return [
    insertRows(
      'purchase_orders',
      'number',
      {
        ...supplier,
        status: STATUS,
        paid_amount: yuan('paid'),
        discount_amount: '0',
        final_amount: yuan('final'),
      },
      billsOf('PO'),
    ),
    insertRows(
      'purchase_order_details',
      'line',
      {
        ...lineOf('purchase_order_details'),
        ...bought,
        order_id: idOf('purchase_orders', 'bill'),
      },
      linesOf('PO'),
    ),
    insertRows('purchase_returns', 'number', { ...supplier, status: "'confirmed'" }, billsOf('PR')),
    insertRows(
      'purchase_return_details',
      'line',
      {
        ...lineOf('purchase_return_details'),
        ...bought,
        ...COST,
        return_id: idOf('purchase_returns', 'bill'),
      },
      linesOf('PR'),
    ),
  ]
}

function stockDocumentsSql(): readonly string[] {
  // Goods go from the bill's shop to the other one: `3 - shop` turns 1 into 2 and 2 into 1. For a
  // stock count, `quantity` is the difference from the books and not what was found. With 40 lines
  // that differ by -6 in sum, the header says 20 * 40 - 6 = 794, which is also the sum of the
  // actual quantities of its lines. A line with -4 was found at 16.
  return [
    insertRows(
      'inventory_transfers',
      'number',
      {
        ...HEADER,
        bill_date: 'at',
        source_shop_id: idOf('shops', 'shop'),
        target_shop_id: idOf('shops', '3 - shop'),
        status: "'confirmed'",
        total_quantity: 'quantity',
        total_lines: '(select count(*) from lines where bill = bills.number)',
      },
      billsOf('TRF'),
    ),
    insertRows(
      'inventory_transfer_details',
      'line',
      {
        ...lineOf('inventory_transfer_details'),
        ...COST,
        transfer_id: idOf('inventory_transfers', 'bill'),
        quantity: 'quantity',
      },
      linesOf('TRF'),
    ),
    insertRows(
      'inventory_checks',
      'number',
      {
        ...HEADER,
        check_date: 'at',
        status: "'confirmed'",
        total_quantity: `quantity + ${BOOKED} * (select count(*) from lines where bill = bills.number)`,
        diff_quantity: 'quantity',
        diff_amount: yuan('total'),
      },
      billsOf('IC'),
    ),
    insertRows(
      'inventory_check_details',
      'line',
      {
        ...lineOf('inventory_check_details'),
        check_id: idOf('inventory_checks', 'bill'),
        book_quantity: String(BOOKED),
        actual_quantity: `${BOOKED} + quantity`,
        cost_price: yuan('cost'),
      },
      linesOf('IC'),
    ),
  ]
}

/** What the books say of every SKU that is counted. */
const BOOKED = 20

/**
 * The functions above may use this although it stands below them, because they run only after the
 * module has loaded. Each line carries its cost as a copy, so the total is the cost times the
 * quantity of that line.
 */
const COST = { unit_cost_snapshot: yuan('cost'), total_cost: yuan('cost * quantity') }

/**
 * What the detail tables have in common; callers add the reference to their header and the
 * amounts. The name, colour and size are copied from `goods` into each row. The table's name goes
 * into the line's id, so each table has ids of its own.
 */
function lineOf(table: TableName) {
  return {
    ...HEADER,
    line_business_id: idOf(table, 'line', 'line'),
    sequence: 'position',
    sort_order: 'position',
    sku_business_id: 'sku_id',
    product_business_id: 'product_id',
    product_code: 'code',
    sku: 'sku',
    color_name: 'color_name',
    size_name: 'size_name',
  }
}

/**
 * The alias has to remain `bills`: the headers that count their lines refer to `bills.number` from
 * within a subquery.
 */
function billsOf(kind: string): string {
  return `(select * from bills where kind = '${kind}') as bills`
}

/** Each line with its bill and its goods. */
export function linesOf(kind: string): string {
  // SQLite keeps the order of a `cross join`: it goes through the bills, finds the lines of each
  // by the index on `bill`, and then the goods by their unique number. The whole is one bracketed
  // source, so a caller can put a `where` behind it, as the exchanges do.
  return `(select lines.number as line, lines.*, bills.at, bills.shop, bills.bill_no, bills.is_cancelled,
      goods.product_id, goods.sku_id, goods.code, goods.sku, goods.color_name, goods.size_name,
      goods.cost, goods.price
    from bills cross join lines on lines.bill = bills.number
      cross join goods on goods.number = lines.goods
    where bills.kind = '${kind}')`
}

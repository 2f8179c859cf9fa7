/** What the shop did, day after day, before it becomes rows of documents and ledgers. */

import { SHOPS, SKUS_PER_PRODUCT } from './catalogue'
import { chance, idOf, numbersTo } from './rowsSql'

interface BillKind {
  readonly kind: string
  /** For a hundred products. */
  readonly count: number
  /**
   * For each bill. With 0, as for `REC`, no position joins, and the bill has no lines.
   */
  readonly lines: number
  /**
   * Without a partner the join in `kindSql` compares with null and finds nobody, so the id and the
   * name stay null.
   */
  readonly partner: 'customers' | 'suppliers' | undefined
}

/** With one sale in 25 cancelled and two movements for each transfer, 25 movements for each product. */
const BILL_KINDS: readonly BillKind[] = [
  { kind: 'PO', count: 30, lines: 20, partner: 'suppliers' },
  { kind: 'SO', count: 375, lines: 4, partner: 'customers' },
  { kind: 'EX', count: 10, lines: 4, partner: 'customers' },
  { kind: 'PR', count: 2, lines: 10, partner: 'suppliers' },
  { kind: 'TRF', count: 5, lines: 10, partner: undefined },
  { kind: 'IC', count: 2, lines: 40, partner: undefined },
  { kind: 'REC', count: 20, lines: 0, partner: 'customers' },
]

/**
 * The temporary table `bills`, whose amounts are in cents, and its `lines`. One customer in three remains
 * unknown and pays at once; of the others some pay half, and some later.
 */
export function billsSql(products: number, openedAt: number, closedAt: number): readonly string[] {
  // The order counts: lines need the bills, the sums need the lines, and each amount builds on the
  // one before. A sale with a total of 23450 that gets a discount loses 450, so its final amount
  // is 23000. Half of an odd amount is rounded down, 5001 to 2500. The settling bills come last,
  // since they need what was paid.
  return [
    `create temp table bills (number integer primary key, kind, bill_no, at, shop, partner_id,
       partner_name, is_cancelled, quantity default 0, total default 0, returned default 0,
       discount default 0, final default 0, paid default 0)`,
    ...BILL_KINDS.map((bills) => kindSql(bills, products, openedAt, closedAt)),
    linesSql(products * SKUS_PER_PRODUCT),
    'create index temp.lines_by_bill on lines (bill)',
    `update bills set quantity = sums.quantity, total = sums.total, returned = sums.returned
     from (
       select bill, sum(quantity) as quantity, sum(amount * (not is_returned)) as total,
         sum(amount * is_returned) as returned
       from lines group by bill
     ) as sums
     where sums.bill = bills.number`,
    `update bills set total = (1 + ${chance('number', 20, 50)}) * 10000 where kind = 'REC'`,
    `update bills set discount = total % 1000 where kind = 'SO' and ${chance('number', 21, 5)} = 0`,
    'update bills set final = total - returned - discount',
    `update bills set paid = case
       when partner_id is null or kind not in ('SO', 'PO') then final
       else case ${chance('number', 22, 5)} when 0 then 0 when 1 then final / 2 else final end end`,
    settleSql(closedAt),
  ]
}

/** In the end nearly every customer pays what is left in a shop, for no sale in particular. */
function settleSql(closedAt: number): string {
  // Owed is what sales left unpaid less what `REC` bills brought in: 30000 with 10000 paid, then
  // 5000 received, leaves 15000. Accounts that owe nothing get no bill, and neither does an
  // account whose first bill number divides by 20, so some debts remain. That first number also
  // makes the bill number unique, as a bill belongs to one account only; its 14 digits are as long
  // as the day and number of other bills.
  return `insert into bills (kind, bill_no, at, shop, partner_id, partner_name, total, final, paid)
    select 'REC', printf('REC%014d', account), ${closedAt}, shop, partner_id, partner_name, owed, owed, owed
    from (select shop, partner_id, partner_name, min(number) as account,
        sum(case kind when 'SO' then final - paid else -final end) as owed
      from bills where kind in ('SO', 'REC') and partner_id is not null and not is_cancelled
      group by shop, partner_id)
    where owed > 0 and account % 20 > 0`
}

function kindSql(bills: BillKind, products: number, openedAt: number, closedAt: number): string {
  const { kind, partner } = bills
  // For 2000 products, 375 becomes 7500 sales. A multiple of 100 products keeps this and the
  // partner counts whole. The partner counts must match the rows that the catalogue inserts, or
  // bills would point at partners that don't exist.
  const count = (bills.count * products) / 100
  const partnerCount = partner === 'suppliers' ? products / 100 : products / 10
  // Only sales and exchanges may have an unknown customer. A `REC` bill pays somebody's debt, so
  // it needs one.
  const isKnown = partner === 'customers' && kind !== 'REC' ? chance('number', 10, 3) : '1'
  // Spreads the bills of a kind evenly over the time. Rounding the step down keeps the last one
  // from passing `closedAt`: 1000 ms for 30 bills gives steps of 33, and the last is at 990.
  const at = `${openedAt} + number * ${Math.floor((closedAt - openedAt) / count)}`
  // `bill.number` starts again with each kind, while `number` is left to SQLite and runs on
  // through all kinds. The bill number takes the day at eight hours ahead of UTC and then six
  // digits, so 17 ends in 000017.
  return `insert into bills (kind, bill_no, at, shop, partner_id, partner_name, is_cancelled)
    select '${kind}', '${kind}' || strftime('%Y%m%d', at / 1000, 'unixepoch', '+8 hours') ||
        printf('%06d', bill.number), at, shop, partners.id, partners.name,
        ${kind === 'SO' ? 'bill.number % 25 = 0' : '0'}
    from (select number, ${at} as at, 1 + ${chance('number', 11, SHOPS.length)} as shop,
        case when ${isKnown} > 0 then 1 + ${chance('number', 12, partnerCount)} end as partner
      from ${numbersTo(count)}) as bill
    left join ${partner ?? 'customers'} as partners
      on partners.id = ${partner ? idOf(partner, 'partner') : 'null'}`
}

/** A bill names a SKU once. Purchases and stock counts are valued at cost. */
function linesSql(skus: number): string {
  const counts = BILL_KINDS.map(({ kind, lines }) => `when '${kind}' then ${lines}`).join(' ')
  const longest = Math.max(...BILL_KINDS.map(({ lines }) => lines))
  const number = `bills.number * 100 + position.number`
  // The first SKU depends on the bill alone, and each position steps 7919 further. That is a
  // prime, so positions don't meet on one SKU unless the number of SKUs divides by it or is
  // smaller than the longest bill. Of an exchange, positions 1 and 2 come back and the others go
  // out. In a stock count, draws of 0 to 3 and 0 to 1 give -4 to -1 or 1 to 4, so a counted line
  // always differs from the books.
  return `create temp table lines as
    select *, quantity * unit as amount from (
      select ${number} as number, bills.number as bill, position.number as position,
        goods.number as goods, kind = 'EX' and position.number <= 2 as is_returned,
        case kind when 'PO' then 10 + ${chance(number, 13, 20)}
          when 'IC' then ${chance(number, 14, 4)} - 4 + 5 * (${chance(number, 15, 2)})
          else 1 + ${chance(number, 16, 3)} end as quantity,
        case when kind in ('SO', 'EX') then price else cost end as unit
      from bills
      join ${numbersTo(longest)} as position on position.number <= case kind ${counts} end
      join goods
        on goods.number = 1 + (${chance('bills.number', 17, skus)} + position.number * 7919) % ${skus}
    )`
}

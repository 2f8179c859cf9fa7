/**
 * The books that the assistant may open for somebody: the figures of the shop where they work, without the columns
 * and rows that their role hides. Queries reach nothing else.
 */

import { BUSINESS_TIME_ZONE, UNCATEGORIZED_CATEGORY_NAME } from '@corvane/shared/catalog'
import {
  buildPartnerArBalanceCentsSql,
  businessDocumentStateSql,
  EXPENSE_TYPE_LABELS,
  inPartnerTerms,
  moneyInForceSql,
  PAYMENT_METHOD_LABELS,
  type PartnerType,
  sqlLineTotalCostCents,
  sqlNetShares,
  sqlText,
} from '@corvane/shared/ledger'
import { sqlRoundHalfUpCents, sqlSumUnitsFromCents } from '@corvane/shared/money'
import {
  DEFAULT_CUSTOMER,
  DELETED_PARTNER_SUFFIX,
  matchesPermission,
  type Permission,
  SENSITIVE_INVENTORY_VIEW_PERMISSION,
} from '@corvane/shared/records'
import type { Caller } from '../accounts/caller'

export type ColumnType = 'text' | 'integer' | 'double precision'

export interface BookColumn {
  readonly name: string
  readonly type: ColumnType
  /** For the model. */
  readonly about: string
}

export interface Book {
  readonly name: string
  readonly about: string
  readonly columns: readonly BookColumn[]
  /** A SELECT that answers with these columns. */
  readonly source: string
}

/**
 * How a column is made. `sql` is written against the row names in the shelf's `from`; neither it
 * nor `needs` is handed on with the finished book.
 */
interface Column extends BookColumn {
  readonly sql: string
  /** What it takes to see it, all of them. */
  readonly needs?: readonly Permission[]
}

/**
 * A book before the role is applied. `needs` guards it as a whole, and `from` is everything behind
 * the word FROM, joins and conditions included.
 */
interface Shelf {
  readonly name: string
  readonly about: string
  readonly needs: readonly Permission[]
  readonly columns: readonly Column[]
  readonly from: string
}

/**
 * One of these is enough to have books at all, unlike `needs`, which asks for each of its
 * permissions.
 */
const REPORTS = ['reports.sales.view', 'reports.account.view', 'reports.product.view'] as const
const PROFIT = ['sensitive.price.profit'] as const
const COST = ['sensitive.price.profit', 'sensitive.price.purchase'] as const
const PURCHASE_PRICE = ['sensitive.price.purchase'] as const

/** With documents since that time. None at all for who may see no report. */
export function booksOf(caller: Caller, since: Date): readonly Book[] {
  const may = (key: Permission) => matchesPermission(caller.permissions, key)
  if (!REPORTS.some(may)) return []
  return shelvesFor(caller, since.getTime())
    .filter(({ needs }) => needs.every(may))
    .map(({ name, about, columns, from }) => {
      // A hidden column is left out of the SELECT as well as the list, so a query that names it
      // fails instead of finding empty values.
      const seen = columns.filter(({ needs = [] }) => needs.every(may))
      const selected = seen.map(({ name: column, sql }) => `${sql} as ${column}`)
      return {
        name,
        about,
        columns: seen.map(({ name: column, type, about: meaning }) => {
          return { name: column, type, about: meaning }
        }),
        source: `select ${selected.join(', ')} from ${from}`,
      }
    })
}

/**
 * Writes the SQL of all shelves for one caller; `booksOf` picks from them afterwards. The caller's
 * ids go in as quoted literals, because a book's source is a plain string with no parameters
 * beside it. `since` is in milliseconds and limits documents and money only: debts and stock are
 * sums over all movements, which a start date would falsify.
 */
function shelvesFor(
  { tenantId, shopId, userId, permissions }: Caller,
  since: number,
): readonly Shelf[] {
  // Each source has to go through this condition or one built on it, as nothing later narrows a
  // book to the shop.
  const ofShop = (row: string) =>
    `${row}.tenant_id = ${sqlText(tenantId)} and ${row}.shop_id = ${sqlText(shopId)} and not ${row}.is_deleted`
  // Expects the document under the name `h`. Where several versions of one are stored, `is_latest`
  // keeps it from counting more than once.
  const inForce = `${ofShop('h')} and h.is_latest and ${businessDocumentStateSql('h')} and h.bill_date >= ${since}`
  // The callback ties whatever column the shared condition passes in to the tenant of the row `h`.
  const moneyInForce = (table: string) =>
    moneyInForceSql(table, 'h', (column) => `${column} = h.tenant_id`)
  const seesOthers = matchesPermission(permissions, 'sensitive.order.view_others')
  // Narrows sales, exchanges and their lines to the caller's own. Purchases and money are built on
  // `inForce` or `ofShop` and stay whole.
  const seen = seesOthers ? inForce : `${inForce} and h.created_by = ${sqlText(userId)}`
  const [out, back] = ['sales_exchange_out_details', 'sales_exchange_return_details'] as const
  // Selects the lines of one kind of document for `sqlNetShares`, each with the net amount of its
  // whole document beside its own amount. `returned` marks goods taken back: 1 - 2 × 1 gives them
  // the sign -1, and 1 - 2 × 0 gives the others 1. The results meet in a `union all`, which
  // matches columns by position, so they must all keep the order of this template.
  const lines = (headers: string, table: string, netAmount: string, returned: 0 | 1 = 0) => `
    select d.tenant_id, d.bill_no, d.product_business_id, d.product_code, d.color_name, d.size_name, d.quantity,
      '${headers === 'sales_orders' ? 'sale' : 'exchange'}' as kind,
      ${sqlLineTotalCostCents('d')} as costCents, h.bill_date, ${1 - 2 * returned} as sign,
      h.id as bill, ${returned} as returned, d.sort_order as place, d.id as line,
      ${sqlRoundHalfUpCents('d.amount')} as cents, ${sqlRoundHalfUpCents(`h.${netAmount}`)} as netCents
    from ${headers} h join ${table} d on d.tenant_id = h.tenant_id and d.bill_no = h.bill_no
    where ${seen} and d.is_latest and not d.is_deleted`
  // Both halves of an exchange carry the same `bill` and net amount, so they are shared out
  // together: 200 handed out, 50 taken back and a net of -100 come to 0 and -100.
  const soldLines = [
    lines('sales_orders', 'sales_order_details', 'final_amount'),
    lines('sales_exchanges', out, 'net_amount'),
    lines('sales_exchanges', back, 'net_amount', 1),
  ]
  // For use inside a select over `h`; `figure` speaks of the line as `d`. A sum over no lines is
  // null, and null minus anything is null, so without the 0 an exchange with nothing handed out
  // would lose its pieces and cost.
  const sumOf = (figure: string, table: string) =>
    `coalesce((select sum(${figure}) from ${table} d where d.tenant_id = h.tenant_id and d.bill_no = h.bill_no
      and d.is_latest and not d.is_deleted), 0)`
  // Documents keep the name of their day: whoever was renamed since goes by the new one.
  const joinPresent = (table: Debts['partners']) => `left join ${table}
    on ${table}.id = s.partner_id and ${table}.tenant_id = ${sqlText(tenantId)} and not ${table}.is_deleted`
  // Each `from` calls its rows `s`, which the column expressions build on. In the unions the first
  // select names the columns and the others follow by position. For an exchange with 200 out, 50
  // back and a discount of 20, `performance` is 200 - 20 = 180, while `amount` takes the
  // document's net, 130. Money turns payments and expenses negative; an expense has a null
  // partner, so no name is found and its type is shown. `joinPresent` is a left join, so a
  // document whose partner was deleted keeps its row, under the name written on it.
  return [
    {
      name: 'sales',
      about: '销售单和退换货单，每张一行，作废的不在内',
      needs: ['reports.sales.view'],
      from: `(
        select h.tenant_id, h.bill_no, h.bill_date, h.customer_id as partner_id, h.customer_name, h.created_by,
          'sale' as kind, h.final_amount as net, h.final_amount as handedOut, h.total_quantity as pieces,
          ${sumOf(LINE_COST, 'sales_order_details')} as costCents
        from sales_orders h where ${seen}
        union all
        select h.tenant_id, h.bill_no, h.bill_date, h.customer_id, h.customer_name, h.created_by,
          'exchange', h.net_amount, h.out_total_amount - coalesce(h.discount_amount, 0),
          ${sumOf('d.quantity', out)} - ${sumOf('d.quantity', back)},
          ${sumOf(LINE_COST, out)} - ${sumOf(LINE_COST, back)}
        from sales_exchanges h where ${seen}
      ) s left join users u on u.id = s.created_by and u.tenant_id = s.tenant_id
        ${joinPresent('customers')}`,
      columns: [
        text('bill_no', 's.bill_no', '单号'),
        DAY,
        KIND_OF_SALE,
        text(
          'customer',
          `coalesce(customers.name, nullif(s.customer_name, ''), ${sqlText(DEFAULT_CUSTOMER.NAME)})`,
          '客户',
        ),
        text('clerk', "coalesce(u.name, '')", '开单店员'),
        number('amount', 's.net', '净销售额，元；退货为负'),
        number('performance', 's.handedOut', '店员的业绩额，元；退货不扣'),
        number('pieces', 's.pieces', '净销售件数'),
        { ...number('cost', 's.costCents / 100.0', '商品成本，元'), needs: COST },
        {
          ...number('profit', 'round((s.net - s.costCents / 100.0)::numeric, 2)', '毛利，元'),
          needs: PROFIT,
        },
      ],
    },
    {
      name: 'sold_goods',
      about: '卖出和退回的商品，每个规格一行，退回为负',
      needs: ['reports.sales.view'],
      from: `(${sqlNetShares(soldLines.join(' union all '))}) s ${PRODUCT}`,
      columns: [
        text('bill_no', 's.bill_no', '单号'),
        DAY,
        KIND_OF_SALE,
        ...GOODS,
        number('pieces', 's.sign * s.quantity', '件数'),
        number('amount', 's.share / 100.0', '扣除整单优惠后的金额，元'),
        { ...number('cost', 's.sign * s.costCents / 100.0', '成本，元'), needs: COST },
        {
          ...number('profit', '(s.share - s.sign * s.costCents) / 100.0', '毛利，元'),
          needs: PROFIT,
        },
      ],
    },
    {
      name: 'purchases',
      about: '进货单和采购退货单，每张一行，退货为负',
      needs: ['reports.product.view'],
      from: `(
        select h.bill_no, h.bill_date, h.supplier_id as partner_id, h.supplier_name, h.total_quantity as pieces,
          h.final_amount as amount, h.paid_amount as paid from purchase_orders h where ${inForce}
        union all
        select h.bill_no, h.bill_date, h.supplier_id, h.supplier_name, -h.total_quantity, -h.total_amount, 0
        from purchase_returns h where ${inForce}
      ) s ${joinPresent('suppliers')}`,
      columns: [
        text('bill_no', 's.bill_no', '单号'),
        DAY,
        text('supplier', 'coalesce(suppliers.name, s.supplier_name)', '供应商'),
        number('pieces', 's.pieces', '件数'),
        { ...number('amount', 's.amount', '金额，元'), needs: PURCHASE_PRICE },
        { ...number('paid', 's.paid', '已付，元'), needs: PURCHASE_PRICE },
      ],
    },
    {
      name: 'money',
      about: '收款、付款和费用，每笔一行，支出为负，作废的不在内',
      needs: ['reports.account.view'],
      from: `(
        select receipt_date as bill_date, 'receipt' as kind, payment_method, amount,
          customer_id as partner_id, customer_name as partner
        from receipts h where ${ofShop('h')} and receipt_date >= ${since} and ${moneyInForce('receipts')}
        union all select payment_date, 'payment', payment_method, -amount, supplier_id, supplier_name
        from payments h where ${ofShop('h')} and payment_date >= ${since} and ${moneyInForce('payments')}
        union all select expense_date, 'expense', payment_method, -amount, null, expense_type
        from expenses h where ${ofShop('h')} and expense_date >= ${since} and ${moneyInForce('expenses')}
      ) s ${joinPresent('customers')} ${joinPresent('suppliers')}`,
      columns: [
        DAY,
        text('kind', 's.kind', "'receipt' 收款，'payment' 付款，'expense' 费用"),
        text('method', 's.payment_method', listValues(PAYMENT_METHOD_LABELS)),
        number('amount', 's.amount', '金额，元'),
        text(
          'partner',
          "coalesce(customers.name, suppliers.name, s.partner, '')",
          `客户、供应商或费用类别（${listValues(EXPENSE_TYPE_LABELS)}）`,
        ),
      ],
    },
    debts('customer_debts', '客户欠店里的钱', ['customer.view'], {
      partners: 'customers',
      type: 'customer',
      flows: ofShop('f'),
    }),
    debts(
      'supplier_debts',
      '店里欠供应商的钱',
      ['reports.account.view', 'goods.purchase.view_supplier'],
      { partners: 'suppliers', type: 'supplier', flows: ofShop('f') },
    ),
    {
      name: 'stock',
      about: '现有库存，每个规格一行',
      needs: [SENSITIVE_INVENTORY_VIEW_PERMISSION],
      from: `(
        select k.tenant_id, k.product_business_id, '' as product_code, k.sku, coalesce(c.name, '') as color_name,
          coalesce(z.name, '') as size_name, m.quantity
        from (select m.sku_business_id, sum(m.quantity) as quantity from stock_movements m
          where ${ofShop('m')} group by m.sku_business_id) m
        join product_skus k on k.tenant_id = ${sqlText(tenantId)} and k.business_id = m.sku_business_id
          and k.is_latest and not k.is_deleted
        left join colors c on c.id = k.color_id left join sizes z on z.id = k.size_id
        where m.quantity <> 0
      ) s ${PRODUCT}`,
      columns: [
        ...GOODS,
        text('added', dayOf('p.created_at'), '商品建档的日子，如 2026-12-23'),
        number('pieces', 's.quantity', '件数'),
      ],
    },
  ]
}

/**
 * What differs between the two kinds of debt. `flows` is a condition on the flow table under the
 * name `f`.
 */
interface Debts {
  readonly partners: 'customers' | 'suppliers'
  readonly type: PartnerType
  readonly flows: string
}

/**
 * Adds up the flows of each partner and joins the partner's row without asking whether it is
 * deleted, since the debt outlives the removal. Whoever comes to 0 is left out.
 */
function debts(
  name: string,
  about: string,
  needs: readonly Permission[],
  { partners, type, flows }: Debts,
): Shelf {
  // Applied to 1, this gives the factor that makes a debt positive in the books: a supplier's flow
  // of -7 times -1 shows as 7 owed.
  const sign = inPartnerTerms(type, 1)
  // The sum is taken in cents and turned into units once at the end, so fractions can't pile up
  // over many flows.
  const owed = sqlSumUnitsFromCents(`${sign} * ${buildPartnerArBalanceCentsSql('f.amount')}`)
  return {
    name,
    about: `${about}，每人一行；负数表示多付`,
    needs,
    from: `(
      select f.tenant_id, f.partner_id, ${owed} as owed from partner_ar_flows f
      where ${flows} and f.partner_type = '${type}' group by f.tenant_id, f.partner_id
    ) s join ${partners} p on p.id = s.partner_id and p.tenant_id = s.tenant_id where s.owed <> 0`,
    columns: [text('partner', PARTNER_NAME, '姓名'), number('owed', 's.owed', '欠款，元')],
  }
}

/** "'wechat' 微信" */
function listValues(labels: Readonly<Record<string, string>>): string {
  return Object.entries(labels)
    .map(([value, label]) => `'${value}' ${label}`)
    .join('，')
}

/**
 * The brackets matter: `::` binds tighter than `*`, `-` or `||`, so without them only the last
 * operand would be cast.
 */
function text(name: string, sql: string, about: string): Column {
  return { name, type: 'text', sql: `(${sql})::text`, about }
}

/**
 * Postgres rounds to a number of places only in numeric, so the profit of a sale passes through
 * that type and this cast brings it to the declared one.
 */
function number(name: string, sql: string, about: string): Column {
  return { name, type: 'double precision', sql: `(${sql})::double precision`, about }
}

/**
 * `time` is in milliseconds; dividing by 1000.0 rather than 1000 keeps 1500 at 1.5 seconds. The
 * day is that of the business time zone, whatever the database session uses, and as year-month-day
 * text it sorts by date.
 */
function dayOf(time: string): string {
  return `to_char(to_timestamp(${time} / 1000.0) at time zone '${BUSINESS_TIME_ZONE}', 'YYYY-MM-DD')`
}

/**
 * In cents, and bound to the name `d` that `sumOf` gives to the lines.
 */
const LINE_COST = sqlLineTotalCostCents('d')

/** A removed supplier has given up the name, and the log entry of the removal keeps it. */
const FORMER_SUPPLIER_NAME = `(select substring(l.changes from '"name":"([^"]+)') from operation_logs l
  where l.tenant_id = p.tenant_id and l.resource_id = p.id and l.action = 'delete_supplier'
  order by l.operated_at desc limit 1)`

/** The lists of the devices leave out who was deleted. Their debts are still there. */
const PARTNER_NAME = `case when p.is_deleted
  then coalesce(${FORMER_SUPPLIER_NAME}, p.name) || ${sqlText(DELETED_PARTNER_SUFFIX)} else p.name end`

/**
 * Needs `bill_date` in the source, which is why money passes its receipt, payment and expense
 * dates under that name.
 */
const DAY = text('day', dayOf('s.bill_date'), '营业日，如 2026-12-23；月份取 left(day, 7)')
const KIND_OF_SALE = text('kind', 's.kind', "'sale' 销售，'exchange' 退换货")

/** A product has one code and category for all its lines: those of today. One that is gone keeps the code it had. */
const PRODUCT = `left join products p on p.tenant_id = s.tenant_id and p.business_id = s.product_business_id
  and p.is_latest left join product_categories g on g.id = p.category_id`

/**
 * For sources joined with `PRODUCT`, which brings `p` and `g`. The present code wins over the one
 * on the line, so a line whose product is gone still shows its own, such as A100, and falls under
 * the category for goods without one. A code stored as `A__1` reads `A/1`.
 */
const GOODS: readonly Column[] = [
  text('product', "replace(coalesce(p.code, s.product_code, ''), '__', '/')", '款号'),
  text('category', `coalesce(g.name, ${sqlText(UNCATEGORIZED_CATEGORY_NAME)})`, '分类'),
  text('color', 's.color_name', '颜色'),
  text('size', 's.size_name', '尺码'),
]

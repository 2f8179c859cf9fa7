/** What can be asked without a language model. The first topic whose words are in the question answers it. */

import { formatPaymentMethodLabel } from '@corvane/shared/ledger'
import type { Permission } from '@corvane/shared/records'
import type { AnswerTools } from '../model'
import type { QueryRow } from '../queryBooks'
import { pieces, showComparison, showMetrics, showTable, yuan } from './answers'
import type { Period } from './periods'

export interface Asked {
  readonly question: string
  readonly period: Period
  readonly tools: Pick<AnswerTools, 'show' | 'say'>
  /** `days` stands in the statement for the condition that a row is of the period. */
  rows<Row extends QueryRow>(
    statement: (days: string) => string,
    period?: Period,
  ): Promise<readonly Row[]>
}

export interface Topic {
  readonly name: string
  readonly words: RegExp
  /** "book.column" */
  readonly needs: readonly string[]
  /** What the user lacks when a column is missing. */
  readonly permission: Permission
  /** Of a question that names no time. */
  readonly usualDays: number
  answer(asked: Asked): Promise<void>
}

const PRODUCT_CODE = /(?<![\d.])[a-z]*\d{3,}[\w-]*(?!\d*[年月日天])/i

export const TOPICS: readonly Topic[] = [
  {
    name: '商品成本',
    words: /成本|进价/,
    needs: ['sold_goods.cost'],
    permission: 'sensitive.price.purchase',
    usualDays: 30,
    async answer({ question, period, tools, rows }) {
      const goods = await rows<Goods & { readonly cost: number }>(
        (days) => `select product, sum(pieces) as pieces, sum(cost) as cost from sold_goods
          where ${days} and ${ofProduct(question)} group by product having sum(pieces) > 0
          order by sum(cost) desc limit 10`,
      )
      showTable(
        tools,
        `${period.name}售出商品的成本`,
        goods.map((row) => ({ 款号: row.product, 销量: pieces(row.pieces), 成本: yuan(row.cost) })),
      )
    },
  },
  {
    name: '毛利',
    words: /毛利|利润|赚/,
    needs: ['sales.profit'],
    permission: 'sensitive.price.profit',
    usualDays: 1,
    async answer({ period, tools, rows }) {
      const [row] = await rows<{ readonly amount: number; readonly profit: number }>(
        (days) => `select coalesce(sum(amount), 0) as amount, coalesce(sum(profit), 0) as profit
          from sales where ${days}`,
      )
      const { amount = 0, profit = 0 } = row ?? {}
      const rate = amount > 0 ? `${((profit / amount) * 100).toFixed(2)}%` : '—'
      showMetrics(tools, `${period.name}毛利`, {
        净销售额: yuan(amount),
        毛利: yuan(profit),
        毛利率: rate,
      })
    },
  },
  {
    name: '供应商欠款',
    words: /(?:欠|应付|结清).*供应商|供应商.*(?:欠|结清)|应付|我们?还?欠/,
    needs: ['supplier_debts.owed'],
    permission: 'goods.purchase.view_supplier',
    usualDays: 1,
    answer: (asked) => showDebts(asked, 'supplier_debts', '欠供应商的钱', '目前没有欠供应商的钱。'),
  },
  {
    name: '客户欠款',
    words: /欠|赊|应收|结清/,
    needs: ['customer_debts.owed'],
    permission: 'customer.view',
    usualDays: 1,
    answer: (asked) => showDebts(asked, 'customer_debts', '还没结清的客户', '目前没有客户欠款。'),
  },
  {
    name: '补货',
    words: /没货|断货|缺货|补货|补什么|[快要]卖完/,
    needs: ['stock.pieces', 'sold_goods.pieces'],
    permission: 'sensitive.inventory.view',
    usualDays: 30,
    async answer({ period, tools, rows }) {
      const goods = await rows<SoldAndLeft>(
        (days) => `select g.product, g.pieces, coalesce(s.pieces, 0) as left
          from (select product, sum(pieces) as pieces from sold_goods where ${days} and product <> '库存'
            group by product having sum(pieces) > 0) g
          left join (select product, sum(pieces) as pieces from stock group by product) s
            on s.product = g.product
          where coalesce(s.pieces, 0) * 2 < g.pieces
          order by coalesce(s.pieces, 0) / g.pieces, g.pieces desc limit 10`,
      )
      showSoldAndLeft(tools, `${period.name}好卖、库存不到销量一半的商品`, goods)
    },
  },
  {
    name: '退货',
    words: /^(?!.*(?:采购|供应商|进货)).*(?:退货|退回|退了|退换)/,
    needs: ['sold_goods.amount'],
    permission: 'reports.sales.view',
    usualDays: 30,
    async answer({ period, tools, rows }) {
      const goods = await rows<Goods & { readonly amount: number }>(
        (days) => `select product, -sum(pieces) as pieces, -sum(amount) as amount from sold_goods
          where ${days} and pieces < 0 group by product order by sum(pieces), product limit 10`,
      )
      showTable(
        tools,
        `${period.name}退回的商品`,
        goods.map((row) => ({
          款号: row.product,
          退回: pieces(row.pieces),
          退款: yuan(row.amount),
        })),
      )
    },
  },
  {
    name: '滞销商品',
    words: /滞销|卖不动|压货|积压/,
    needs: ['stock.pieces', 'sold_goods.pieces'],
    permission: 'sensitive.inventory.view',
    usualDays: 30,
    async answer({ period, tools, rows }) {
      const goods = await rows<SoldAndLeft>(
        (days) => `select s.product, s.pieces as left, coalesce(g.pieces, 0) as pieces
          from (select product, sum(pieces) as pieces from stock group by product having sum(pieces) > 0) s
          left join (select product, sum(pieces) as pieces from sold_goods where ${days} group by product) g
            on g.product = s.product
          order by coalesce(g.pieces, 0), s.pieces desc limit 10`,
      )
      showSoldAndLeft(tools, `${period.name}卖得最少的库存`, goods)
    },
  },
  {
    name: '店员业绩',
    words: /店员|员工|业绩|谁卖/,
    needs: ['sales.clerk'],
    permission: 'reports.sales.view',
    usualDays: 30,
    async answer({ period, tools, rows }) {
      const staff = await rows<{ clerk: string; orders: number; amount: number }>(
        (
          days,
        ) => `select coalesce(nullif(clerk, ''), '未知店员') as clerk, count(*) as orders, sum(amount) as amount
          from sales where ${days} group by 1 order by 3 desc limit 20`,
      )
      showTable(
        tools,
        `${period.name}各店员净销售额`,
        staff.map((row) => ({
          店员: row.clerk,
          单数: pieces(row.orders),
          净销售额: yuan(row.amount),
        })),
      )
    },
  },
  {
    name: '客户排行',
    words: /客户|会员|顾客/,
    needs: ['sales.customer'],
    permission: 'reports.sales.view',
    usualDays: 30,
    async answer({ period, tools, rows }) {
      const customers = await rows<{ customer: string; orders: number; amount: number }>(
        (days) => `select customer, count(*) as orders, sum(amount) as amount from sales
          where ${days} and customer <> '散户' group by customer order by 3 desc limit 10`,
      )
      showTable(
        tools,
        `${period.name}买得最多的客户`,
        customers.map((row) => ({
          客户: row.customer,
          单数: pieces(row.orders),
          净销售额: yuan(row.amount),
        })),
      )
    },
  },
  {
    name: '畅销商品',
    words: /畅销|热销|好卖|卖得.*[好多]|爆款|排行/,
    needs: ['sold_goods.amount'],
    permission: 'reports.sales.view',
    usualDays: 30,
    async answer({ period, tools, rows }) {
      const goods = await rows<Goods & { readonly amount: number; readonly place: number }>(
        (days) => `select row_number() over (order by sum(pieces) desc, product) as place, product,
            sum(pieces) as pieces, sum(amount) as amount
          from sold_goods where ${days} and product <> '库存' group by product
          order by sum(pieces) desc, product limit 10`,
      )
      showTable(
        tools,
        `${period.name}畅销款`,
        goods.map((row) => ({
          排名: String(row.place),
          款号: row.product,
          净销量: pieces(row.pieces),
          净销售额: yuan(row.amount),
        })),
      )
    },
  },
  {
    name: '销售趋势',
    words: /趋势|走势|每[天日月]|曲线/,
    needs: ['sales.amount'],
    permission: 'reports.sales.view',
    usualDays: 30,
    async answer({ question, period, tools, rows }) {
      // Months stay without a day, or the days between them would count as days without sales.
      const byMonth = /每月|今年|一年|全年/.test(question)
      const label = byMonth ? 'left(day, 7)' : 'day'
      const series = await rows<{ readonly label: string; readonly value: number }>(
        (
          days,
        ) => `select ${label} as label, round(sum(amount)::numeric, 2)::double precision as value
          from sales where ${days} group by 1 order by 1`,
      )
      const total = series.reduce((sum, { value }) => sum + value, 0)
      tools.show({
        cardType: 'chart',
        title: `${period.name}销售趋势`,
        payload: { kind: 'line', summary: `净销售额合计 ${yuan(total)}`, series },
      })
      const best = series.reduce<(typeof series)[number] | undefined>(
        (top, point) => (top && top.value >= point.value ? top : point),
        undefined,
      )
      if (best) tools.say(`最高的是 ${best.label}，净销售额 ${yuan(best.value)}。`)
    },
  },
  {
    name: '库存',
    words: /库存|还剩|还有多少|存货/,
    needs: ['stock.pieces'],
    permission: 'sensitive.inventory.view',
    usualDays: 1,
    async answer({ question, tools, rows }) {
      const isOfProduct = PRODUCT_CODE.test(question)
      const name = isOfProduct ? `concat_ws(' ', product, color, size)` : 'category'
      const series = await rows<{ readonly label: string; readonly value: number }>(
        () => `select ${name} as label, sum(pieces) as value from stock where ${ofProduct(question)}
          group by 1 order by 2 desc limit 30`,
      )
      const total = series.reduce((sum, { value }) => sum + value, 0)
      tools.show({
        cardType: 'chart',
        title: isOfProduct ? '商品库存' : '各分类库存',
        payload: { kind: 'pie', summary: `共 ${pieces(total)} 件`, series },
      })
    },
  },
  {
    name: '进货',
    words: /进货|采购|进了/,
    needs: ['purchases.amount'],
    permission: 'sensitive.price.purchase',
    usualDays: 30,
    async answer({ period, tools, rows }) {
      const suppliers = await rows<{ supplier: string; pieces: number; amount: number }>(
        (days) => `select supplier, sum(pieces) as pieces, sum(amount) as amount from purchases
          where ${days} group by supplier order by 3 desc limit 20`,
      )
      showTable(
        tools,
        `${period.name}进货`,
        suppliers.map((row) => ({
          供应商: row.supplier,
          净进货量: pieces(row.pieces),
          净进货额: yuan(row.amount),
        })),
      )
    },
  },
  {
    name: '收支',
    words: /收款|付款|收入|支出|费用|微信|支付宝|现金|[收付花]了/,
    needs: ['money.amount'],
    permission: 'reports.account.view',
    usualDays: 1,
    async answer({ period, tools, rows }) {
      const money = await rows<{ method: string; received: number; spent: number }>(
        (
          days,
        ) => `select method, sum(greatest(amount, 0)) as received, -sum(least(amount, 0)) as spent
          from money where ${days} group by method order by 2 desc`,
      )
      showTable(
        tools,
        `${period.name}收支`,
        money.map((row) => ({
          付款方式: formatPaymentMethodLabel(row.method),
          收入: yuan(row.received),
          支出: yuan(row.spent),
        })),
      )
    },
  },
  {
    name: '销售额',
    words: /卖|销|营业|生意|成交|单数|多少钱|怎么?样|环比/,
    needs: ['sales.amount'],
    permission: 'reports.sales.view',
    usualDays: 1,
    async answer({ question, period, tools, rows }) {
      const read = async (asked: Period) => {
        const [row] = await rows<Sold>(
          (days) =>
            PRODUCT_CODE.test(question)
              ? `select ${SOLD}, count(distinct bill_no) as orders from sold_goods
                  where ${days} and ${ofProduct(question)}`
              : `select ${SOLD}, ${ORDERS} from sales where ${days}`,
          asked,
        )
        return row ?? { amount: 0, pieces: 0, orders: 0 }
      }
      const current = await read(period)
      if (!period.before) {
        return showMetrics(tools, `${period.name}销售`, {
          净销售额: yuan(current.amount),
          净销量: `${pieces(current.pieces)}件`,
          单数: String(current.orders),
        })
      }
      const baseline = await read(period.before)
      showComparison(tools, {
        title: `${period.name}销售`,
        baselineLabel: period.before.name,
        currentLabel: period.name,
        figures: [
          ['净销售额', baseline.amount, current.amount, yuan],
          ['净销量', baseline.pieces, current.pieces, pieces],
          ['单数', baseline.orders, current.orders, pieces],
        ],
      })
    },
  },
]

interface Goods extends QueryRow {
  readonly product: string
  readonly pieces: number
}

interface SoldAndLeft extends Goods {
  readonly left: number
}

interface Sold extends QueryRow {
  readonly amount: number
  readonly pieces: number
  readonly orders: number
}

const SOLD = 'coalesce(sum(amount), 0) as amount, coalesce(sum(pieces), 0) as pieces'
/** Without exchanges, as the reports count them. */
const ORDERS = "count(*) filter (where kind = 'sale') as orders"

function showSoldAndLeft(tools: Asked['tools'], title: string, goods: readonly SoldAndLeft[]) {
  const rows = goods.map(({ product, pieces: sold, left }) => {
    return { 款号: product, 销量: pieces(sold), 库存: pieces(left) }
  })
  showTable(tools, title, rows)
}

async function showDebts(
  { tools, rows }: Asked,
  book: 'customer_debts' | 'supplier_debts',
  title: string,
  none: string,
): Promise<void> {
  const debts = await rows<{ readonly partner: string; readonly owed: number }>(
    () => `select partner, owed from ${book} where owed > 0 order by owed desc`,
  )
  if (debts.length === 0) return tools.say(none)
  const total = debts.reduce((sum, { owed }) => sum + owed, 0)
  tools.show({
    cardType: 'list',
    title,
    payload: {
      variant: 'ranked',
      summary: `${debts.length} 位，共 ${yuan(total)}`,
      items: debts.slice(0, MOST_DEBTORS).map(({ partner, owed }, place) => {
        return { id: String(place), title: partner, metric: yuan(owed) }
      }),
      ...(debts.length > MOST_DEBTORS && { footnote: `只列欠得最多的 ${MOST_DEBTORS} 位` }),
    },
  })
}

const MOST_DEBTORS = 20

/** All goods for a question that names none. A code is letters and digits, so it can't end the text. */
function ofProduct(question: string): string {
  const [code] = PRODUCT_CODE.exec(question) ?? []
  return code ? `product ilike '${code}%'` : 'true'
}

import { sqlText } from '@corvane/shared/ledger'
import { DEFAULT_CUSTOMER } from '@corvane/shared/records'
import type { QueryRow } from '../../queryBooks'
import type { Period } from '../../reading/questions/days'
import { pieces, showComparison, showMetrics, showTable, yuan } from '../answers'
import { OF_GOODS, OF_SALES } from './goods'
import type { Asked, Topic } from './topic'

interface Sold extends QueryRow {
  readonly amount: number
  readonly pieces: number
  readonly orders: number
}

const SOLD = 'coalesce(sum(amount), 0) as amount, coalesce(sum(pieces), 0) as pieces'
/** Without exchanges, as the reports count them. */
const ORDERS = "count(distinct bill_no) filter (where kind = 'sale') as orders"

const SALES = {
  filters: OF_SALES,
  needs: ['sales.amount'],
  permission: 'reports.sales.view',
} as const

export const sales: Topic = {
  ...SALES,
  name: '销售额',
  notions: ['sold'],
  also: ['compared'],
  usualDays: 1,
  answer: showSales,
}

/** "比上个月怎么样" */
export const comparison: Topic = {
  ...sales,
  notions: ['compared'],
  also: [],
}

async function showSales({ about, filters, period, tools, rows }: Asked): Promise<void> {
  const book = filters.some(({ by }) => OF_GOODS.includes(by)) ? 'sold_goods' : 'sales'
  const read = async (asked: Period) => {
    const [row] = await rows<Sold>(
      book,
      (where) => `select ${SOLD}, ${ORDERS} from ${book} where ${where}`,
      asked,
    )
    return row ?? { amount: 0, pieces: 0, orders: 0 }
  }
  const current = await read(period)
  const title = `${about}${period.name}销售`
  if (!period.before) {
    return showMetrics(tools, title, {
      净销售额: yuan(current.amount),
      净销量: `${pieces(current.pieces)}件`,
      单数: String(current.orders),
    })
  }
  const baseline = await read(period.before)
  showComparison(tools, {
    title,
    baselineLabel: period.before.name,
    currentLabel: period.name,
    figures: [
      ['净销售额', baseline.amount, current.amount, yuan],
      ['净销量', baseline.pieces, current.pieces, pieces],
      ['单数', baseline.orders, current.orders, pieces],
    ],
  })
}

export const salesTrend: Topic = {
  ...SALES,
  name: '销售趋势',
  notions: ['trend'],
  also: ['sold'],
  usualDays: 30,
  answer: (asked) => showTrend(asked, 'day'),
}

/** Months stay without a day, or the days between them would count as days without sales. */
export const monthlyTrend: Topic = {
  ...SALES,
  name: '每月销售',
  notions: ['monthly'],
  also: ['sold', 'trend'],
  usualDays: 365,
  answer: (asked) => showTrend(asked, 'left(day, 7)'),
}

async function showTrend(
  { about, filters, period, tools, rows }: Asked,
  label: string,
): Promise<void> {
  const book = filters.some(({ by }) => OF_GOODS.includes(by)) ? 'sold_goods' : 'sales'
  const series = await rows<{ readonly label: string; readonly value: number }>(
    book,
    (where) => `select ${label} as label, round(sum(amount)::numeric, 2)::double precision as value
      from ${book} where ${where} group by 1 order by 1`,
  )
  const total = series.reduce((sum, { value }) => sum + value, 0)
  tools.show({
    cardType: 'chart',
    title: `${about}${period.name}销售趋势`,
    payload: { kind: 'line', summary: `净销售额合计 ${yuan(total)}`, series },
  })
  const best = series.reduce<(typeof series)[number] | undefined>(
    (top, point) => (top && top.value >= point.value ? top : point),
    undefined,
  )
  if (best) tools.say(`最高的是 ${best.label}，净销售额 ${yuan(best.value)}。`)
}

/** As the reports have it: goods that come back don't count against staff. */
export const staff: Topic = {
  ...SALES,
  name: '店员业绩',
  notions: ['clerks', 'sold'],
  also: ['best'],
  filters: [],
  needs: ['sales.clerk'],
  usualDays: 30,
  async answer({ about, period, tools, rows }) {
    const staff = await rows<{ clerk: string; orders: number; amount: number }>(
      'sales',
      (where) => `select coalesce(nullif(clerk, ''), '未知店员') as clerk, count(*) as orders,
          sum(performance) as amount
        from sales where ${where} group by 1 order by 3 desc limit 20`,
    )
    showTable(
      tools,
      `${about}${period.name}各店员业绩额`,
      staff.map((row) => ({
        店员: row.clerk,
        单数: pieces(row.orders),
        业绩额: yuan(row.amount),
      })),
    )
  },
}

export const customers: Topic = {
  ...SALES,
  name: '客户排行',
  notions: ['customers', 'sold'],
  also: ['best'],
  filters: ['clerk'],
  needs: ['sales.customer'],
  usualDays: 30,
  async answer({ about, period, tools, rows }) {
    const customers = await rows<{ customer: string; orders: number; amount: number }>(
      'sales',
      (where) => `select customer, ${ORDERS}, sum(amount) as amount from sales
        where ${where} and customer <> ${sqlText(DEFAULT_CUSTOMER.NAME)} group by customer order by 3 desc limit 10`,
    )
    showTable(
      tools,
      `${about}${period.name}买得最多的客户`,
      customers.map((row) => ({
        客户: row.customer,
        单数: pieces(row.orders),
        净销售额: yuan(row.amount),
      })),
    )
  },
}

/** "客户排行" */
export const bestCustomers: Topic = { ...customers, notions: ['customers', 'best'], also: [] }

/** "谁卖得最好" */
export const bestStaff: Topic = { ...staff, notions: ['clerks', 'best'], also: [] }

import type { QueryRow } from '../../queryBooks'
import { pieces, showComparison, showMetrics, showTable, yuan } from '../answers'
import type { Period } from '../periods'
import { ofProduct, PRODUCT_CODE } from './namedProduct'
import type { Topic } from './topic'

interface Sold extends QueryRow {
  readonly amount: number
  readonly pieces: number
  readonly orders: number
}

const SOLD = 'coalesce(sum(amount), 0) as amount, coalesce(sum(pieces), 0) as pieces'
/** Without exchanges, as the reports count them. */
const ORDERS = "count(*) filter (where kind = 'sale') as orders"

export const sales: Topic = {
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
}

export const salesTrend: Topic = {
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
      (days) => `select ${label} as label, round(sum(amount)::numeric, 2)::double precision as value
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
}

export const staff: Topic = {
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
}

export const customers: Topic = {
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
}

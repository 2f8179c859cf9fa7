import { INVENTORY_SALE_PRODUCT_CODE } from '@corvane/shared/catalog'
import { sqlText } from '@corvane/shared/ledger'
import { safeDivide } from '@corvane/shared/money'
import type { QueryRow } from '../../queryBooks'
import { lastDays } from '../../reading/questions/days'
import type { FilterKind } from '../../reading/questions/questionWords'
import { pieces, showTable, yuan } from '../answers'
import type { Asked, Topic } from './topic'

export const OF_GOODS: readonly FilterKind[] = ['product', 'category', 'color', 'size']
export const OF_SALES: readonly FilterKind[] = [...OF_GOODS, 'customer', 'clerk']

/** Without the stock that was sold naming no style. */
const OF_STYLES = `product <> ${sqlText(INVENTORY_SALE_PRODUCT_CODE)}`

interface Goods extends QueryRow {
  readonly product: string
  readonly pieces: number
}

interface SoldAndLeft extends Goods {
  readonly left: number
}

export const productCosts: Topic = {
  name: '商品成本',
  notions: ['cost'],
  also: ['sold'],
  filters: OF_SALES,
  needs: ['sold_goods.cost'],
  permission: 'sensitive.price.purchase',
  usualDays: 30,
  async answer({ about, period, tools, rows }) {
    const goods = await rows<Goods & { readonly cost: number }>(
      'sold_goods',
      (where) => `select product, sum(pieces) as pieces, sum(cost) as cost from sold_goods
        where ${where} group by product having sum(pieces) > 0 order by sum(cost) desc limit 10`,
    )
    showTable(
      tools,
      `${about}${period.name}售出商品的成本`,
      goods.map((row) => ({
        款号: row.product,
        销量: pieces(row.pieces),
        每件成本: yuan(safeDivide(row.cost, row.pieces)),
        成本: yuan(row.cost),
      })),
    )
  },
}

export const restocking: Topic = {
  name: '补货',
  notions: ['missing'],
  also: ['stock'],
  filters: ['category'],
  needs: ['stock.pieces', 'sold_goods.pieces'],
  permission: 'sensitive.inventory.view',
  usualDays: 30,
  async answer({ about, period, tools, rows }) {
    const goods = await rows<SoldAndLeft>(
      'sold_goods',
      (where) => `select g.product, g.pieces, coalesce(s.pieces, 0) as left
        from (select product, sum(pieces) as pieces from sold_goods where ${where} and ${OF_STYLES}
          group by product having sum(pieces) > 0) g
        left join (select product, sum(pieces) as pieces from stock group by product) s
          on s.product = g.product
        where coalesce(s.pieces, 0) * 2 < g.pieces
        order by coalesce(s.pieces, 0) / g.pieces, g.pieces desc limit 10`,
    )
    showSoldAndLeft(tools, `${about}${period.name}好卖、库存不到销量一半的商品`, goods)
  },
}

export const returnedGoods: Topic = {
  name: '退货',
  notions: ['returned'],
  also: ['best'],
  filters: OF_SALES,
  needs: ['sold_goods.amount'],
  permission: 'reports.sales.view',
  usualDays: 30,
  async answer({ about, period, tools, rows }) {
    const goods = await rows<Goods & { readonly amount: number; readonly total: number }>(
      'sold_goods',
      (where) => `select product, -sum(pieces) as pieces, -sum(amount) as amount,
          -sum(sum(pieces)) over () as total
        from sold_goods where ${where} and pieces < 0
        group by product order by sum(pieces), product limit 10`,
    )
    const [first] = goods
    showTable(
      tools,
      `${about}${period.name}退回的商品`,
      goods.map((row) => ({
        款号: row.product,
        退回: pieces(row.pieces),
        退款: yuan(row.amount),
      })),
    )
    if (first) tools.say(`共 ${pieces(first.total)} 件。`)
  },
}

/** As in the reports, new goods are none: they had no time to sell. */
export const slowSellers: Topic = {
  name: '滞销商品',
  notions: ['worst'],
  also: ['sold', 'stock'],
  filters: ['category'],
  needs: ['stock.pieces', 'sold_goods.pieces'],
  permission: 'sensitive.inventory.view',
  usualDays: 30,
  async answer({ about, period, tools, rows, meant }) {
    const { from: monthBefore } = lastDays(period.to, 30)
    const goods = await rows<SoldAndLeft>(
      'sold_goods',
      (where) => `select s.product, s.pieces as left, coalesce(g.pieces, 0) as pieces
        from (select product, sum(pieces) as pieces from stock
          where ${meant('stock')} and added < '${monthBefore}'
          group by product having sum(pieces) > 0) s
        left join (select product, sum(pieces) as pieces from sold_goods where ${where} group by product) g
          on g.product = s.product
        order by coalesce(g.pieces, 0), s.pieces desc limit 10`,
    )
    showSoldAndLeft(tools, `${about}${period.name}卖得最少的库存`, goods)
  },
}

export const bestSellers: Topic = {
  name: '畅销商品',
  notions: ['best'],
  also: ['sold'],
  filters: OF_SALES,
  needs: ['sold_goods.amount'],
  permission: 'reports.sales.view',
  usualDays: 30,
  answer: (asked) => showSold(asked, '畅销款'),
}

/** "赵丽买过什么" */
export const soldGoods: Topic = {
  ...bestSellers,
  name: '卖出的商品',
  notions: ['goods'],
  answer: (asked) => showSold(asked, '卖出的商品'),
}

async function showSold({ about, period, tools, rows }: Asked, name: string): Promise<void> {
  const goods = await rows<Goods & { readonly amount: number; readonly place: number }>(
    'sold_goods',
    (where) => `select row_number() over (order by sum(pieces) desc, product) as place, product,
          sum(pieces) as pieces, sum(amount) as amount
        from sold_goods where ${where} and ${OF_STYLES} group by product
        order by sum(pieces) desc, product limit 10`,
  )
  showTable(
    tools,
    `${about}${period.name}${name}`,
    goods.map((row) => ({
      排名: String(row.place),
      款号: row.product,
      净销量: pieces(row.pieces),
      净销售额: yuan(row.amount),
    })),
  )
}

/** As many slices as can be told apart. */
const MOST_SLICES = 30

export const stock: Topic = {
  name: '库存',
  notions: ['stock'],
  also: ['categories'],
  filters: OF_GOODS,
  needs: ['stock.pieces'],
  permission: 'sensitive.inventory.view',
  usualDays: undefined,
  async answer({ about, filters, tools, rows }) {
    const isOfProduct = filters.some(({ by }) => by === 'product')
    const name = isOfProduct ? `concat_ws(' ', product, color, size)` : 'category'
    const series = await rows<{ readonly label: string; readonly value: number }>(
      'stock',
      (where) => `select ${name} as label, sum(pieces) as value from stock where ${where}
        group by 1 order by 2 desc`,
    )
    if (series.length === 0) return tools.say(`${about}没有库存。`)
    const total = series.reduce((sum, { value }) => sum + value, 0)
    const unshown = series.length - MOST_SLICES
    const rest = unshown > 0 ? `，只画最多的 ${MOST_SLICES} 种` : ''
    tools.show({
      cardType: 'chart',
      title: isOfProduct ? `${about}库存` : `${about}各分类库存`,
      payload: {
        kind: 'pie',
        summary: `共 ${pieces(total)} 件${rest}`,
        series: series.slice(0, MOST_SLICES),
      },
    })
  },
}

function showSoldAndLeft(tools: Asked['tools'], title: string, goods: readonly SoldAndLeft[]) {
  const rows = goods.map(({ product, pieces: sold, left }) => {
    return { 款号: product, 销量: pieces(sold), 库存: pieces(left) }
  })
  showTable(tools, title, rows)
}

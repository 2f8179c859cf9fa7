import type { QueryRow } from '../../queryBooks'
import { pieces, showTable, yuan } from '../answers'
import { ofProduct, PRODUCT_CODE } from './namedProduct'
import type { Asked, Topic } from './topic'

interface Goods extends QueryRow {
  readonly product: string
  readonly pieces: number
}

interface SoldAndLeft extends Goods {
  readonly left: number
}

export const productCosts: Topic = {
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
}

export const restocking: Topic = {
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
}

export const returnedGoods: Topic = {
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
}

export const slowSellers: Topic = {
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
}

export const bestSellers: Topic = {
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
}

export const stock: Topic = {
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
}

function showSoldAndLeft(tools: Asked['tools'], title: string, goods: readonly SoldAndLeft[]) {
  const rows = goods.map(({ product, pieces: sold, left }) => {
    return { 款号: product, 销量: pieces(sold), 库存: pieces(left) }
  })
  showTable(tools, title, rows)
}

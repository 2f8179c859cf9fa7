import { formatPaymentMethodLabel } from '@corvane/shared/ledger'
import { pieces, showMetrics, showTable, yuan } from '../answers'
import type { Asked, Topic } from './topic'

const MOST_DEBTORS = 20

export const grossProfit: Topic = {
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
}

export const supplierDebts: Topic = {
  name: '供应商欠款',
  words: /(?:欠|应付|结清).*供应商|供应商.*(?:欠|结清)|应付|我们?还?欠/,
  needs: ['supplier_debts.owed'],
  permission: 'goods.purchase.view_supplier',
  usualDays: 1,
  answer: (asked) => showDebts(asked, 'supplier_debts', '欠供应商的钱', '目前没有欠供应商的钱。'),
}

export const customerDebts: Topic = {
  name: '客户欠款',
  words: /欠|赊|应收|结清/,
  needs: ['customer_debts.owed'],
  permission: 'customer.view',
  usualDays: 1,
  answer: (asked) => showDebts(asked, 'customer_debts', '还没结清的客户', '目前没有客户欠款。'),
}

export const purchases: Topic = {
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
}

export const moneyFlow: Topic = {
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

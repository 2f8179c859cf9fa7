import {
  alignGrossProfitRateToNetSales,
  formatExpenseTypeLabel,
  formatPaymentMethodLabel,
  WALK_IN_DISPLAY_NAME,
} from '@corvane/shared/ledger'
import { safeSubtract } from '@corvane/shared/money'
import { pieces, showMetrics, showTable, yuan } from '../answers'
import { OF_GOODS, OF_SALES } from './goods'
import type { Asked, Topic } from './topic'

const MOST_DEBTORS = 20

export const grossProfit: Topic = {
  name: '毛利',
  notions: ['profit'],
  also: ['sold'],
  filters: OF_SALES,
  needs: ['sales.profit'],
  permission: 'sensitive.price.profit',
  usualDays: 1,
  async answer({ about, filters, period, tools, rows }) {
    const book = filters.some(({ by }) => OF_GOODS.includes(by)) ? 'sold_goods' : 'sales'
    const [row] = await rows<{ readonly amount: number; readonly profit: number }>(
      book,
      (where) => `select coalesce(sum(amount), 0) as amount, coalesce(sum(profit), 0) as profit
        from ${book} where ${where}`,
    )
    const { amount = 0, profit = 0 } = row ?? {}
    const rate = alignGrossProfitRateToNetSales(amount, profit)
    showMetrics(tools, `${about}${period.name}毛利`, {
      净销售额: yuan(amount),
      毛利: yuan(profit),
      毛利率: amount > 0 ? `${rate.toFixed(2)}%` : '—',
    })
  },
}

export const netProfit: Topic = {
  name: '净利润',
  notions: ['netProfit'],
  also: ['sold'],
  filters: [],
  needs: ['sales.profit', 'money.amount'],
  permission: 'sensitive.price.profit',
  usualDays: 1,
  async answer({ about, period, tools, rows }) {
    const [sold] = await rows<{ readonly profit: number }>(
      'sales',
      (where) => `select coalesce(sum(profit), 0) as profit from sales where ${where}`,
    )
    const [spent] = await rows<{ readonly amount: number }>(
      'money',
      (where) =>
        `select coalesce(-sum(amount), 0) as amount from money where ${where} and kind = 'expense'`,
    )
    const { profit = 0 } = sold ?? {}
    const { amount = 0 } = spent ?? {}
    showMetrics(tools, `${about}${period.name}净利润`, {
      净利润: yuan(safeSubtract(profit, amount)),
      毛利: yuan(profit),
      费用: yuan(amount),
    })
  },
}

export const supplierDebts: Topic = {
  name: '供应商欠款',
  notions: ['payable'],
  also: ['suppliers', 'owed', 'best'],
  filters: ['supplier'],
  needs: ['supplier_debts.owed'],
  permission: 'goods.purchase.view_supplier',
  usualDays: undefined,
  answer: (asked) => showDebts(asked, 'supplier_debts', '欠供应商的钱', '目前没有欠供应商的钱。'),
}

/** "欠锦绣制衣厂多少" */
export const owedToSuppliers: Topic = {
  ...supplierDebts,
  notions: ['suppliers', 'owed'],
  also: ['best'],
}

export const customerDebts: Topic = {
  name: '客户欠款',
  notions: ['owed'],
  also: ['owedToUs', 'customers', 'best'],
  filters: ['customer'],
  needs: ['customer_debts.owed'],
  permission: 'customer.view',
  usualDays: undefined,
  answer: (asked) => showDebts(asked, 'customer_debts', '还没结清的客户', '目前没有客户欠款。'),
}

export const purchases: Topic = {
  name: '进货',
  notions: ['bought'],
  also: ['suppliers', 'spent', 'best'],
  filters: ['supplier'],
  needs: ['purchases.amount'],
  permission: 'sensitive.price.purchase',
  usualDays: 30,
  async answer({ about, period, tools, rows }) {
    const suppliers = await rows<{ supplier: string; pieces: number; amount: number }>(
      'purchases',
      (where) => `select supplier, sum(pieces) as pieces, sum(amount) as amount from purchases
        where ${where} group by supplier order by 3 desc limit 20`,
    )
    showTable(
      tools,
      `${about}${period.name}进货`,
      suppliers.map((row) => ({
        供应商: row.supplier,
        净进货量: pieces(row.pieces),
        净进货额: yuan(row.amount),
      })),
    )
  },
}

const MONEY = {
  needs: ['money.amount'],
  permission: 'reports.account.view',
  usualDays: 1,
} as const

export const moneyFlow: Topic = {
  ...MONEY,
  name: '收支',
  filters: ['method', 'customer'],
  notions: ['received'],
  also: ['spent', 'customers'],
  async answer({ about, period, tools, rows }) {
    const money = await rows<{ method: string; received: number; spent: number }>(
      'money',
      (
        where,
      ) => `select method, sum(greatest(amount, 0)) as received, -sum(least(amount, 0)) as spent
        from money where ${where} group by method order by 2 desc`,
    )
    showTable(
      tools,
      `${about}${period.name}收支`,
      money.map((row) => ({
        付款方式: formatPaymentMethodLabel(row.method),
        收入: yuan(row.received),
        支出: yuan(row.spent),
      })),
    )
  },
}

export const spending: Topic = {
  ...MONEY,
  name: '支出',
  filters: ['method', 'supplier'],
  notions: ['spent'],
  also: ['suppliers'],
  answer: (asked) =>
    asked.notions.includes('suppliers')
      ? showSpent(asked, '付款', `kind = 'payment'`)
      : showSpent(asked, '支出', 'amount < 0'),
}

/** What the shop costs, without what it pays for goods. */
export const expenses: Topic = {
  ...MONEY,
  name: '费用',
  filters: ['method'],
  notions: ['expenses'],
  also: ['spent'],
  answer: (asked) => showSpent(asked, '费用', `kind = 'expense'`),
}

async function showSpent(
  { about, period, tools, rows }: Asked,
  name: string,
  kinds: string,
): Promise<void> {
  const spent = await rows<{ kind: string; partner: string; amount: number }>(
    'money',
    (where) => `select kind, partner, -sum(amount) as amount from money where ${where} and ${kinds}
      group by 1, 2 order by 3 desc`,
  )
  const total = spent.reduce((sum, { amount }) => sum + amount, 0)
  const title = `${about}${period.name}${name}`
  showTable(
    tools,
    spent.length > 0 ? `${title}共 ${yuan(total)}` : title,
    spent.map(({ kind, partner, amount }) => ({
      用途: purposeOf(kind, partner),
      金额: yuan(amount),
    })),
  )
}

/** What goes back to customers is spent, too. */
function purposeOf(kind: string, partner: string): string {
  if (kind === 'expense') return formatExpenseTypeLabel(partner)
  return kind === 'receipt' ? `退款给${partner || WALK_IN_DISPLAY_NAME}` : partner
}

async function showDebts(
  { about, tools, rows }: Asked,
  book: 'customer_debts' | 'supplier_debts',
  title: string,
  none: string,
): Promise<void> {
  const debts = await rows<{ readonly partner: string; readonly owed: number }>(
    book,
    (where) => `select partner, owed from ${book} where ${where} and owed > 0 order by owed desc`,
  )
  if (debts.length === 0) return tools.say(about ? `${about}：${none}` : none)
  const total = debts.reduce((sum, { owed }) => sum + owed, 0)
  tools.show({
    cardType: 'list',
    title: about ? `${title}：${about}` : title,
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

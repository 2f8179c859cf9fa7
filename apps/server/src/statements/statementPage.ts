/** What a customer sees who opens the link: one page without scripts, for a phone and for paper. */

import { BUSINESS_TIME_ZONE, formatVisibleSkuSpecText } from '@corvane/shared/catalog'
import { type CustomerStatementSnapshot, describeOpenAmount, SET_OFF } from '@corvane/shared/ledger'
import { formatCurrencyCompact, safeAdd, safeSubtract } from '@corvane/shared/money'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import type { SharedStatement } from './storedStatements'

type StatementDocument = CustomerStatementSnapshot['documents'][number]
type Line = NonNullable<StatementDocument['lines']>[number]

/**
 * Builds the body from the snapshot alone, so the page shows what was stored and not today's
 * balance. The title goes to page() unescaped, as page() escapes it, and is escaped here once more
 * for the heading. Without documents the joined cards are an empty text, and the card that says so
 * takes their place.
 */
export function statementPage({ snapshot, expiresAt }: SharedStatement): string {
  const { meta, balances, documents } = snapshot
  const title = `${meta.customerName} 的对账单`
  return page(
    title,
    `<header>
  <p>${escapeHtml(meta.shopName)}</p>
  <h1>${escapeHtml(title)}</h1>
  <p>${meta.periodStart} 至 ${meta.periodEnd}</p>
</header>
<dl class="card figures">
  ${figure(balances.closingBalance < 0 ? '期末余额' : '期末应付', balanceText(balances.closingBalance), 'main')}
  ${figure('期初', balanceText(balances.openingBalance))}
  ${figure('本期增加', formatCurrencyCompact(balances.periodIncrease))}
  ${figure('本期减少', formatCurrencyCompact(balances.periodDecrease))}
</dl>
${documents.map((document) => documentCard(document, balances.closingBalance)).join('\n') || '<p class="card">本期没有往来。</p>'}
<footer>生成于 ${timeText(meta.generatedAt)}，链接 ${timeText(expiresAt)} 前有效。</footer>`,
  )
}

/**
 * Unknown and expired links get the same words, as the caller passes no reason.
 */
export function statementMissingPage(): string {
  return page('对账单', '<p class="card">这份对账单不存在或已过期，请向店家重新索取。</p>')
}

/**
 * The total is worked out once and serves both the heading and the settlement rows, so that the
 * discount is measured against the figure the customer sees. A document with neither goods nor
 * such rows gets no table.
 */
function documentCard(document: StatementDocument, closingBalance: number): string {
  const { title, eventDate, description, remark, lines = [] } = document
  const total = totalOf(document)
  const rows = [...lines.map(lineRow), ...settlementRows(document, total)]
  const settlement = describeSettlement(description, closingBalance)
  return `<section class="card">
  <h2>${escapeHtml(title)} <b>${signedText(total)}</b></h2>
  <p>${eventDate}　${escapeHtml(settlement)}</p>
  ${rows.length > 0 ? `<table>${rows.join('')}</table>` : ''}
  ${remark ? `<p>备注：${escapeHtml(remark)}</p>` : ''}
</section>`
}

/** Statements are read for a month, and older ones ask for more than is owed. */
function describeSettlement(description: string, closingBalance: number): string {
  // Both patterns hold at the start of the description only. An open amount is capped by the
  // closing balance: "未结 ¥300" with 100 owed in the end is described as 100. The commas go first,
  // since Number('1,200') is NaN.
  return description
    .replace(/^应退 ¥[\d.,]+/, SET_OFF)
    .replace(/^(?:待[收付]|未结)\s*¥([\d.,]+)/, (_, open: string) =>
      describeOpenAmount(Math.min(Number(open.replaceAll(',', '')), closingBalance)),
    )
}

/** What a document came to, as its goods and the figures above add up; what was paid with it stands apart. */
function totalOf({ accountImpact, arDelta, ...document }: StatementDocument): number {
  // For goods, arDelta already has the payment taken off: a sale of 500 with 200 paid at once has
  // an arDelta of 300, but its heading must say 500. The direction gives the sign, as the impact's
  // amount is taken to have none.
  if (!accountImpact || !isOfGoods(document)) return arDelta
  return accountImpact.direction === 'decrease' ? -accountImpact.amount : accountImpact.amount
}

function settlementRows(document: StatementDocument, total: number): readonly string[] {
  const { lines = [], moneyImpact } = document
  if (!isOfGoods(document)) return []
  // Returned goods count against those handed out, or an exchange would seem to have a huge
  // discount.
  const goods = lines.map(({ side, amount }) => (side === 'return' ? -amount : amount))
  // Whoever gets money back had no discount: what is missing there are goods that aren't listed.
  const discount = total < 0 ? 0 : safeSubtract(safeAdd(...goods), total)
  const paid = moneyImpact?.amount ?? 0
  const isRefund = moneyImpact?.direction === 'out'
  // Goods of 510 with a total of 500 and 200 paid give the rows -10 and -200, and the table comes
  // to the 300 still open. Goods that come to less than the total give a negative discount and no
  // row.
  return [
    ...(discount > 0 ? [figureRow('优惠', -discount)] : []),
    ...(paid > 0 ? [figureRow(isRefund ? '当时退款' : '当时付款', isRefund ? paid : -paid)] : []),
  ]
}

/**
 * Asks for the event type alone, so that totalOf can pass what is left of a document after taking
 * fields out of it.
 */
function isOfGoods({ eventType }: Pick<StatementDocument, 'eventType'>): boolean {
  return eventType === 'sales_order' || eventType === 'sales_exchange'
}

/**
 * The label spans the goods and price columns, which keeps the amount under those of the lines.
 * Labels go in unescaped: the callers pass fixed words.
 */
function figureRow(label: string, amount: number): string {
  return `<tr><td colspan="2">${label}</td><td>${signedText(amount)}</td></tr>`
}

/**
 * The amount of a returned line comes without a sign; the minus is put before it here, to agree
 * with settlementRows, which subtracts it. Missing colours and sizes leave no gap, as empty parts
 * are dropped before joining.
 */
function lineRow({ productCode, colorName, sizeName, side, ...line }: Line): string {
  const goods = [
    side === 'return' ? '退' : '',
    formatIdentifierCodeForDisplay(productCode),
    formatVisibleSkuSpecText({ colorName, sizeName }),
  ]
  const quantity = line.quantityText ?? `${line.quantity}件`
  const price = line.unitPriceText ?? formatCurrencyCompact(line.unitPrice)
  return `<tr><td>${escapeHtml(goods.filter(Boolean).join(' '))}</td><td>${escapeHtml(`${quantity} × ${price}`)}</td><td>${side === 'return' ? '-' : ''}${formatCurrencyCompact(line.amount)}</td></tr>`
}

/**
 * Label, value and look go into the markup as they are, so typed text has to be escaped before it
 * gets here.
 */
function figure(label: string, value: string, look = ''): string {
  return `<div class="${look}"><dt>${label}</dt><dd>${value}</dd></div>`
}

/**
 * The sign is written apart from the amount to stand before the currency mark: -10 becomes -¥10.
 * Zero gets a plus.
 */
function signedText(amount: number): string {
  return `${amount < 0 ? '-' : '+'}${formatCurrencyCompact(Math.abs(amount))}`
}

/** Below 0 the shop owes the customer. */
function balanceText(balance: number): string {
  return balance < 0 ? `余 ${formatCurrencyCompact(-balance)}` : formatCurrencyCompact(balance)
}

function timeText(time: string): string {
  // The zone is named because the server's own may differ from that of the shop.
  const options = { timeZone: BUSINESS_TIME_ZONE, dateStyle: 'short', timeStyle: 'short' } as const
  return new Date(time).toLocaleString('zh-CN', options)
}

/** Names and remarks are what somebody typed. */
function escapeHtml(text: string): string {
  // One pass over the text, so the & of a new reference isn't escaped again: < becomes &#60;.
  // Quotes are covered too, which matters inside attributes.
  return text.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`)
}

/**
 * Escapes the title but inserts the body as it stands, since that is markup already. The styles
 * are inline, so the page needs no second request.
 */
function page(title: string, body: string): string {
  return `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${escapeHtml(title)}</title>
<style>
body{max-width:640px;margin:0 auto;padding:16px;background:#f3f4f6;color:#111827;font:16px/1.5 system-ui,sans-serif}
h1{margin:0;font-size:22px}h2{display:flex;justify-content:space-between;gap:8px;margin:0;font-size:16px}
p{margin:4px 0;color:#4b5563}footer{color:#4b5563;font-size:13px;text-align:center}
.card{margin:12px 0;padding:16px;border-radius:12px;background:#fff}
.figures{display:grid;grid-template-columns:1fr 1fr;gap:12px}
dt{color:#4b5563;font-size:14px}dd{margin:0;font-weight:700}.main dd{font-size:26px;line-height:1.2}
table{width:100%;border-collapse:collapse;font-size:14px}td{padding:4px 0;border-top:1px solid #e5e7eb}
td+td,b{text-align:right;white-space:nowrap}td+td{padding-left:12px}b,td,dd{font-variant-numeric:tabular-nums}
@media print{body{background:#fff}.card{break-inside:avoid}}
</style>
${body}
</html>`
}

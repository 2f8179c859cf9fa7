/** What a document has only one of, and a sentence named two. */

import { safeAdd, safeSubtract } from '@corvane/shared/money'
import { isExchange, isWalkIn, type Page } from './page'
import type { GoodsPart, Group, Part } from './parts/parts'
import { amountOf, readControl } from './plans/held'
import { linesOf } from './plans/lines'

/** A text says so: of two customers or payments nobody knows which was meant. */
export function findConflict(parts: readonly Part[]): string | undefined {
  // The same name said twice is one buyer, while a name in one part and a phone in another count
  // as two.
  const buyers = parts.flatMap((part) => (part.kind === 'partner' ? [part.name ?? part.phone] : []))
  if (new Set(buyers).size > 1) return '一张单只能开给一位客户，请分开说'
  const shops = parts.flatMap((part) => (part.kind === 'shop' ? [part.role] : []))
  // Goes by role alone: two shops may be named if their roles differ, but a role said twice is
  // refused even for the same shop.
  if (new Set(shops).size < shops.length) return '一张单只能调到一家店，请分开说'
  const methods = parts.flatMap((part) => (part.kind === 'method' ? [part.method] : []))
  const settled = parts.flatMap((part) => (part.kind === 'settles' ? [part.what] : []))
  // Repeating the same method is harmless, but two amounts for the same thing conflict even when
  // they are equal.
  const isPaidTwice = new Set(methods).size > 1 || new Set(settled).size < settled.length
  return isPaidTwice ? '付款方式和金额请各说一个' : undefined
}

/** "收一百七，再来一件": with the new one? And "减十块，收二百七", of 278: one of them is wrong. */
export function findMismatch(parts: readonly Part[], page: Page): string | undefined {
  const goods = parts.filter((part) => part.kind === 'goods')
  if (!isExchange(page) && isCountedTogether(goods)) return '请说每款各几件'
  const settled = parts.filter((part) => part.kind === 'settles')
  const total = settled.find(({ what }) => what === 'total')
  const discount = settled.find(({ what }) => what === 'discount')
  const payment = settled.find(({ what }) => what === 'paid')
  const amount = amountOf(linesOf(page))
  // A total that was named goes before the lines of the page less the discount.
  const due = total?.yuan ?? safeSubtract(amount, discount?.yuan ?? 0)
  // 100 given for 79 leaves 21 over, which is asked about. New goods in the sentence rule the
  // question out, since the lines on the page do not hold them yet.
  const over = safeSubtract(payment?.yuan ?? 0, due)
  // "给了一百", of 79 yuan: who can have credit gets change, or leaves it here.
  if (over > 0 && over < CHANGE && goods.length === 0 && due > 0 && canOwe(parts, page)) {
    return `多付了${over}元，是找零还是存着？请说实际收付多少元`
  }
  if (!total) return undefined
  // True if the total was said before all the goods, so that it may not include what is added
  // after it.
  const isAhead = goods.every(({ clauses }) => Math.min(...clauses) > Math.max(...total.clauses))
  const isMore = goods.some(({ groups }) => groups.some(({ deed }) => deed === 'more'))
  if (isMore && isAhead) return `${total.yuan}元包括新加的吗？请说一共多少元`
  // 278 less ten is 268, not 270, so the two cannot both hold. With goods in the sentence the
  // amount is still going to change, and nothing is asked.
  const isOther = discount && safeSubtract(amount, discount.yuan) !== total.yuan
  return isOther && goods.length === 0
    ? `${amount}元优惠${discount.yuan}元，不是${total.yuan}元，请只说一个`
    : undefined
}

/** "三件，26011黑色M和26005酒红M", and "26014和26067两个": nobody said how many of each. */
function isCountedTogether(goods: readonly GoodsPart[]): boolean {
  // Only a single plain count is in doubt; with a second one, the goods have counts of their own.
  const [counted, another] = goods.filter(({ groups }) => {
    return groups.some(({ count, isEach }) => count && !isEach)
  })
  const isNamed = goods.every(({ of, groups }) => {
    return of?.kind === 'product' && groups.every(({ deed }) => deed === 'add' || deed === 'more')
  })
  if (!counted || another || goods.length < 2 || !isNamed) return false
  const isAhead = counted === goods[0] && counted.groups[0]?.isAhead === true
  const isSameClause = new Set(goods.flatMap(({ clauses }) => [...clauses])).size === 1
  // "两件26005酒红M，26014和26067各一个"
  const isAlone = counted.clauses.size === 1 && goods.some(({ groups }) => groups.some(isOfEach))
  // A count in front of the first goods may cover all of them, unless it stands in one clause and
  // others say "each". A count at the last goods does so only if everything was said in one
  // clause.
  return (isAhead && !isAlone) || (counted === goods.at(-1) && isSameClause)
}

function isOfEach({ count, isEach }: Group): boolean {
  return count !== undefined && isEach === true
}

/** Less than the largest note */
const CHANGE = 100

function canOwe(parts: readonly Part[], page: Page): boolean {
  return !isWalkIn(page) || parts.some(({ kind }) => kind === 'partner')
}

/** "张芳微信付了": who can owe, and says how he pays, owes nothing, unless less was named. */
export function payByMethod(parts: readonly Part[], page: Page): readonly Part[] {
  const method = parts.find(({ kind }) => kind === 'method')
  const isSettled = parts.some((part) => {
    return part.kind === 'reckoned' || (part.kind === 'settles' && part.what === 'paid')
  })
  const hasGoods = linesOf(page).length > 0 || parts.some(({ kind }) => kind === 'goods')
  // An amount already entered as paid is left alone.
  const isOpen = hasGoods && readControl('/paidAmount', page) === 0
  if (!method || isSettled || !canOwe(parts, page) || !isOpen || isExchange(page)) return parts
  const hasButton = page.operables.some(({ targetRef }) => targetRef.endsWith('/payInFull'))
  const { clauses } = method
  // The added part takes the clauses of the method, as it was said with it.
  return hasButton ? [...parts, { kind: 'reckoned', control: 'payInFull', clauses }] : parts
}

export const ONE_METHOD = '一张单只能记一种付款方式，请选一种'

/** "现金两百，微信两百" are four hundred, and only their sum can stand on the document. "付五百，清了" is what all comes to. */
export function joinPayments(
  parts: readonly Part[],
  payable: number,
): {
  readonly parts: readonly Part[]
  readonly question?: string
} {
  const methods = new Set(parts.flatMap((part) => (part.kind === 'method' ? [part.method] : [])))
  const paid = parts.flatMap((part) => (isPayment(part) ? [part] : []))
  const isInFull = parts.some(isPaidInFull)
  // "先欠一百，其余付了"
  const isOwed = isInFull && paid.some(({ isByDebt }) => isByDebt)
  // The amount said to be owed already tells what is paid, so the payment in full is dropped and
  // the amount stays.
  if (isOwed) return { parts: parts.filter((part) => !isPaidInFull(part)) }
  if (methods.size < 2) {
    const [payment, another] = paid
    // Of 1230, a payment of 1200 is above nine tenths, 1107, and so is the rounded total; 1000
    // would be a part payment.
    const isRounded = parts.some(isRoundedOff) && (payment?.yuan ?? 0) > payable * LEAST_ROUNDED
    const isAll =
      (isInFull || isRounded) &&
      parts.every((part) => part.kind !== 'goods' || isSumOf(part, payable))
    if (!payment || another || !isAll) return { parts }
    const isOther = ({ kind }: Part) => kind !== 'reckoned'
    // What is paid in full is known with the total.
    const settled = parts.map(asTotal)
    // The payment in full goes last, behind the total it has to settle: "付五百，清了" sets 500 and then
    // pays it.
    return { parts: [...settled.filter(isOther), ...settled.filter((part) => !isOther(part))] }
  }
  const [first] = paid
  const yuan = paid.reduce((sum, part) => safeAdd(sum, part.yuan), 0)
  const others = parts.filter((part) => part.kind !== 'method' && !isPayment(part))
  const isSum = first && !isInFull
  // 200 and 200 become one payment of 400 in the place of the first. The methods are left out
  // until the user has chosen one, and a payment in full stands without an amount.
  return { parts: isSum ? [...others, { ...first, yuan }] : others, question: ONE_METHOD }
}

/** "货款一千五百九", of goods that come to as much */
function isSumOf({ of, groups }: GoodsPart, payable: number): boolean {
  return groups.every(({ prices: { price }, count, specs }) => {
    // Such a price repeats the sum of the document and is no price of a new piece, so it does not
    // keep the payment from being taken as the total.
    const isSum = price?.kind === 'set' && price.mayBeTotal && price.value === payable
    return isSum && !of && !count && specs.length === 0
  })
}

type Payment = Extract<Part, { readonly kind: 'settles' }>

function isPayment(part: Part): part is Payment {
  // A payment of zero is not counted, so it neither joins a sum nor turns into a total.
  return part.kind === 'settles' && part.what === 'paid' && part.yuan > 0
}

/** "零头抹了，付一千二" */
function asTotal(part: Part): Part {
  // The total already has the odd amount taken off, so rounding again is replaced by paying in
  // full.
  if (isRoundedOff(part)) return { kind: 'reckoned', control: 'payInFull', clauses: part.clauses }
  return isPayment(part) ? { ...part, what: 'total' } : part
}

/** Whoever pays less owes the rest. */
const LEAST_ROUNDED = 0.9

function isPaidInFull(part: Part): boolean {
  return part.kind === 'reckoned' && part.control === 'payInFull'
}

function isRoundedOff(part: Part): boolean {
  return part.kind === 'reckoned' && part.control === 'roundOff'
}

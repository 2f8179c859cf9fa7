/** What a document has only one of, and a sentence named two. */

import { safeAdd } from '@corvane/shared/money'
import type { Part } from './parts'

/** A text says so: of two customers or payments nobody knows which was meant. */
export function findConflict(parts: readonly Part[]): string | undefined {
  const buyers = parts.flatMap((part) => (part.kind === 'partner' ? [part.name ?? part.phone] : []))
  if (new Set(buyers).size > 1) return '一张单只能开给一位客户，请分开说'
  const shops = parts.flatMap((part) => (part.kind === 'shop' ? [part.role] : []))
  if (new Set(shops).size < shops.length) return '一张单只能调到一家店，请分开说'
  const methods = parts.flatMap((part) => (part.kind === 'method' ? [part.method] : []))
  const settled = parts.flatMap((part) => (part.kind === 'settles' ? [part.what] : []))
  const isPaidTwice = new Set(methods).size > 1 || new Set(settled).size < settled.length
  return isPaidTwice ? '付款方式和金额请各说一个' : undefined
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
  if (isOwed) return { parts: parts.filter((part) => !isPaidInFull(part)) }
  if (methods.size < 2) {
    const [payment, another] = paid
    const isRounded = parts.some(isRoundedOff) && (payment?.yuan ?? 0) > payable * LEAST_ROUNDED
    const isAll = (isInFull || isRounded) && parts.every(({ kind }) => kind !== 'goods')
    if (!payment || another || !isAll) return { parts }
    const isOther = ({ kind }: Part) => kind !== 'reckoned'
    // What is paid in full is known with the total.
    const settled = parts.map(asTotal)
    return { parts: [...settled.filter(isOther), ...settled.filter((part) => !isOther(part))] }
  }
  const [first] = paid
  const yuan = paid.reduce((sum, part) => safeAdd(sum, part.yuan), 0)
  const others = parts.filter((part) => part.kind !== 'method' && !isPayment(part))
  const isSum = first && !isInFull
  return { parts: isSum ? [...others, { ...first, yuan }] : others, question: ONE_METHOD }
}

type Payment = Extract<Part, { readonly kind: 'settles' }>

function isPayment(part: Part): part is Payment {
  return part.kind === 'settles' && part.what === 'paid' && part.yuan > 0
}

/** "零头抹了，付一千二" */
function asTotal(part: Part): Part {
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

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
export function joinPayments(parts: readonly Part[]): {
  readonly parts: readonly Part[]
  readonly question?: string
} {
  const methods = new Set(parts.flatMap((part) => (part.kind === 'method' ? [part.method] : [])))
  const paid = parts.flatMap((part) => (isPayment(part) ? [part] : []))
  const isInFull = parts.some((part) => part.kind === 'reckoned' && part.control === 'payInFull')
  if (methods.size < 2) {
    const isAll = isInFull && paid.length === 1 && parts.every(({ kind }) => kind !== 'goods')
    return { parts: isAll ? parts.map(asTotal) : parts }
  }
  const [first] = paid
  const yuan = paid.reduce((sum, part) => safeAdd(sum, part.yuan), 0)
  const others = parts.filter((part) => part.kind !== 'method' && !isPayment(part))
  return { parts: first ? [...others, { ...first, yuan }] : others, question: ONE_METHOD }
}

type Payment = Extract<Part, { readonly kind: 'settles' }>

function isPayment(part: Part): part is Payment {
  return part.kind === 'settles' && part.what === 'paid' && part.yuan > 0
}

function asTotal(part: Part): Part {
  return isPayment(part) ? { ...part, what: 'total' } : part
}

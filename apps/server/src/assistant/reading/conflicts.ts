/** What a document has only one of, and a sentence named two. */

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

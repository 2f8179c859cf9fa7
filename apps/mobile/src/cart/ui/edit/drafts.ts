/** When a text that is being typed counts as a price or a quantity. Until then it stays in its field as it is. */

import { parseMoney } from '@corvane/shared/money'

export type LiveDraft =
  { readonly kind: 'committable'; readonly value: number } | { readonly kind: 'keep-draft' }

const KEEP: LiveDraft = { kind: 'keep-draft' }

export function resolveLiveDecimalDraft(text: string): LiveDraft {
  const typed = text.trim()
  if (!/^(?:\d+|\d*\.\d+)$/.test(typed)) return KEEP
  const value = parseMoney(typed)
  return Number.isFinite(value) ? { kind: 'committable', value } : KEEP
}

/** Whoever leaves the field after "12." means 12. */
export function resolveLiveDecimalDraftOnFinalize(text: string): LiveDraft {
  return resolveLiveDecimalDraft(text.trim().replace(/\.$/, ''))
}

export function resolveLiveIntegerDraft(text: string, minQuantity: number): LiveDraft {
  const typed = text.trim()
  const value = /^\d+$/.test(typed) ? Number(typed) : Number.NaN
  return Number.isSafeInteger(value) && value >= minQuantity ? { kind: 'committable', value } : KEEP
}

/** What a price field that is left commits: null when it was emptied, nothing when it holds no price. */
export function resolveTypedPrice(text: string): number | null | undefined {
  if (text.trim() === '') return null
  const draft = resolveLiveDecimalDraftOnFinalize(text)
  return draft.kind === 'committable' ? draft.value : undefined
}

const SHORTEST_BARCODE = 8

export function resolveTypedQuantity(
  text: string,
  minQuantity: number,
  emptyQuantity: number,
): number | undefined {
  if (text.trim() === '') return emptyQuantity
  // A scanner that works as a keyboard types into whatever field has the focus.
  if (text.trim().length >= SHORTEST_BARCODE) return undefined
  const draft = resolveLiveIntegerDraft(text, minQuantity)
  return draft.kind === 'committable' ? draft.value : undefined
}

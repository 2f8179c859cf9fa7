/** When a text that is being typed counts as a price or a quantity. Until then it stays in its field as it is. */

import { readTypedNumber, readTypedWholeNumber } from '@corvane/shared/money'

export type LiveDraft =
  { readonly kind: 'committable'; readonly value: number } | { readonly kind: 'keep-draft' }

const KEEP: LiveDraft = { kind: 'keep-draft' }

export function resolveLiveDecimalDraft(text: string): LiveDraft {
  // 1,2 may become 1,280.
  return /[.。．]\s*$|[,，]\d{0,2}\s*$/.test(text) ? KEEP : resolveLiveDecimalDraftOnFinalize(text)
}

/** Whoever leaves the field after "12." means 12. */
export function resolveLiveDecimalDraftOnFinalize(text: string): LiveDraft {
  const value = readTypedNumber(text)
  return value === undefined ? KEEP : { kind: 'committable', value }
}

export function resolveLiveIntegerDraft(text: string, minQuantity: number): LiveDraft {
  const value = readTypedWholeNumber(text)
  return value !== undefined && value >= minQuantity ? { kind: 'committable', value } : KEEP
}

/** What a price field that is left commits: null when it was emptied, nothing when it holds no price. */
export function resolveTypedPrice(text: string): number | null | undefined {
  if (text.trim() === '') return null
  const draft = resolveLiveDecimalDraftOnFinalize(text)
  return draft.kind === 'committable' ? draft.value : undefined
}

export function resolveTypedQuantity(
  text: string,
  minQuantity: number,
  emptyQuantity: number,
): number | undefined {
  if (text.trim() === '') return emptyQuantity
  const draft = resolveLiveIntegerDraft(text, minQuantity)
  return draft.kind === 'committable' ? draft.value : undefined
}

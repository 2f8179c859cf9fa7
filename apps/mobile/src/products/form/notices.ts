/** Says once that a code or a barcode is taken; the code's field goes on saying it. */

import type { MediaReference } from '@corvane/shared/records'

export type DuplicateCodeNotice =
  | { readonly kind: 'idle'; readonly ackedCode: string | null }
  | {
      readonly kind: 'inlineConflict' | 'modalShown'
      readonly message: string
      readonly ackedCode: string | null
    }

export interface ProductBarcodeMatch {
  /** Null for a new product of the same cart. */
  readonly productBusinessId: string | null
  readonly code: string
  readonly imageMediaRef?: MediaReference | undefined
  readonly source: 'archive' | 'cart'
}

export type BarcodeDuplicateNotice =
  | { readonly kind: 'idle'; readonly ackedBarcode: string | null }
  | {
      readonly kind: 'shown'
      readonly barcode: string
      readonly matches: readonly ProductBarcodeMatch[]
    }

interface ClearOptions {
  /** What was told once may be told again. */
  readonly resetAck?: boolean | undefined
}

export function duplicateCodeIdle(): DuplicateCodeNotice {
  return { kind: 'idle', ackedCode: null }
}

/** `notify`: when the field is left, or the product saved; not while the code is being typed. */
export function reportDuplicate(
  { ackedCode }: DuplicateCodeNotice,
  report: { readonly code: string; readonly message: string; readonly notify: boolean },
): DuplicateCodeNotice {
  const { code, message, notify } = report
  return notify && code !== ackedCode
    ? { kind: 'modalShown', message, ackedCode: code }
    : { kind: 'inlineConflict', message, ackedCode }
}

export function dismissModal(notice: DuplicateCodeNotice): DuplicateCodeNotice {
  return notice.kind === 'modalShown' ? { ...notice, kind: 'inlineConflict' } : notice
}

export function clearDuplicate(
  { ackedCode }: DuplicateCodeNotice,
  { resetAck = false }: ClearOptions = {},
): DuplicateCodeNotice {
  return { kind: 'idle', ackedCode: resetAck ? null : ackedCode }
}

export function inlineMessage(notice: DuplicateCodeNotice): string | null {
  return notice.kind === 'idle' ? null : notice.message
}

export function barcodeDuplicateIdle(): BarcodeDuplicateNotice {
  return { kind: 'idle', ackedBarcode: null }
}

export function reportBarcodeDuplicate(
  notice: BarcodeDuplicateNotice,
  { barcode, matches }: Omit<Extract<BarcodeDuplicateNotice, { kind: 'shown' }>, 'kind'>,
): BarcodeDuplicateNotice {
  const isKnown = barcode === (notice.kind === 'shown' ? notice.barcode : notice.ackedBarcode)
  if (matches.length === 0) return clearBarcodeDuplicateNotice(notice)
  return isKnown ? notice : { kind: 'shown', barcode, matches }
}

export function acknowledgeBarcodeDuplicate(
  notice: BarcodeDuplicateNotice,
): BarcodeDuplicateNotice {
  return notice.kind === 'shown' ? { kind: 'idle', ackedBarcode: notice.barcode } : notice
}

export function clearBarcodeDuplicateNotice(
  notice: BarcodeDuplicateNotice,
  { resetAck = false }: ClearOptions = {},
): BarcodeDuplicateNotice {
  if (notice.kind === 'idle' && !resetAck) return notice
  return barcodeDuplicateIdle()
}

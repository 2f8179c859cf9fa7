/** Which product a scanned code stands for, and when a code has been seen for certain. */

import {
  canonicalizeProductBarcodeIdentity,
  hasValidGtinCheckDigit,
  isExactProductBarcodeIdentityMatch,
} from '../text/productIdentity'

type MaybeText = string | null | undefined

/**
 * A rejection is an ordinary result and carries its reason; nothing is thrown for an unreadable
 * payload.
 */
export type BarcodeIdentityResult =
  | { readonly status: 'usable'; readonly identity: string }
  | {
      readonly status: 'rejected'
      readonly reason: 'empty' | 'unusable' | 'trace_or_url' | 'too_long'
    }

export interface BarcodeProduct {
  readonly productBusinessId: string
  readonly code?: MaybeText
  readonly barcode?: MaybeText
}

export interface BarcodeCandidate {
  readonly productBusinessId: string
  readonly code: string
  readonly barcode: string | null
}

export interface BarcodeHit {
  readonly productBusinessId: string
  readonly identity: string
}

export interface BarcodeAmbiguity {
  readonly identity: string
  readonly candidates: readonly BarcodeCandidate[]
}

export type BarcodeScanMatch =
  | ({ readonly status: 'hit' } & BarcodeHit)
  | ({ readonly status: 'ambiguous' } & BarcodeAmbiguity)
  | { readonly status: 'miss' }

/** What was read of a hang tag's printed text. */
export type HangtagRecognition =
  { readonly status: 'ocr'; readonly searchCode: string } | { readonly status: 'none' }

export type HangtagCaptureOutcome =
  | ({ readonly type: 'barcodeHit' } & BarcodeHit)
  | ({ readonly type: 'ambiguous' } & BarcodeAmbiguity)
  | { readonly type: 'ocr'; readonly searchCode: string }
  | { readonly type: 'none' }

export interface ScannedCode {
  readonly value: string
  /** The symbology, as the detector names it. */
  readonly type: string
}

/**
 * The tracks are keyed by the trimmed code value. The caller holds this state and passes the last
 * one back with each frame.
 */
export interface ScanConfirmState {
  readonly tracks: Readonly<Record<string, ScanTrack>>
}

interface ScanTrack {
  readonly type: string
  readonly count: number
  readonly lastAt: number
}

/** A single frame may be misread; the same misreading twice in a row is unlikely. */
export const SCAN_CONFIRM_REQUIRED_OBSERVATIONS = 2
/**
 * The longest gap in milliseconds between two sightings that still belong together; exactly 500 is
 * accepted.
 */
export const SCAN_CONFIRM_STALE_MS = 500

const MAX_IDENTITY_LENGTH = 64

/**
 * This and the next pattern have no g flag, because test() on a global pattern would remember its
 * position between calls.
 */
const WEB_ADDRESS = /^(?:https?:\/\/|www\.)/i
const TRACE_PAGE = /trace|anti[-_]?fake|verify|fangwei|suyuan|auth|warranty|serial/i

/**
 * The longest form comes first. Behind (01) nothing limits the end of the digits, so trying 13
 * first would cut 06901234567892 to 0690123456789.
 */
const GTIN = '(\\d{14}|\\d{13}|\\d{12}|\\d{8})'
/**
 * All number patterns are global because matchAll demands it. It works on a copy of the pattern,
 * so these shared constants keep no position from one payload to the next.
 */
const GTIN_IN_WEB_ADDRESS = [
  new RegExp(`/(?:01|gtin)/${GTIN}(?=[/?#]|$)`, 'gi'),
  /\/01(\d{14})(?!\d)/g,
  new RegExp(`[?&](?:01|gtin)=${GTIN}(?=[&#]|$)`, 'gi'),
]
const GTIN_BEHIND_MARK = new RegExp(`\\(01\\)${GTIN}`, 'g')
/**
 * Reads 01 and 14 digits at the very start, also behind a three-character prefix such as ]C1. The
 * start anchor keeps it from picking 01 out of the middle of a longer code.
 */
const GTIN_AT_START = /^(?:\][A-Za-z]\d)?01(\d{14})/g

/**
 * The order of the checks decides the result. A number is looked for first, so a web address or a
 * long element string that holds one is still usable. Addresses are refused before the length is
 * checked, so a long one is reported as trace_or_url and not as too_long.
 */
export function extractProductBarcodeIdentity(scanned: MaybeText): BarcodeIdentityResult {
  const payload = (scanned ?? '').trim()
  if (payload === '') return { status: 'rejected', reason: 'empty' }
  const gtin = findGtin(payload)
  if (gtin) return usableIdentity(gtin) ?? { status: 'rejected', reason: 'unusable' }
  if (WEB_ADDRESS.test(payload) || TRACE_PAGE.test(payload)) {
    return { status: 'rejected', reason: 'trace_or_url' }
  }
  if (payload.length > MAX_IDENTITY_LENGTH) return { status: 'rejected', reason: 'too_long' }
  return usableIdentity(payload) ?? { status: 'rejected', reason: 'empty' }
}

export function resolveBarcodeScanMatch(
  code: MaybeText,
  products: readonly BarcodeProduct[],
): BarcodeScanMatch {
  const scanned = (code ?? '').trim()
  // More than one product may carry the same barcode. Then nothing is picked, and all of them are
  // returned in the order of the list.
  const [first, ...others] = products.filter(({ barcode }) =>
    isExactProductBarcodeIdentityMatch(scanned, barcode),
  )
  if (!first) return { status: 'miss' }
  const identity = canonicalizeProductBarcodeIdentity(scanned)
  return others.length === 0
    ? { status: 'hit', productBusinessId: first.productBusinessId, identity }
    : { status: 'ambiguous', identity, candidates: [first, ...others].map(toCandidate) }
}

/** The barcode always wins over the text printed beside it. */
export function resolveHangtagCaptureOutcome(
  scan: BarcodeScanMatch,
  recognition: HangtagRecognition,
): HangtagCaptureOutcome {
  // A hit or an ambiguity is decided before the recognition is looked at, so printed text counts
  // only after a miss.
  if (scan.status === 'hit') {
    const { productBusinessId, identity } = scan
    return { type: 'barcodeHit', productBusinessId, identity }
  }
  if (scan.status === 'ambiguous') {
    const { identity, candidates } = scan
    return { type: 'ambiguous', identity, candidates }
  }
  return recognition.status === 'ocr'
    ? { type: 'ocr', searchCode: recognition.searchCode }
    : { type: 'none' }
}

export function createEmptyScanConfirmState(): ScanConfirmState {
  return { tracks: {} }
}

/** Confirms the codes of a camera frame that were seen shortly before, too. */
export function observeConfirmedScanCodes(
  state: ScanConfirmState,
  codes: readonly ScannedCode[],
  now: number,
): { readonly next: ScanConfirmState; readonly confirmed: readonly ScannedCode[] } {
  // The tracks are copied into a new Map, so the state passed in stays unchanged. Codes not seen
  // for more than 500 ms are dropped here, which restarts their count and keeps the state from
  // growing.
  const tracks = new Map(
    Object.entries(state.tracks).filter(([, { lastAt }]) => now - lastAt <= SCAN_CONFIRM_STALE_MS),
  )
  // The filter also updates the tracks, so it has to run exactly once for each distinct code. A
  // code seen at 0, 400 and 800 ms counts 1, 2, 3 and is confirmed from the second frame on, again
  // in each frame while it stays.
  const confirmed = distinctCodes(codes).filter(({ value, type }) => {
    const count = (tracks.get(value)?.count ?? 0) + 1
    tracks.set(value, { type, count, lastAt: now })
    return count >= SCAN_CONFIRM_REQUIRED_OBSERVATIONS
  })
  return { next: { tracks: Object.fromEntries(tracks) }, confirmed }
}

function findGtin(payload: string): string | undefined {
  const sources = [
    ...GTIN_IN_WEB_ADDRESS,
    GTIN_BEHIND_MARK,
    ...(WEB_ADDRESS.test(payload) ? [] : [GTIN_AT_START]),
  ]
  // Candidates are gathered in the order of the sources, and the first with a valid check digit
  // wins. A number that fails is skipped, not reported.
  const gtin = sources
    .flatMap((source) => Array.from(payload.matchAll(source), ([, digits = '']) => digits))
    .find(hasValidGtinCheckDigit)
  // Only a 14-digit number loses its leading 0: 06901234567892 becomes 6901234567892. A carton's
  // 16901234567899 stays, and so does a 13-digit number that starts with 0.
  return gtin?.replace(/^0(?=\d{13}$)/, '')
}

/**
 * Checks the length again on the canonical form and gives undefined on failure, so that the caller
 * can name the reason.
 */
function usableIdentity(text: string): BarcodeIdentityResult | undefined {
  const identity = canonicalizeProductBarcodeIdentity(text)
  return identity !== '' && identity.length <= MAX_IDENTITY_LENGTH
    ? { status: 'usable', identity }
    : undefined
}

function toCandidate({ productBusinessId, code, barcode }: BarcodeProduct): BarcodeCandidate {
  return { productBusinessId, code: code ?? '', barcode: barcode ?? null }
}

/**
 * Each code is kept once per frame under its trimmed value, with the type of its first sighting.
 * Without this, two readings in one frame would pass for two sightings.
 */
function distinctCodes(codes: readonly ScannedCode[]): ScannedCode[] {
  const distinct = new Map<string, ScannedCode>()
  for (const { value, type } of codes) {
    const trimmed = value.trim()
    if (trimmed !== '' && !distinct.has(trimmed)) distinct.set(trimmed, { value: trimmed, type })
  }
  return [...distinct.values()]
}

/** What a photographed hang tag says about the goods that it hangs on. */

import { OCR_FIELD_LABELS } from '../slips/ocrLabels'
import {
  PURCHASE_OCR_HANGTAG_DESCRIPTOR_LABELS,
  PURCHASE_OCR_HANGTAG_ITEM_NO_LABELS,
  PURCHASE_OCR_HANGTAG_STYLE_LABELS,
} from '../slips/slipHeaderNames'
import { findLabelledValue, groupTextBlocksIntoRows, type OcrTextBlock } from './tagRows'
import { resolveOcrColor, resolveOcrSize, type TagSize } from './tagSpecs'

export interface HangtagParseResult extends TagSize {
  readonly itemNo?: string | undefined
  /** The style code. */
  readonly primarySegment?: string | undefined
  /** The name of the goods. */
  readonly secondarySegment?: string | undefined
  readonly color?: string | undefined
  readonly manufacturer?: string | undefined
  /** The likeliest first; only when no code has a label. */
  readonly candidateCodes: readonly string[]
}

export type HangtagCodeOutcome =
  | { readonly kind: 'single'; readonly code: string }
  | { readonly kind: 'multiple'; readonly candidates: readonly string[] }
  | { readonly kind: 'none' }

const COLOR_LABELS = ['颜色', '色号']
const SIZE_LABELS = ['尺码', '码数', '码号', '规格', '号型']
const MANUFACTURER_LABELS = ['厂家', '厂名']
/**
 * Holds only for codes guessed without a label; a labelled one may be shorter.
 */
const SHORTEST_CODE = 3

/**
 * Labelled values are sought in the rows, while colour and size also get the raw blocks and the
 * known names. A field whose label isn't found stays undefined in the codes, the name and the
 * manufacturer.
 */
export function parseTag(
  blocks: readonly OcrTextBlock[],
  {
    sizeNames = [],
    colorNames = [],
  }: { readonly sizeNames?: readonly string[]; readonly colorNames?: readonly string[] } = {},
): HangtagParseResult {
  const rows = groupTextBlocksIntoRows(blocks)
  const find = (labels: readonly string[]) => findLabelledValue(rows, labels)
  // Both codes are read ahead of the result because candidates are gathered only when neither was
  // found.
  const itemNo = find(PURCHASE_OCR_HANGTAG_ITEM_NO_LABELS)
  const primarySegment = find(PURCHASE_OCR_HANGTAG_STYLE_LABELS)
  return {
    itemNo,
    primarySegment,
    secondarySegment: find(PURCHASE_OCR_HANGTAG_DESCRIPTOR_LABELS),
    color: resolveOcrColor(find(COLOR_LABELS), blocks, colorNames),
    ...resolveOcrSize(find(SIZE_LABELS), blocks, sizeNames),
    manufacturer: find(MANUFACTURER_LABELS),
    candidateCodes: primarySegment || itemNo ? [] : extractCandidateCodes(blocks),
  }
}

export function resolveHangtagCodeOutcome({
  primarySegment,
  itemNo,
  candidateCodes,
}: HangtagParseResult): HangtagCodeOutcome {
  // The style code goes before the item number. A lone candidate is taken as the code; with none
  // or several the expression is false and the caller gets 'none' or the choice.
  const code = primarySegment || itemNo || (candidateCodes.length === 1 && candidateCodes[0])
  if (code) return { kind: 'single', code }
  return candidateCodes.length === 0
    ? { kind: 'none' }
    : { kind: 'multiple', candidates: candidateCodes }
}

/** Letters with digits are a code sooner than letters alone, and those sooner than a number. */
function extractCandidateCodes(blocks: readonly OcrTextBlock[]): readonly string[] {
  // Anything but Latin letters and digits parts the words, so an unlabelled K-25 falls into K and
  // 25, both too short to stay.
  const words = blocks
    .flatMap(({ text }) => withoutLabels(text).match(/[A-Za-z\d]+/g) ?? [])
    .filter((word) => word.length >= SHORTEST_CODE)
  // Lower goes first: X12 ranks 0, HELLO 1 and 8890 2.
  const rank = (word: string) => (/\d/.test(word) ? (/[A-Za-z]/.test(word) ? 0 : 2) : 1)
  // The set keeps the first mention of a word, and the sort is stable, so words of equal rank stay
  // in the order of the blocks.
  return [...new Set(words)].sort((a, b) => rank(a) - rank(b))
}

/**
 * Keeps a label written in Latin letters from being taken for a code itself.
 */
function withoutLabels(text: string): string {
  let rest = text.trim()
  for (const label of OCR_FIELD_LABELS) {
    if (!rest.startsWith(label)) continue
    const behind = rest.slice(label.length)
    // A label is cut only where a colon or a space follows. Without one, the same characters may
    // be the start of a longer word, which stays whole.
    if (/^[:：\s]/.test(behind)) rest = behind.replace(/^[:：\s]+/, '')
  }
  return rest
}

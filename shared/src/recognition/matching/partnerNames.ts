/** Finds customers and suppliers by the sound of their names. */

import {
  type CjkRow,
  rankCjkRowsBySyllableAlignment,
  type SyllableAlignmentScore,
  scoreCjkBySyllableAlignment,
  scoreCjkLoosePinyinTieBreak,
} from '../text/cjkMatch'

export {
  buildCjkPinyinAnchors as buildPartnerPinyinAnchors,
  cjkSyllablesFromLabel as partnerSyllablesFromName,
  expandCjkCharPinyinVariants as expandPartnerCharPinyinVariants,
  normalizeCjkSearchKeyword as normalizePartnerSearchKeyword,
} from '../text/cjkMatch'

/**
 * The caller's own row type may have more fields; ranking carries them along.
 */
export interface PartnerNameRow {
  readonly name: string
  /** Stored pinyin of the name. */
  readonly pinyin?: string | null | undefined
}

export function scorePartnerBySyllableAlignment(
  row: PartnerNameRow,
  keyword: string,
): SyllableAlignmentScore | null {
  return scoreCjkBySyllableAlignment(labelByName(row), keyword)
}

export function scorePartnerLoosePinyinTieBreak(
  row: PartnerNameRow,
  keyword: string,
): number | null {
  return scoreCjkLoosePinyinTieBreak(labelByName(row), keyword)
}

/**
 * The ranking works on labelled copies of the rows, so callers should recognise a result by its
 * fields and not by object identity.
 */
export function rankPartnerRowsBySyllableAlignment<Row extends PartnerNameRow>(
  rows: readonly Row[],
  keyword: string,
  limit?: number | undefined,
): (Row & CjkRow)[] {
  return rankCjkRowsBySyllableAlignment(rows.map(labelByName), keyword, limit)
}

/**
 * The matcher compares labels, so the name is put there and the stored pinyin goes along
 * unchanged. A label that the row already has is overwritten in the copy; the row itself isn't
 * touched.
 */
function labelByName<Row extends PartnerNameRow>(row: Row): Row & CjkRow {
  return { ...row, label: row.name }
}

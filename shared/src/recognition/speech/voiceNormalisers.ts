/** Turns what was said into the text that goes into a field. */

import { normalizeAttributeSizeChars } from '../text/sizeWords'
import {
  filterVoiceProductCode,
  isPureSpokenOrArabicDigitKeyword,
  normalizeProductSearchKeyword,
} from './spokenCodes'
import { filterVoiceText, normalizeIpv4AddressInput, prepareCompactAsrText } from './voiceFilters'
import { filterVoiceDecimal, filterVoiceInteger } from './voiceNumbers'
import type { VoiceAsrInput, VoiceNormalizeResult } from './voiceTypes'

/**
 * One such character anywhere is enough, so this is a hint and not a parse: the 三 in a person's
 * name passes as well.
 */
export const SPOKEN_DIGIT_HINT = /[\d幺一二三四五六七八九十百千万壹贰叁肆伍陆柒捌玖拾佰仟]/

const BILL_NUMBER = /^[A-Za-z\d][A-Za-z\d-]*$/

export function buildVoiceNormalizeResult(
  primary: string,
  appliedSteps: readonly string[],
): VoiceNormalizeResult {
  // The only candidate repeats `primary`. The steps are labels for what was done and don't
  // influence the text.
  return { primary, candidates: [{ text: primary, kind: 'primary' }], appliedSteps }
}

export function normalizeWithCompactAsr(
  input: VoiceAsrInput,
  filter: (text: string) => string,
  step: string,
): VoiceNormalizeResult {
  // End punctuation and idle spaces go before the filter runs, so a filter can take a remaining
  // space as meaningful, as in T1003 三十八码.
  return buildVoiceNormalizeResult(filter(prepareCompactAsrText(input.rawText)), [
    'compactAsr',
    step,
  ])
}

export function normalizeQuantityInteger(input: VoiceAsrInput): VoiceNormalizeResult {
  // An unclear quantity such as 两三件 gives an empty `primary`, not a guess.
  return normalizeWithCompactAsr(input, filterVoiceInteger, 'extractInteger')
}

export function normalizePriceDecimal(input: VoiceAsrInput): VoiceNormalizeResult {
  return normalizeWithCompactAsr(input, filterVoiceDecimal, 'extractDecimal')
}

export function normalizePlainTextField({ rawText }: VoiceAsrInput): VoiceNormalizeResult {
  // Spaces inside the text stay as they were, unlike in the compacted fields.
  return buildVoiceNormalizeResult(filterVoiceText(rawText), ['cleanTrailingPunctuation'])
}

export function normalizeProductListSearch(input: VoiceAsrInput): VoiceNormalizeResult {
  return normalizeWithCompactAsr(input, normalizeProductSearchKeyword, 'productSearchKeyword')
}

export function normalizeOrderBillSearch(input: VoiceAsrInput): VoiceNormalizeResult {
  return normalizeWithCompactAsr(input, normalizeBillKeyword, 'orderBillKeyword')
}

export function normalizeDocumentCenterSearch(input: VoiceAsrInput): VoiceNormalizeResult {
  // Same reading as the order search; only the recorded step differs.
  return normalizeWithCompactAsr(input, normalizeBillKeyword, 'documentCenterKeyword')
}

export function normalizeProductCodeField(input: VoiceAsrInput): VoiceNormalizeResult {
  return normalizeWithCompactAsr(input, filterVoiceProductCode, 'productCodeSpans')
}

export function normalizeAttributeSizeField({ rawText }: VoiceAsrInput): VoiceNormalizeResult {
  return buildVoiceNormalizeResult(normalizeAttributeSizeChars(filterVoiceText(rawText)), [
    'cleanTrailingPunctuation',
    'normalizeAttributeSizeChars',
  ])
}

export function normalizeIpv4AddressField({ rawText }: VoiceAsrInput): VoiceNormalizeResult {
  // The raw text can go in directly: the address is split at dots, commas and spaces, and empty
  // parts are dropped, so a closing 。 does no harm.
  return buildVoiceNormalizeResult(normalizeIpv4AddressInput(rawText), ['normalizeIpv4Address'])
}

/** Customers are looked up by phone number or by name. */
export function normalizePartnerSearchField({ rawText }: VoiceAsrInput): VoiceNormalizeResult {
  const heard = prepareCompactAsrText(rawText)
  const digits = filterVoiceInteger(heard)
  // 尾号八零零零 has 6 characters and yields 4 digits, more than the 3 required, so it is searched as
  // 8000. 张三 can yield one digit at most and stays a name.
  if (digits !== '' && (/^\d+$/.test(heard) || isDigitHeavySpokenText(heard))) {
    return buildVoiceNormalizeResult(digits, ['extractInteger', 'partnerSearchDigits'])
  }
  return buildVoiceNormalizeResult(heard, ['compactPlainText', 'partnerSearchName'])
}

/** Statement lines are looked up by bill number or by remark. */
export function normalizeStatementSearchField(input: VoiceAsrInput): VoiceNormalizeResult {
  const heard = prepareCompactAsrText(input.rawText)
  if (isBillNumberLike(heard)) {
    // The filter gets the original input, which is compacted again there; `heard` only decides
    // which way to go.
    return normalizeWithCompactAsr(input, normalizeBillKeyword, 'statementBillKeyword')
  }
  return buildVoiceNormalizeResult(heard, ['compactPlainText', 'statementRemark'])
}

export const normalizeCompactPlainTextVoice = prepareCompactAsrText

export function isDigitHeavySpokenText(text: string): boolean {
  if (!SPOKEN_DIGIT_HINT.test(text)) return false
  // Digits read are measured against characters heard, with at least 3 needed. For 13 characters
  // the limit is ceil(5.85) = 6, which the 11 digits of 幺三八 零零幺三 八零零零 pass.
  return filterVoiceInteger(text).length >= Math.max(3, Math.ceil(0.45 * text.length))
}

/** S O 二零二四 is spelled out with a pause that no bill number has. */
function normalizeBillKeyword(text: string): string {
  // Must follow the keyword step, since the pattern looks for written digits: SO 二零二四 has none
  // until they are converted.
  return normalizeProductSearchKeyword(text).replace(/(?<=[A-Za-z]) (?=\d)/g, '')
}

function isBillNumberLike(text: string): boolean {
  // Any one of these is enough. The third also accepts letters and figures mixed with other words.
  return (
    BILL_NUMBER.test(text) ||
    isPureSpokenOrArabicDigitKeyword(text) ||
    (/[A-Za-z]/.test(text) && SPOKEN_DIGIT_HINT.test(text)) ||
    isDigitHeavySpokenText(text)
  )
}

/** Sizes as people say them: 三十八码, 三叉, 175到180. */

import { normalizeNumericText } from './chineseNumerals'

export const VOICE_SHOE_SIZE_MIN = 30
export const VOICE_SHOE_SIZE_MAX = 50

export const VOICE_CLOTHING_HEIGHT_SIZE_SUFFIXES = [
  '185',
  '180',
  '175',
  '170',
  '165',
  '160',
  '155',
] as const

export const VOICE_CLOTHING_ALPHA_SIZE_SUFFIXES = [
  '6XL',
  '5XL',
  '4XL',
  '3XL',
  '2XL',
  'XL',
  'L',
  'M',
  'S',
] as const

export const VOICE_CLOTHING_PROGRESSIVE_ALPHA_SUFFIXES: readonly string[] = [
  ...VOICE_CLOTHING_ALPHA_SIZE_SUFFIXES,
].reverse()

export const VOICE_CLOTHING_PROGRESSIVE_HEIGHT_SUFFIXES: readonly string[] = [
  ...VOICE_CLOTHING_HEIGHT_SIZE_SUFFIXES,
].reverse()

export const VOICE_CLOTHING_LATIN_X_DETACH_DIGITS: readonly number[] =
  VOICE_CLOTHING_ALPHA_SIZE_SUFFIXES.filter((size) => /^\dXL$/.test(size)).map((size) =>
    Number(size[0]),
  )

export interface SpokenXSuffix {
  readonly suffix: string
  readonly size: string
  /** Long enough to be cut off a code without asking whether the code goes on. */
  readonly preSplit: boolean
}

/** 叉 is how the letter X is read out: 三叉 is 3XL. */
export const VOICE_CLOTHING_SPOKEN_X_SUFFIXES: readonly SpokenXSuffix[] = [
  { count: '四', size: '4XL' },
  { count: '三', size: '3XL' },
  { count: '双', size: '2XL' },
  { count: '两', size: '2XL' },
  { count: '单', size: 'XL' },
  { count: '', size: 'XL' },
].flatMap(({ count, size }) =>
  ['叉l', '叉L', '叉'].map((x) => ({ suffix: count + x, size, preSplit: count !== '' })),
)

export const VOICE_CLOTHING_PRE_SPLIT_SUFFIXES: readonly string[] =
  VOICE_CLOTHING_SPOKEN_X_SUFFIXES.filter(({ preSplit }) => preSplit).map(({ suffix }) => suffix)

export const VOICE_CLOTHING_PROGRESSIVE_SPOKEN_X_SUFFIXES: readonly SpokenXSuffix[] = [
  ...VOICE_CLOTHING_SPOKEN_X_SUFFIXES,
].sort((a, b) => a.suffix.length - b.suffix.length)

const SPOKEN_X = new RegExp(
  VOICE_CLOTHING_SPOKEN_X_SUFFIXES.map(({ suffix }) => suffix).join('|'),
  'g',
)
const SPOKEN_NUMERAL = /[零〇一壹二两兩贰三叁四肆五伍六陆七柒八捌九玖幺拐十百]+/g

/**
 * Plain letters and digits for the characters of a size, also for 三个叉 and 三十八码半. Spoken numerals
 * are read apart from the digits before them: in T1003四十 the size is 40, never 34.
 */
export function normalizeAttributeSizeChars(text: string): string {
  return text
    .replace(/[！-～]/g, (wide) => String.fromCharCode(wide.charCodeAt(0) - 0xfee0))
    .replace(/一?个(?=叉)/, '')
    .replace(SPOKEN_X, (spoken) => sizeOfSpokenX(spoken))
    .replace(SPOKEN_NUMERAL, (numeral) => normalizeNumericText(numeral))
    .replace(/(?<=\d)[码号]?半$/, '.5')
}

export function normalizeSpokenSizeText(text: string | null | undefined): string {
  return normalizeAttributeSizeChars(text ?? '')
    .replace(/[～~—–−﹣到至]/g, '-')
    .replace(/\s/g, '')
    .replace(/([a-z\d])[码号]$/i, '$1')
    .toUpperCase()
}

function sizeOfSpokenX(spoken: string): string {
  return VOICE_CLOTHING_SPOKEN_X_SUFFIXES.find(({ suffix }) => suffix === spoken)?.size ?? spoken
}

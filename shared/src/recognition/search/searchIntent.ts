/** Reads a search keyword: which part of it is a code or barcode, and which words name the product. */

import { separateSizes } from '../speech/codeSizeSplit'
import {
  extractItemNoTokens,
  isItemNoTieBreakNoise,
  separateLetteredWords,
} from '../text/itemNumbers'
import { keywordContainsCjk } from '../text/pinyin'
import { normalizeStoredProductCode } from '../text/productIdentity'

export interface ProductSearchIntent {
  /** As entered. */
  readonly rawKeyword: string
  /** In plain characters, with its words still apart. */
  readonly normalizedKeyword: string
  /** As a product code would be stored. */
  readonly cleanedKeyword: string
  /** What to look for in codes and barcodes; empty when the keyword holds neither. */
  readonly hProbe: string
  readonly nTerms: readonly ProductSearchTerm[]
}

export interface ProductSearchTerm {
  readonly value: string
}

/** How many products of the catalogue hold all these texts in their code or barcode. */
export type CountProductsByItemNos = (itemNos: readonly string[]) => Promise<number>

export function buildProductSearchIntent(keyword: string): ProductSearchIntent {
  const normalizedKeyword = separateSizes(
    keyword.replace(SENTENCE_END, '').normalize('NFKC').trim().replace(/\s+/g, ' '),
  )
  const cleanedKeyword = normalizeStoredProductCode(normalizedKeyword)
  const [hProbe = ''] = readCodeProbes(normalizedKeyword)
  return {
    rawKeyword: keyword,
    normalizedKeyword,
    cleanedKeyword,
    hProbe,
    nTerms: readNameTerms(normalizedKeyword).map((value) => ({ value })),
  }
}

/**
 * "K318 38" may be one style number that speech recognition broke up, or a number and a size. The
 * catalogue knows: the reading that fewest products have is the most telling one.
 */
export async function resolveProductSearchIntentByItemNoRecall(
  intent: ProductSearchIntent,
  countProducts: CountProductsByItemNos,
): Promise<ProductSearchIntent> {
  const readings = readCodeProbes(intent.normalizedKeyword)
  if (readings.length < 2) return intent
  let best = { hProbe: intent.hProbe, count: Number.POSITIVE_INFINITY }
  for (const hProbe of readings) {
    const count = await countProducts([hProbe])
    if (count > 0 && count < best.count) best = { hProbe, count }
  }
  return { ...intent, hProbe: best.hProbe }
}

/** Speech recognition ends what it heard like a sentence. */
const SENTENCE_END = /[。，、！？；…\s]+$/

/** Spaces beside Chinese part words; those inside a code may be an accident of speech recognition. */
const WORD_BREAK = /(?<=[\u4e00-\u9fff]) | (?=[\u4e00-\u9fff])/

const PUNCTUATION = /[\s!-/:-@[-`{-~。、·]+/

/** The likeliest first. A keyword without Chinese may be a code as a whole, or any part of one. */
function readCodeProbes(keyword: string): string[] {
  const code = normalizeStoredProductCode(keyword)
  const itemNos = readItemNos(keyword)
  if (code === '' || keywordContainsCjk(code)) return itemNos
  return [...new Set([code, code.replaceAll(' ', ''), ...itemNos])]
}

function readItemNos(keyword: string): string[] {
  const itemNosOfWords = keyword
    .split(' ')
    .flatMap(extractItemNoTokens)
    .filter((itemNo) => !isItemNoTieBreakNoise(itemNo))
  return [...new Set([...extractItemNoTokens(keyword), ...itemNosOfWords])]
}

/** Letters alone may be the beginning of a code, a brand or the pinyin of a name, so they count as both. */
function readNameTerms(keyword: string): string[] {
  const itemNos = readItemNos(keyword)
  const words = keyword
    .split(WORD_BREAK)
    .map((word) => separateLetteredWords(normalizeStoredProductCode(word)))
    .map((word) => withoutItemNosAndSizes(word, itemNos))
    .flatMap((word) => word.split(PUNCTUATION))
  if (keywordContainsCjk(keyword)) return [...new Set(words.filter(isNameTerm))]
  const letters = words.filter((word) => /^[A-Z]{2,}$/.test(word)).join('')
  return letters === '' ? [] : [letters]
}

/** 38码凉鞋 and 凉鞋38 ask for 凉鞋: no product is named after one of its sizes. */
function withoutItemNosAndSizes(word: string, itemNos: readonly string[]): string {
  return word.replace(/([A-Z\d]+(?:-[A-Z\d]+)*)(码?)/g, (said, token, unit, position) => {
    const isSaidAsSize = unit !== '' || position + said.length === word.length
    const isNoName = itemNos.includes(token) || (isSaidAsSize && isItemNoTieBreakNoise(token))
    return isNoName ? ' ' : said
  })
}

function isNameTerm(word: string): boolean {
  return keywordContainsCjk(word) || /^[A-Z]{2,}$/.test(word)
}

/** Decides whether spoken words mean a new product, one the shop has, or one the user must point out. */

import {
  codeContainsItemNo,
  extractItemNoRecallFragments,
  extractItemNoTokens,
  hasItemNo,
  resolveItemNoCandidates,
} from '../text/itemNumbers'
import { pinyinSyllables, rememberByText } from '../text/pinyin'
import {
  canonicalizeProductBarcodeIdentityKey,
  canonicalizeProductCodeIdentityKey,
  extractProductChineseName,
} from '../text/productIdentity'

type MaybeText = string | null | undefined

/** A purchase may create products, so it is strict; a sale looks for what the shop has. */
export type VoiceProductScene = 'purchase' | 'sales'

export interface VoiceProductCandidate {
  readonly productCode: string
  readonly barcode?: MaybeText
  readonly status?: MaybeText
}

/**
 * The same words in several forms: the whole code for equality, the style numbers, and the Chinese
 * name in characters and in syllables. Any of them may be empty, and the matchers have to rule
 * that out before they compare.
 */
export interface SpokenProductIdentity {
  readonly raw: string
  readonly codeKey: string
  readonly itemNos: readonly string[]
  readonly itemNoKeys: readonly string[]
  readonly itemNoRecallKeys: readonly string[]
  readonly chineseName: string
  readonly namePinyinSyllables: readonly string[]
  readonly namePinyin: string | null
}

/**
 * With "choose", a missing requiresIdentityConfirmation means that each candidate fits fully and
 * only the pick among them is open.
 */
export type VoiceProductMatch<Candidate> =
  | { readonly kind: 'new' }
  | { readonly kind: 'duplicate'; readonly product: Candidate }
  | { readonly kind: 'existing'; readonly product: Candidate }
  | {
      readonly kind: 'choose'
      readonly candidates: readonly Candidate[]
      /** The candidates only resemble what was said. */
      readonly requiresIdentityConfirmation?: true
    }

const MAX_NAME_PINYIN_LENGTH = 500

/**
 * This runs while the module loads and works only because the function below is a hoisted
 * declaration; as a const arrow function it wouldn't be initialised yet.
 */
const syllablesOfName = rememberByText(deriveChineseNamePinyinSyllables)

/**
 * Exact matches of the whole code or barcode come first, then style numbers, then the name. Once a
 * style number was spoken, the name alone is never searched, so K319连衣裙 is new although a 连衣裙
 * exists.
 */
export function decideVoiceProductMatch<Candidate extends VoiceProductCandidate>(
  scene: VoiceProductScene,
  spokenText: MaybeText,
  candidates: readonly Candidate[],
  options: { readonly forceNew?: boolean | undefined } = {},
): VoiceProductMatch<Candidate> {
  const identity = parseSpokenProductIdentity(spokenText)
  // Inactive products are left out of every step, so even their exact code counts as new. A
  // missing status counts as active.
  const active = candidates.filter(({ status }) => status !== 'inactive')
  // An empty key switches the barcode comparison off for purchases. The check against the empty
  // string also keeps a blank barcode from matching a blank one.
  const spokenBarcode = scene === 'sales' ? canonicalizeProductBarcodeIdentityKey(identity.raw) : ''
  const hasSpokenBarcode = ({ barcode }: Candidate) =>
    spokenBarcode !== '' && canonicalizeProductBarcodeIdentityKey(barcode) === spokenBarcode
  const exact = active.filter(
    (candidate) => hasSpokenCode(identity, candidate) || hasSpokenBarcode(candidate),
  )
  // A request for a new product is refused only by an exact match; products that merely resemble
  // it aren't looked at.
  if (options.forceNew) {
    const [product] = exact
    return product ? { kind: 'duplicate', product } : { kind: 'new' }
  }
  // An exact match is accepted at once if a name was spoken or the barcode matched. A bare word
  // such as nike has to be confirmed. A bare style number goes on to decideByItemNo, which can
  // offer more products than the exact one.
  if (exact.length > 0) {
    if (identity.chineseName || exact.some(hasSpokenBarcode)) return decideByCardinality(exact)
    if (identity.itemNoKeys.length === 0) return askToConfirm(exact)
  }
  return identity.itemNoKeys.length > 0
    ? decideByItemNo(scene, identity, active)
    : decideByName(scene, identity, active)
}

/**
 * Blank or missing text gives empty keys and lists and a null namePinyin, which ends in "new".
 */
export function parseSpokenProductIdentity(text: MaybeText): SpokenProductIdentity {
  const raw = (text ?? '').trim()
  const codeKey = canonicalizeProductCodeIdentityKey(raw)
  // The numbers are taken from the canonical key and not from the raw text, so different spellings
  // of one code give the same tokens.
  const itemNos = extractItemNoTokens(codeKey)
  return {
    raw,
    codeKey,
    itemNos,
    itemNoKeys: itemNos.map(canonicalizeProductCodeIdentityKey),
    itemNoRecallKeys: extractItemNoRecallFragments(codeKey).map(canonicalizeProductCodeIdentityKey),
    chineseName: extractProductChineseName(raw),
    namePinyinSyllables: deriveProductNamePinyinSyllables(raw),
    namePinyin: deriveProductNamePinyin(raw),
  }
}

/**
 * Spoken words and stored product codes both pass through here, so their syllables can be compared
 * one by one.
 */
export function deriveProductNamePinyinSyllables(productCode: MaybeText): readonly string[] {
  return syllablesOfName(extractProductChineseName(productCode))
}

/** Stored with a product, and found again by the same words however they are written. */
export function deriveProductNamePinyin(productCode: MaybeText): string | null {
  const pinyin = deriveProductNamePinyinSyllables(productCode).join('')
  // The cut may fall inside a syllable. Matching in this module compares the uncut syllables, so
  // long names aren't affected there. No pinyin gives null, not an empty string.
  return pinyin.slice(0, MAX_NAME_PINYIN_LENGTH) || null
}

function deriveChineseNamePinyinSyllables(chineseName: string): readonly string[] {
  // An empty syllable would add to the length and put a double space into the joined text, and
  // equal names would no longer match.
  return pinyinSyllables(chineseName).filter((syllable) => syllable !== '')
}

function hasSpokenCode(
  { codeKey }: SpokenProductIdentity,
  product: VoiceProductCandidate,
): boolean {
  return codeKey !== '' && codeKey === canonicalizeProductCodeIdentityKey(product.productCode)
}

/** A style number alone, or one of two, is never taken as understood: a wrong digit is another product. */
function decideByItemNo<Candidate extends VoiceProductCandidate>(
  scene: VoiceProductScene,
  identity: SpokenProductIdentity,
  active: readonly Candidate[],
): VoiceProductMatch<Candidate> {
  // In a purchase K318 has to be a whole number in the code; in a sale it may be a part, so AK3180
  // is found too.
  const { decision, candidates } = resolveItemNoCandidates({
    tokens: identity.itemNoKeys,
    candidates: active,
    mode: scene === 'purchase' ? 'token' : 'substring',
  })
  if (decision.kind === 'none' || candidates.length === 0) return { kind: 'new' }
  // The wider search of a sale only adds products to ask about. To be accepted, a product needs
  // every spoken number as a whole one, and the full name. K318连衣群 thus gives K318__连衣裙 alone,
  // because the name sounds the same.
  const strong = candidates.filter(
    ({ productCode }) =>
      decision.kind === 'all' &&
      decision.tokens.every((token) => codeContainsItemNo(productCode, token, 'token')) &&
      fullNameMatches(identity, productCode),
  )
  return strong.length > 0 ? decideByCardinality(strong) : askToConfirm(candidates)
}

function decideByName<Candidate extends VoiceProductCandidate>(
  scene: VoiceProductScene,
  identity: SpokenProductIdentity,
  active: readonly Candidate[],
): VoiceProductMatch<Candidate> {
  const named = nameMatches(scene, identity, active)
  if (named.length === 0) return { kind: 'new' }
  // A product with a style number is never accepted by its name alone, since others may share that
  // name. A partial match, such as 卫衣 for 红色卫衣, has to be confirmed as well.
  const strong = named.filter(
    ({ productCode }) => !hasItemNo(productCode) && fullNameMatches(identity, productCode),
  )
  return strong.length > 0 ? decideByCardinality(strong) : askToConfirm(named)
}

/**
 * For products that fit fully: one is taken, several are left to the user.
 */
function decideByCardinality<Candidate>(
  products: readonly Candidate[],
): VoiceProductMatch<Candidate> {
  const [product, ...others] = products
  if (!product) return { kind: 'new' }
  return others.length === 0
    ? { kind: 'existing', product }
    : { kind: 'choose', candidates: products }
}

function askToConfirm<Candidate>(candidates: readonly Candidate[]): VoiceProductMatch<Candidate> {
  return { kind: 'choose', candidates, requiresIdentityConfirmation: true }
}

/** The candidates of the closest way of matching that finds any. */
function nameMatches<Candidate extends VoiceProductCandidate>(
  scene: VoiceProductScene,
  { chineseName, namePinyinSyllables }: SpokenProductIdentity,
  active: readonly Candidate[],
): readonly Candidate[] {
  // Every text includes the empty string, so without this a nameless phrase would match all
  // products in a sale.
  if (chineseName === '') return []
  const isSameName = (code: string) => extractProductChineseName(code) === chineseName
  const isSameSound = (code: string) =>
    pinyinSyllablesEqual(deriveProductNamePinyinSyllables(code), namePinyinSyllables)
  const holdsName = (code: string) => extractProductChineseName(code).includes(chineseName)
  const holdsSound = (code: string) =>
    pinyinSyllablesContain(deriveProductNamePinyinSyllables(code), namePinyinSyllables)

  // Ways are listed from close to loose, and the first that finds something ends the search, so
  // loose matches never mix with closer ones. In a sale, a part of the written name comes before a
  // name that only sounds the same.
  const ways =
    scene === 'purchase'
      ? [isSameName, isSameSound]
      : [isSameName, holdsName, isSameSound, holdsSound]
  // A purchase by name alone passes over products with a style number, so 连衣裙 doesn't find
  // K318__连衣裙 and becomes a new product.
  const pool =
    scene === 'purchase' ? active.filter(({ productCode }) => !hasItemNo(productCode)) : active
  for (const fits of ways) {
    const found = pool.filter(({ productCode }) => fits(productCode))
    if (found.length > 0) return found
  }
  return []
}

function fullNameMatches(identity: SpokenProductIdentity, productCode: string): boolean {
  // Otherwise two codes without a Chinese name would count as having the same one.
  if (identity.chineseName === '') return false
  return (
    extractProductChineseName(productCode) === identity.chineseName ||
    pinyinSyllablesEqual(
      identity.namePinyinSyllables,
      deriveProductNamePinyinSyllables(productCode),
    )
  )
}

function pinyinSyllablesEqual(a: readonly string[], b: readonly string[]): boolean {
  // With equal lengths, containment can only mean the same syllables in the same order. Two empty
  // lists are not equal.
  return a.length === b.length && pinyinSyllablesContain(a, b)
}

function pinyinSyllablesContain(syllables: readonly string[], part: readonly string[]): boolean {
  // The spaces around each syllable keep matches on syllable borders: "xian" isn't found in "xi
  // an", nor "an" in "lan".
  return part.length > 0 && ` ${syllables.join(' ')} `.includes(` ${part.join(' ')} `)
}

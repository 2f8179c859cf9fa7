/** Which shop a colleague means as the other end of a stock transfer. */

import { normalizeCjkSearchKeyword, scoreCjkLoosePinyinTieBreak } from '../text/cjkMatch'

export interface ShopNameMatch<Shop> {
  /** Only an exact match may be taken without asking. */
  readonly kind: 'exact' | 'partial' | 'phonetic' | 'none'
  /**
   * Empty only for 'none'. Even 'exact' may hold several shops, if their names are equal once
   * normalized.
   */
  readonly candidates: readonly Shop[]
}

/**
 * Goes from strict to loose and stops at the first way that finds a shop, so looser hits never mix
 * with stricter ones.
 */
export function matchInventoryTransferShopNames<Shop extends { readonly name: string }>(
  shops: readonly Shop[],
  spokenName: string,
): ShopNameMatch<Shop> {
  const spoken = normalizeInventoryTransferShopName(spokenName)
  // An empty text is part of any name, so without this a blank would bring up all shops.
  if (spoken === '') return { kind: 'none', candidates: [] }
  const matchers = [
    { kind: 'exact', matches: (name: string) => name === spoken },
    { kind: 'partial', matches: (name: string) => name.includes(spoken) },
    { kind: 'phonetic', matches: (name: string) => soundsLike(name, spoken) },
  ] as const
  for (const { kind, matches } of matchers) {
    const candidates = shops.filter(({ name }) => matches(normalizeInventoryTransferShopName(name)))
    if (candidates.length > 0) return { kind, candidates }
  }
  return { kind: 'none', candidates: [] }
}

/**
 * NFKC turns full-width letters and digits into plain ones: 'Ａ１ 店' becomes 'a1店'.
 */
export function normalizeInventoryTransferShopName(name: string): string {
  return name.normalize('NFKC').replace(/\s/g, '').toLowerCase()
}

/** Letters and numbers tell shops of one name apart, so they must agree exactly. */
function soundsLike(name: string, spoken: string): boolean {
  const spokenChinese = normalizeCjkSearchKeyword(spoken)
  const chinese = normalizeCjkSearchKeyword(name)
  if (spokenChinese.length < 2 || chinese.length < 2) return false
  const marks = latinRuns(name)
  // A run must agree as a whole: 'a1' isn't found in 'a12店'. More runs in the shop's name do no
  // harm.
  if (!latinRuns(spoken).every((mark) => marks.includes(mark))) return false
  const width = Math.min(spokenChinese.length, chinese.length)
  // Slides a window as wide as the shorter text over the name. Four characters against two spoken
  // give three windows.
  return Array.from({ length: chinese.length - width + 1 }, (_, start) =>
    chinese.slice(start, start + width),
  ).some((label) => scoreCjkLoosePinyinTieBreak({ label }, spokenChinese) !== null)
}

function latinRuns(text: string): readonly string[] {
  return text.match(/[a-z\d]+/g) ?? []
}

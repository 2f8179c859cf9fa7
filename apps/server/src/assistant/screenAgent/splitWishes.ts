import { joinToGoods, readSpokenGoods } from './spokenGoods'

/** "2001两件，不对，三件": nobody but the user knows how much of it still holds. */
const TAKEN_BACK = /[，。,；;\s](?:不对|不是|说?错了)(?:[，。,；;\s]|$)/

/** A sentence may wish for several things; a figure that comes after a pause belongs to the goods before. */
export function splitWishes(text: string): readonly string[] {
  if (TAKEN_BACK.test(text)) return [text]
  const wishes: string[] = []
  for (const part of text.split(
    /[，。,；;！!？?]|然后|还有(?!货|[几多吗没])|(?<!行|\d{3})再(?=加|来|把)/,
  )) {
    const wish = part.trim().replace(/^(?:请|麻烦|帮我)*把?/, '')
    const before = wishes.at(-1)
    const joined = before && joinToGoods(before, wish)
    if (joined) wishes.splice(-1, 1, joined)
    else if (wish) wishes.push(wish)
  }
  return countAlike(wishes)
}

/** "2001，2002各两件": two of the first, too. */
function countAlike(wishes: readonly string[]): readonly string[] {
  let ofEach = ''
  const fromBehind = [...wishes].reverse().map((wish) => {
    const { productCode, quantity, isEach, cells = [] } = readSpokenGoods(wish) ?? {}
    if (productCode && quantity === undefined && !isEach) return wish + ofEach
    const isOfEach = productCode && isEach && cells.length < 2
    ofEach = (isOfEach && /各.+$/.exec(wish)?.[0]) || ''
    return wish
  })
  return fromBehind.reverse()
}

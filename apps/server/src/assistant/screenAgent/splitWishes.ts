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
  return wishes.map((wish, index) => wish + countedBehind(wish, wishes.slice(index + 1)))
}

/** "2001，2002各两件": two of the first, too. */
function countedBehind(wish: string, others: readonly string[]): string {
  if (!isUncounted(wish)) return ''
  const counted = others.find((other) => !isUncounted(other)) ?? ''
  const goods = readSpokenGoods(counted)
  const isOfEach = goods?.productCode && goods.isEach && goods.cells.length < 2
  return (isOfEach && /各.+$/.exec(counted)?.[0]) || ''
}

function isUncounted(wish: string): boolean {
  const { productCode, quantity, isEach = true } = readSpokenGoods(wish) ?? {}
  return productCode !== undefined && quantity === undefined && !isEach
}

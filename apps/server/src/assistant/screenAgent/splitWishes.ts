import { joinToGoods } from './spokenGoods'

/** A sentence may wish for several things; a figure that comes after a pause belongs to the goods before. */
export function splitWishes(text: string): readonly string[] {
  const wishes: string[] = []
  for (const part of text.split(/[，。,；;！!？?]|然后|还有|(?<!行|\d{3})再(?=加|来|把)/)) {
    const wish = part.trim().replace(/^(?:请|麻烦|帮我)*把?/, '')
    const before = wishes.at(-1)
    const joined = before && joinToGoods(before, wish)
    if (joined) wishes.splice(-1, 1, joined)
    else if (wish) wishes.push(wish)
  }
  return wishes
}

import { continuesGoods } from './spokenGoods'

/** A sentence may wish for several things; a figure that comes after a pause belongs to the goods before. */
export function splitWishes(text: string): readonly string[] {
  const wishes: string[] = []
  for (const part of text.split(/[，。,；;！!？?]|然后|还有|(?<!行|\d{3})再(?=加|来|把)/)) {
    const wish = part.trim().replace(/^(?:请|麻烦|帮我)*把?/, '')
    const before = wishes.at(-1)
    const figures = wish.replace(/^[加来]/, '')
    if (before && continuesGoods(before, figures)) wishes.push(wishes.pop() + figures)
    else if (wish) wishes.push(wish)
  }
  return wishes
}

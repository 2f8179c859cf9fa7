/** "只留白色那件，另外两件都不要" and "除了酒红，别的都打八折": said of the others by their own names. */

import { isReturn, isTransfer, type Page } from '../page'
import { countPieces } from '../plans/held'
import { findProduct, linesOf } from '../plans/lines'
import { findPiles, pilesOf, sumOf, THAT_ONE } from '../plans/piles'
import { NUMBER, readNumber, UNIT } from '../words/spokenNumbers'

/**
 * Left out of the `kind` a sentence may open with, so that 客人 or 他们 isn't looked up as a product.
 */
const PERSON = '(?:[她他]们?|客人|顾客)'
const GONE =
  '(?:不[要拿买退调进发]|[拿删去撤划]掉|删除|放回去|[退放挂收]回(?:到|去)?(?:货架|架子?|原处)上?去?)了?吧?'
/** "除了L的，都换成鹅黄", and "除了XL，每个码加一件" */
const CHANGED = '(?:[换改]成?|打|按|便宜|优惠|算|[再多少]?[加减添补发送调拿])[^，,。]+'
/**
 * Holds the named group `pieces`. A regular expression rejects the same name twice in one
 * sequence, so each pattern of KEEPING may take this in just once.
 */
const OTHER_ONES = `(?:别|另外?|剩下?|其[他它余])的?(?:(?<pieces>${NUMBER}|[那这])${UNIT})?`
const REFUSED = `(?:${PERSON}|[就全都也先])*${GONE}`
const OTHERS = `(?<others>${OTHER_ONES}${REFUSED})`
const KEPT = '(?<kept>[^，,。]{1,12}?)'
/** "三条裙子只留背心裙": the other skirts go. */
const SCOPE = `(?:(?<all>${NUMBER})${UNIT})?(?<kind>(?!${PERSON})[^，,。]+?)?(?:里[头面]?)?`
/**
 * The first pattern that fits wins. They share their group names, so that one destructuring reads
 * whichever matched; `all` and `kind` come from the first alone, `change` from the second alone.
 */
const KEEPING = [
  new RegExp(
    `^${SCOPE}${PERSON}?(?:只|就(?=.*[，,]))[要留拿买带选挑收调退发送进]走?了?${KEPT}(?:[，,]${OTHERS})?$`,
  ),
  new RegExp(
    `^除了?${KEPT}(?:[以之]?外)?[，,]?(?<others>(?:${OTHER_ONES}|(?=[都全每各]))(?:${REFUSED}|(?:[都全各]|每个?(?:尺?码|颜?色))*(?<change>${CHANGED})))$`,
  ),
  new RegExp(`^${KEPT}(?:${PERSON}?[留要][着下]?|保留)[，,]${OTHERS}$`),
]
/** Nothing where it isn't certain who they are. */
export function tellOfOthers(text: string, page: Page): string | undefined {
  const said = KEEPING.map((pattern) => pattern.exec(text)?.groups).find(Boolean)
  // Of goods that leave, those that stay here are none of the document.
  if (!said || ((isTransfer(page) || isReturn(page)) && text.includes('留'))) return undefined
  // Where the others are refused, or not spoken of at all, no `change` was captured and 不要了 stands
  // in. "除了酒红，别的都打八折" brings its own: 打八折.
  const { kept: names = '', others, pieces, all, kind, change = '不要了' } = said
  const lines = kind ? findProduct({ kind: 'product', name: kind }, page) : linesOf(page)
  // "三条裙子只留背心裙" holds where the skirts come to three pieces; with another count the sentence is
  // left as it is.
  if (all && readNumber(all) !== countPieces(lines)) return undefined
  const piles = pilesOf(page).filter(({ line }) => lines.includes(line))
  // Looked up name by name, since a name that finds no pile has to be noticed below; once the
  // lists are flattened it would be lost.
  const named = names.split(/[和跟、]/).map((name) => findPiles(name, piles, page))
  const kept = named.flat()
  const gone = piles.filter((pile) => !kept.includes(pile))
  // 那 or 这 in place of a number counts as one piece. "另外两件都不要" needs exactly two pieces in the
  // piles that go.
  const isOther = pieces !== undefined && (readNumber(pieces) ?? 1) !== sumOf(gone)
  const isOfSeveral = THAT_ONE.test(names) && sumOf(kept) !== 1
  if (named.some(({ length }) => length === 0) || gone.length === 0 || isOther || isOfSeveral) {
    return undefined
  }
  // "只要黑的", of goods that stand there in grey, too, says nothing of those beside them.
  const isPartly = gone.some(({ line }) => kept.some((pile) => pile.line === line))
  // Goes on if the others were named outright, if only one product is in question, or if what is
  // kept takes its products whole.
  if (!others && isPartly && lines.length > 1) return undefined
  // A product that goes as a whole is called once, by its number. Of one that stays in part, each
  // pile that goes gets its own clause: grey kept, with black and white beside it, makes two.
  const texts = [...new Set(gone.map(({ line }) => line))].flatMap((line) => {
    const own = gone.filter((pile) => pile.line === line)
    const isWhole = own.length === piles.filter((pile) => pile.line === line).length
    const names = isWhole
      ? own.slice(0, 1).map(({ number }) => number)
      : own.map(({ called }) => called)
    return names.map((name) => name + change)
  })
  // One pile without a number is enough to say nothing, as its clause could name no product.
  return gone.every(({ number }) => number) ? texts.join('，') : undefined
}

/**
 * Either a count comes first and lands in `count`, or the sentence starts with 就拿 or the like and
 * `count` stays undefined. `keepThatOne` needs the difference where the name fits several pieces.
 */
const THAT_ENOUGH = new RegExp(
  `^([^，,。\\d]{1,6}?)??(?:[拿要]?([退调进])?(一${UNIT})就?(?:好|行|够|可以)了?[，,](?:就|只)?[拿要退调进]?|[就只][拿要](?=.*那))([^，,。\\d]{1,6}?)(?:的|的?[那这]${UNIT})(?=$|[，,])`,
)
/** "拿一条就好，藏青那条", and "就拿藏青那条" */
export function keepThatOne(text: string, page: Page): string {
  const [said = '', scope = '', verb = '要', count, name = ''] = THAT_ENOUGH.exec(text) ?? []
  const piles = pilesOf(page)
  const pieces = sumOf(findPiles(name, piles, page))
  // Nothing goes by that name, or nothing stands beside it: there is nothing to leave out.
  if (pieces === 0 || pieces === sumOf(piles)) return text
  if (pieces > 1 && !count) return text
  // "拿一条就好，藏青那条" becomes "只要藏青那件" where one such piece stands there, and "只要一条藏青的" where there are
  // more.
  return text.replace(said, `${scope}只${verb}${pieces > 1 ? `${count}${name}的` : `${name}那件`}`)
}

const ONLY_SIZE =
  /^([^，,。\d]{1,4}?)的?[就只][要拿](?:一[件条个套双])?((?:X*|\dX)[SML]|\d\d)码?的?$/i
/** "雾蓝的就要26": what stands there of it in other sizes goes, and the only piece becomes one. */
export function keepThatSize(text: string, page: Page): string | undefined {
  const [, name = '', size = ''] = ONLY_SIZE.exec(text) ?? []
  const named = findPiles(name, pilesOf(page), page).filter((pile) => pile.size)
  // The pattern ignores case, so a size said as "m" is raised before it is compared.
  const others = named.filter((pile) => pile.size !== size.toUpperCase())
  const [only, another] = named
  if (only && !another && only.quantity === 1) return `${only.called}换成${size}`
  // The size wanted has to stand there beside others. If it is missing altogether, dropping the
  // rest would leave nothing of that name.
  const isHeld = others.length > 0 && others.length < named.length
  return isHeld ? others.map(({ called }) => `${called}不要了`).join('，') : undefined
}

const ONLY_COUNTED =
  /^([^，,。\d]{1,4}?)的?[就只]要((?:X*|\dX)[SML]|\d\d)码?的?[，,][也就是]*([^，,。]+)$/i
/** "雾蓝只要M，一条", where it stands there in L */
export function keepCountedSize(text: string, page: Page): string | undefined {
  const [, name = '', size = '', count = ''] = ONLY_COUNTED.exec(text) ?? []
  const piles = pilesOf(page)
  const named = findPiles(name, piles, page).filter(({ color = '' }) => color.startsWith(name))
  const others = named.filter((pile) => pile.size !== size.toUpperCase())
  const [other] = others
  // Whether the product has piles that weren't named. If so, 只要 said of its number would take them
  // away, too, and the change is told pile by pile.
  const isBeside = piles.some((pile) => pile.line === other?.line && !named.includes(pile))
  if (!other || !new RegExp(`^${NUMBER}${UNIT}$`).test(count)) return undefined
  if (!isBeside) return `${other.number}只要${size}，${count}`
  const kept = `${other.number}${name}${size}`
  const gone = others.map(({ called }) => `${called}不要了`)
  return [
    ...gone,
    others.length < named.length ? `${kept}改成${count}` : `再加${kept}${count}`,
  ].join('，')
}

/** A sentence as wishes. This is where every word has to be used: what no form takes is given back, and nothing is done. */

import { isCalled } from '../words/words'
import { splitAtPauses } from './asides'
import { correct } from './corrections'
import { Cursor } from './cursor'
import { isPayment, readPrice } from './forms/amounts'
import { readChange } from './forms/changes'
import { readGoods, readProduct } from './forms/goods'
import { readSpecs } from './forms/groups'
import { readDue, readOwed, readPartner, readSetting } from './forms/settings'
import { amountOf, countAll, findNumber } from './plan/lines'
import { type Screen, textOf } from './plan/screen'
import { type GoodsWord, pricesOf, type Spoken, type Wish } from './wishes'

/** The first that can read on holds. */
const FORMS = [readDue, readOwed, readSetting, readPartner, joinLatePrice, readChange, readGoods]

/** `ends` says where each form had read all that it can, and `unread` what none of them takes. */
export function readWishes(screen: Screen) {
  const hasPacks = screen.shop.products.some(({ packRatio }) => packRatio)
  const spoken = screen.words.flatMap((word): readonly Spoken[] => {
    if (word.kind === 'unknown' || word.kind === 'particle') return []
    // A hand is one of each size, where it is no box.
    if (word.kind !== 'count' || word.unit !== '手' || hasPacks) return [word]
    const ofEach = { ...word, kind: 'each', axes: ['sizes'] } as const
    return [ofEach, { ...word, unit: '件' }]
  })
  const known = correct(namePaid(putPriceBehind(spoken.filter(isTelling), screen)))
  const c = new Cursor(nameTotals(joinNames(known, screen), screen), screen)
  const isOther = known.some((word) => word.kind === 'deed' && word.deed === 'remove')
  const wishes: Wish[] = []
  const ends: number[] = []
  while (c.next) {
    // "跟东街要两件" is no list.
    if (c.take('pause') ?? (c.isAtClause ? undefined : c.take('and'))) continue
    // "包拿掉，换26067", "袜子不要了，只要裙子"
    if (isOther && c.attempt(() => c.takeDeed('swap') && c.next?.kind === 'goods')) continue
    const readLeft = () => c.takeDeed('set') && (readProduct(c) ?? readSpecs(c)[0]) && c.isAtEnd
    if (isOther && c.attempt(readLeft)) continue
    let found: Wish | readonly Wish[] | undefined = c.take('value')
    for (const read of FORMS) found ??= c.attempt(() => read(c, wishes))
    if (!found) {
      const rest = c.restOfClause()
      return { wishes, ends, unread: textOf(screen, rest[0]?.from, rest.at(-1)?.to) }
    }
    wishes.push(...[found].flat())
    ends.push(c.end)
  }
  return { wishes, ends }
}

/** "26011两件，微信，一百六": behind a remark a price is what it is right behind the goods. */
function joinLatePrice(c: Cursor, wishes: Wish[]): readonly Wish[] | undefined {
  const goods = wishes.filter((wish) => wish.kind === 'goods').at(-1)
  const price = readPrice(c)
  const isOther = goods && !pricesOf(goods).some(({ role }) => role === price?.role)
  if (!price || !isOther || !c.isAtEnd) return undefined
  const at = wishes.indexOf(goods)
  // "便宜十块，189" says what all comes to then.
  const isRemark = (wish: Wish) =>
    wish.kind !== 'change' && !('value' in wish && Number(wish.value) > 0)
  if (!wishes.slice(at + 1).every(isRemark)) return undefined
  wishes[at] = { ...goods, prices: [...goods.prices, { ...price, isApart: true }] }
  return []
}

/** Not what says the same twice: "错了错了", "黑色、灰色两个颜色", nor "她是老顾客了". */
function isTelling(word: Spoken, at: number, words: readonly Spoken[]): boolean {
  const [before, next] = [words[at - 1], words[at + 1]]
  // "这件收240元", "26022那条碎花裙", "26037雾蓝M那件西装外套"
  const isNamed = next?.kind === 'control' || before?.kind === 'goods'
  if (word.kind === 'this' && (isNamed || (before && next?.kind === 'goods'))) return false
  // "黑色和灰色，都是M五件L五件"
  const isOfEach = before?.kind === 'color' && next?.kind === 'all' && words[at + 2]?.kind === 'is'
  // "先付，一百"
  const isAmount = isPayment(before) && /number|yuan/.test(next?.kind ?? '') && !words[at + 2]
  if (word.kind === 'pause' && (isOfEach || isAmount)) return false
  // "S码卖完了，一件都没有了", "送她了，不收钱"
  const isNone = (one?: Spoken) => one?.kind === 'gift' || (one?.kind === 'count' && !one.quantity)
  if (isNone(word) && before?.kind === 'pause' && isNone(words[at - 2])) return false
  // "她是老客户"
  if (word.kind === 'is') return next !== undefined && next.kind !== 'pause'
  // "张芳来换货", "26022粉色M拿来换", "来换货，换L"
  if (/换货|来换/.test(word.text)) return !/pause|deed/.test(next?.kind ?? 'pause')
  return !/gift|correction/.test(word.kind) || word.kind !== before?.kind
}

/** "八十块，26011黑色M一件", "十块一双的袜子拿五双", and "一百六两件" for "两件一百六" */
function putPriceBehind(words: readonly Spoken[], { lines }: Screen): readonly Spoken[] {
  const isMoney = ({ kind }: Spoken) => /^(?:yuan|number|percent)$/.test(kind)
  const end = words.findIndex((word) => !isMoney(word) && !/count|per/.test(word.kind))
  const [money, count, ...more] = words.slice(0, end < 0 ? undefined : end)
  if (!money || !isMoney(money) || more[0]) return words
  const isSum = count?.kind === 'count' && count.quantity > 1
  const price = isSum ? [count, money] : [money, ...(count ? [count] : [])]
  const behind = words.slice(price.length)
  const pause = { ...money, kind: 'pause' } as const
  const [goods = [], ...others] = splitAtPauses(behind).filter((clause) => clause[0])
  // "八十，再来一件26011": the price of what stands there
  const isOfListed = lines[0] !== undefined && goods.some(({ kind }) => kind === 'deed')
  const isNamed = goods.some(({ kind }) => kind === 'goods')
  if (isOfListed || !isNamed) return [...price, ...behind]
  return [goods, price, ...others].flatMap((clause) => [pause, ...clause])
}

/** "300微信，剩下的欠着" is "付300微信，剩下的欠着", and no price. */
function namePaid(words: readonly Spoken[]): readonly Spoken[] {
  const kinds = ['pause', ...words.map(({ kind }) => kind)]
  return words.flatMap((word, at) => {
    const told = kinds.slice(at, at + 8).join(' ')
    const isPaid =
      /^(?:pause|count) (number|yuan)( control| pause)* rest( number| yuan)? credit/.test(told)
    const paid = { ...word, text: '付', kind: 'control', field: '/paidAmount' } as const
    return isPaid ? [paid, word] : word
  })
}

/** Who counts all of them again says "两条两百八" of what they come to, and "两件都换L" of each. */
function nameTotals(words: readonly Spoken[], { lines }: Screen): readonly Spoken[] {
  let sum = countAll(lines)
  const due = amountOf(lines) || undefined
  return words.flatMap((word, index) => {
    const [before, next] = [words[index - 1], words[index + 1]]
    // "133收130", "一共860，给850", "微信，169"
    const isKnown = (one?: Spoken) => one && 'value' in one && one.value === due
    const isTold = words.slice(index + 1).some((one) => 'value' in one && !isKnown(one))
    if (word.kind === 'total' && isKnown(next) && isTold) return []
    const isLast = next ? /^[收给付]/.test(next.text) && isTold : before?.kind === 'pause'
    if (isKnown(word) && (isLast || (before?.kind === 'total' && isTold))) return []
    if (word.kind !== 'count') return word
    const isFirst = /pause|rest|total/.test(before?.kind ?? 'pause')
    // "28和29各一条，两条收三百", "一套收两百八"
    const isSum = word.quantity === sum || words.slice(0, index).some(({ kind }) => kind === 'each')
    const isAll = word.quantity > 1 ? isSum : word.unit === '套' && lines.length > 1
    sum += word.quantity
    // What the only goods cost, each or together, their usual price says.
    const isOnly = lines.length === 1 && word.quantity === countAll(lines)
    const money = isOnly ? /control/ : /yuan|number|control|role/
    const isSaid = [before, next].some((one) => /all|cue|total/.test(one?.kind ?? ''))
    if (!isFirst || !isAll || !(isSaid || money.test(next?.kind ?? ''))) return word
    return isSaid ? [] : { ...word, kind: 'total' }
  })
}

/** "26014手提包", "26040白色百褶裙", "两件衬衫，26012白色" and "拿个包，帆布的" name one product in two parts. */
function joinNames(words: readonly Spoken[], screen: Screen): readonly Spoken[] {
  const joined: Spoken[] = []
  for (const [index, word] of words.entries()) {
    const at = joined.map(({ kind }) => kind).lastIndexOf('goods')
    const goods = joined[at]
    const between = joined.slice(at + 1).map(({ kind }) => kind)
    const next = words[index + 1]
    // "送来的是26011", "到货了，是26011"
    if (word.kind === 'is' && next?.kind === 'goods' && screen.lines.length === 0) continue
    // "分店的T恤卖完了，给她们送26011"
    const isApart = /^pause(,deed)?$/.test(between.join())
    const whole = word.kind === 'goods' && goods?.kind === 'goods' && joinName(goods, word, screen)
    // "草编包卖了一个，26290", and not "包一个，26128"
    const known = whole && findNumber(whole.number, screen.shop)
    const isSame = known && isCalled(known, whole.name ?? '')
    const isCounted = isSame && /^(deed,)?count,pause$/.test(between.join())
    const isOpen = between.every((kind) => /color|size|number/.test(kind))
    if (whole && (isApart || isOpen || isCounted)) {
      joined.splice(at, isApart ? 2 : 1, { ...goods, ...whole, isApart, to: word.to })
    } else if (!goods && word.kind === 'goods' && /,all$/.test(between.join())) {
      // "黑色M两条，都是26064"
      joined.pop()
      joined.unshift(word)
    } else joined.push(word)
  }
  return joined
}

function joinName(goods: GoodsWord, word: Spoken<'goods'>, { shop }: Screen) {
  const { number = word.number, name = word.name } = goods
  if (!goods.number !== !word.number && !goods.name !== !word.name) return { number, name }
  const late = `${word.name}${name}`
  const isLate = !word.number && shop.products.some((each) => isCalled(each, late))
  return isLate ? { number, name: late } : undefined
}

/**
 * Speech recognisers write few commas: where a form has read all that it can, a clause ends. "26011黑色M两件26012白色一件微信" is
 * "26011黑色M两件，26012白色一件，微信", and is cut again as such.
 */

import { lastClause } from './asides'
import { sizesOf } from './cursor'
import { cutSentence } from './cut'
import type { Doubt, Screen } from './plan/screen'
import { readWishes } from './readWishes'
import { type Heard, isCounted, pricesOf, type Wish } from './wishes'

type Unread = Omit<Screen, 'words'>

export function cutClauses(text: string, screen: Unread): readonly Heard[] {
  const words = cutSentence(text, screen)
  // "一件不对是两件微信": what is corrected is said apart.
  const parted = words.map((word) =>
    word.kind === 'correction' ? ({ ...word, kind: 'pause' } as const) : word,
  )
  const { wishes, ends } = readWishes({ ...screen, words: parted })
  const begins = [...ends, ...findPriceOfAll(wishes, words, screen)].map((end) =>
    words.find((word) => word.from >= end && !isEnding(word)),
  )
  const write = (word: Heard, at: number) =>
    (begins.includes(word) && !isJoined(words, at) ? '，' : '') + partSize(words, at, screen)
  const written = words.map(write).join('')
  return written === text ? words : cutSentence(written, screen)
}

/** Recognisers write "黑色283条" for three in 28: what comes in sizes isn't counted without one, but for "一共283条". */
function partSize(words: readonly Heard[], at: number, screen: Unread): string {
  const { kind = '', text = '' } = words[at] ?? {}
  const size = kind === 'count' ? /^\d\d(?=[1-9]\d?\D)/.exec(text)?.[0] : undefined
  const isCounted = /size|total|pieces/.test(words[at - 1]?.kind ?? '')
  const isSize = size && !isCounted && sizesOf(words.slice(0, at), screen).includes(size)
  return isSize ? ` ${size}码${text.slice(2)}` : text
}

/** "一件的，微信", and "50定金，今天付清" */
const isEnding = ({ kind, text }: Heard) => kind === 'particle' && /[了的吧]$/.test(text)

/** "王霞要两件", "…，两件一共一百五", "26011和26012", "黑色S换M，灰色S也换M" */
function isJoined(words: readonly Heard[], at: number): boolean {
  const clause = lastClause(words.slice(0, at))
  const isBegun = clause.every(({ kind }) => /partner|count|correction/.test(kind))
  const isList = [words[at], clause.at(-1)].some((one) => /pause|and/.test(one?.kind ?? ''))
  const isTelling = ({ kind }: Heard) => kind !== 'particle'
  const [last, next] = [clause.filter(isTelling).at(-1), words.slice(at).find(isTelling)]
  // "200先交": beside money nobody may guess.
  const isGuess = next?.kind === 'unknown' && /yuan|number/.test(last?.kind ?? '')
  return isBegun || isList || isGuess || (next !== undefined && 'isSwap' in next)
}

/** "26011两件26012一件八十": of this one, or of all? It is asked about as behind a pause, and "一共两百" is of all. */
function findPriceOfAll(wishes: readonly Wish[], words: readonly Heard[], { lines }: Unread) {
  const goods = wishes.filter((wish) => wish.kind === 'goods')
  const percents = words.filter(
    ({ kind }, at) => kind === 'percent' && !/all|this/.test(words[at - 1]?.kind ?? ''),
  )
  const [price, another] = [...goods.flatMap(pricesOf), ...percents].reverse()
  if (!price) return []
  // "26011两件微信付了再加26012一件八十": of those that came since.
  const paid = wishes.filter((wish) => 'targetRef' in wish && wish.from < price.from).at(-1)
  const open = goods.filter(({ from }) => from > (paid?.from ?? -1))
  const isOfSeveral = open.length > 1 || open.some(({ groups }) => groups.length > 1)
  // "两件一共160灰色一件" has the price of two.
  const isLast = !words.some(({ kind, from }) => from > price.to && /goods|color|size/.test(kind))
  // "黑色M两件一共150灰色L五件一共400": each has its own.
  const [isTotal, isOwn] = [price, another].map((one) => one && 'of' in one && one.of === 'all')
  const isOnly = !another && !words.some(({ kind }) => kind === 'pause')
  // "T恤一共一百五", of those that stand there
  const isBrought = goods.some((wish) => wish.deed || isCounted(wish))
  const isOfAll = isOfSeveral
    ? (isTotal && !isOwn) || isOnly
    : isTotal && lines[0] && (isBrought || another)
  return isLast && isOfAll ? [price.from] : []
}

const OF_MONEY = /^(?:control|credit|percent|yuan|number|total|role|partner)$/

/** "备注周六来拿微信": nobody knows where a remark ends that was spoken without a pause. */
export function askOfRemark(screen: Screen): Doubt | undefined {
  const remark = screen.words.at(-1)
  if (remark?.kind !== 'value' || remark.text.includes('，')) return undefined
  const noted = `${remark.value}`
  const words = cutSentence(noted, screen)
  const known = words.slice(words.map(({ kind }) => kind).lastIndexOf('unknown') + 1)
  const money = known.find(({ kind, from }) => from > 0 && OF_MONEY.test(kind))
  if (!money) return undefined
  const rest = noted.slice(money.from)
  const from = remark.to - rest.length
  const question = `“${rest}”也记在备注里吗？`
  return { question, words: [`，${rest}`, `${rest}，`], from, to: remark.to }
}

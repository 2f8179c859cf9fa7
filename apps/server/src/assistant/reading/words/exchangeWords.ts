/** What people say on an exchange only: what came back, and what is taken for it. */

import type { Page } from '../page'
import { splitClauses } from '../parts/clauses'
import { clauseBefore, clauseBehind, isDeed } from '../parts/state'
import { countPieces } from '../plans/held'
import type { ProductLine } from '../plans/lines'
import { meaning } from '../settled/joinProducts'
import { SPEC_ONLY } from './amounts'
import { DIFFERENCES, readPaidBy, WHO } from './differenceWords'
import { NUMBER, UNIT } from './spokenNumbers'
import { build, KNOWN, readPattern, readTable, type WordReader } from './tokens'
import type { Deed, ScreenWord, SpokenWord } from './vocabulary'

export function readExchangeWords({
  context: { productLines = [] },
}: Page): WordReader<ScreenWord> {
  const isTaken = productLines.some(({ collectionRef }) => collectionRef === 'salesExchangeOut')
  // Where two were brought back, one that is kept would have to go.
  const back = productLines.filter(({ collectionRef }) => collectionRef === 'salesExchangeReturn')
  const isOneBack = countPieces(back) === 1
  const readers = [
    ...DIFFERENCES,
    readMoved,
    readWhich,
    readPaidBy,
    readDescribed,
    readChosen,
    readTakenBefore,
    readTurned,
    readRefunded,
    readPriceAhead,
    readUnwanted(productLines),
    ...(isTaken ? [readEven, readOfThese] : [readNothingTaken, readRefundOnly, readBehindAmount]),
    ...(isOneBack ? [readKept, readReally] : isTaken ? [] : [readStaying, readOther, readSomeOnly]),
  ]
  return (text, at) => readers.flatMap((read) => read(text, at))
}

/** "26053灰色M不要了，换26029": where it doesn't stand there, it was brought back. */
function readUnwanted(lines: readonly ProductLine[]): WordReader<ScreenWord> {
  return readPattern(/不要了?(?=[，,][她他就]*换)/, KNOWN - 2, ({ input, index }) => {
    const [, number] = /(\d{4,})[^，。,；;]*$/.exec(input.slice(0, index)) ?? []
    const isListed = lines.some(({ label = '' }) => label.includes(number ?? ''))
    return number && !isListed ? { kind: 'deed', deed: 'giveBack' } : undefined
  })
}

/** "换条贵点的，26040灰色M", and "挑了同价的26032": what these are says the name. */
const readDescribed = readPattern<ScreenWord>(
  /(?:[贵好新厚薄长短]|便宜)(?:一?点儿?|些)?的|(?:同|一样)(?:价钱|价格|价)的(?!$|[，。,；;！!])/,
  KNOWN - 2,
  () => ({ kind: 'filler' }),
)
/** "另外那件她不退了" is one of them. */
const readOther = readPattern<ScreenWord>(
  /另外?的?[那一]?([件条个双])(?=[^，。,]*(?:留|不退|不换|别退))/,
  KNOWN - 2,
  ([, unit = '']) => ({ kind: 'count', quantity: 1, unit }),
)
/** "就换一条，另一条她留着" */
const readSomeOnly = readPattern<ScreenWord>(
  new RegExp(`[就只][换退]${NUMBER}${UNIT}(?=[，,]另[^，。,]*(?:留|不退|不换|别退))`),
  KNOWN - 2,
  () => ({ kind: 'filler' }),
)
/** "裙子她留着，不退", where others are brought back, too */
const readStaying = readPattern<ScreenWord>(
  new RegExp(
    `(?:${WHO}|自己|就|都|先|还是)*(?:留着|留下|不退|别退|(?<=[^，。,；;！!])不换)(?:自己)?[穿用]?了?(?=$|[，。,；;！!])`,
  ),
  KNOWN - 2,
  () => ({ kind: 'deed', deed: 'remove' }),
)
/** "进来26006黑色M一件，出去26018藏青M一件" */
const readMoved = readTable<ScreenWord>([
  [{ kind: 'deed', deed: 'giveBack' }, '收回 收回来 收回来了 进来'],
  [{ kind: 'deed', deed: 'giveBack' }, '拿来换 拿来退 来换 来退'],
  [{ kind: 'deed', deed: 'takeOut' }, '出去'],
  [{ kind: 'filler' }, build('上次|上回|上趟', '|买的|拿的', '|那个|那件|那条')],
])
/** "退回来的是雾蓝27", of the only piece that came back: it is written wrong there. */
const readReally = readPattern<ScreenWord>(
  new RegExp(`(?:(?<=退回)来的|(?<=退)的那[件条个双])(?:其实|应该)*是(?=${SPEC_ONLY})`, 'i'),
  KNOWN - 2,
  () => ({ kind: 'deed', deed: 'set' }),
)
/** "按两百二退" */
const readBehindAmount = readPattern<ScreenWord>(
  new RegExp(`(?<=按${NUMBER}(?:块钱?|元)?)退(?:的|吧)?(?=$|[，。,；;！!])`),
  KNOWN - 1,
  () => ({ kind: 'filler' }),
)

/** "三百退的，四百拿的": each of them a price, and of which goods stands on the screen only. */
const readPriceAhead = readPattern<ScreenWord>(
  new RegExp(`(?<=(?:^|[，,])${NUMBER}(?:块钱?|元)?)[退拿换买](?:走|回来?)?的(?=$|[，。,；;！!])`),
  KNOWN - 2,
  () => ({ kind: 'unclear' }),
)

const readEven = readPattern<ScreenWord>(
  /价钱?格?(?:都|正好|刚好)*一样的?|(?:[两三]?[件条个]|都)*一样的?价钱?格?|(?:还是)?一件换一件|一换一/,
  KNOWN - 1,
  ([said]) =>
    said.includes('换')
      ? { kind: 'filler', says: 'enough' }
      : { kind: 'difference', side: 'either', yuan: 0 },
)
/** "看中26026", and "29也紧，改30": who brings goods back wants these instead. */
const readChosen = readPattern<ScreenWord>(
  /(?<=[，,])改(?=(?:X*|\dX)[SML]码?$|\d\d码?$)|(?:[又还也再]?(?:看[中上]|相中|[挑选]中?|想要)了?|[改想](?:拿|要|换|买|选|挑)成?|调换?成?(?=[个件条]))(?!的)/,
  KNOWN - 1,
  () => ({ kind: 'deed', deed: 'takeOut' }),
)
/** "新拿的这件两百九", and "那倒过来了，她补十九" */
const readTakenBefore = readPattern<ScreenWord>(
  /(?:新|刚|她|后来)*[拿换挑选买][走出中]?的(?=[这那][件条个])|新的(?=[要换])|新(?:[拿换挑选买]的)?(?=[^，。,；;\d]{0,3}[裤裙包鞋衣衫恤服套褂袄])/,
  KNOWN - 1,
  () => ({ kind: 'deed', deed: 'takeOut' }),
)
/** "拿的是两件", and "退的是26009": whichever list is shown */
const readWhich = readPattern<ScreenWord>(
  new RegExp(
    `(?<=^|[，。,；;！!])(?:(退)(?:回来?)?的(?:其实|应该)*是(?!${SPEC_ONLY})|(?:拿|换|要)(?:走|出去?)?的(?:其实|应该)*是)`,
    'i',
  ),
  KNOWN - 2,
  ([, way]) => ({ kind: 'deed', deed: way ? 'giveBack' : 'takeOut' }),
)
const readTurned = readPattern<ScreenWord>(/[那就]*[倒反]过来了?(?=[，,])/, KNOWN - 1, () => ({
  kind: 'filler',
}))
/** "其中一件要雾蓝", of those that are taken */
const readOfThese = readPattern<ScreenWord>(
  new RegExp(`(?:其中|里[头面])(?:有|的)?(?=${NUMBER}${UNIT})`),
  KNOWN - 1,
  () => ({ kind: 'filler' }),
)
const readNothingTaken = readTable<ScreenWord>([
  [
    { kind: 'filler', says: 'enough' },
    '不换了 不换 没货换 没货换了 没码换 没码换了 没得换 没得换了',
  ],
])
/** "她要退钱" */
const readRefundOnly = readPattern<ScreenWord>(
  new RegExp(`(?<=^)(?:${WHO}|直接|要|想|说|就|还是)*退[钱款]了?(?=吧?$|[。！!])`),
  KNOWN - 2,
  () => ({ kind: 'filler', says: 'enough' }),
)
/** "一件换L，一件退钱": nothing is taken instead of that one. */
const readRefunded = readPattern<ScreenWord>(
  new RegExp(
    `(?:另外?|剩下)?的?${NUMBER}${UNIT}(?:直接|就|都|给|只|${WHO})*退(?:[钱款]|现金|掉)了?`,
  ),
  KNOWN - 1,
  () => ({ kind: 'filler', says: 'enough' }),
)
/** "另一件她留着穿" */
const readKept = readPattern<ScreenWord>(
  /另外?[一两]?[件条个][她他]?(?:自己)?留着?穿?了?/,
  KNOWN - 1,
  () => ({ kind: 'filler', says: 'enough' }),
)

/** "大一号" and "给她29的": who brings something back wants that instead. */
export function swapUnsaid(words: readonly SpokenWord[]): readonly SpokenWord[] {
  if (isOneDescribed(words)) return describeTaken(words)
  return words.flatMap((word, at) => {
    const isGiven = /^给[她他您]/.test(word.text) && clauseBehind({ words, at }).some(isNaming)
    const clause = [...clauseBefore({ words, at }), ...clauseBehind({ words, at })]
    const isSaid = clause.some(({ kind, text }) => kind === 'deed' || /^给[她他您]/.test(text))
    return (isGiven || isBeside(word)) && !isSaid ? [takeOutAt(word), word] : [word]
  })
}

function takeOutAt({ from }: SpokenWord): SpokenWord {
  return { kind: 'deed', deed: 'takeOut', text: '', from, to: from }
}

/** "大一号": told by the one that came back */
function isBeside({ kind, text }: SpokenWord): boolean {
  return kind === 'size' && /^[大小][一两]/.test(text)
}

const DESCRIBING: readonly SpokenWord['kind'][] = ['color', 'size', 'axis', 'product', 'filler']

/** "换成粉色的，大一号", and "裤子换大一码的，颜色要雾蓝": one colour and one size, of one that is taken. */
function isOneDescribed(words: readonly SpokenWord[]): boolean {
  const countOf = (kind: SpokenWord['kind']) => words.filter((word) => word.kind === kind).length
  const isOne = countOf('color') === 1 && countOf('size') === 1 && countOf('product') < 2
  const [first = [], ...others] = splitClauses(words).filter((clause) => clause.some(isNaming))
  // "换件大一号的，颜色要鹅黄"
  const isOneCounted = countOf('count') < 2
  const isPlain = words.every((word) => {
    const isCount = isOneCounted && word.kind === 'count' && word.quantity === 1
    const isSpoken = word.kind === 'pause' || DESCRIBING.includes(word.kind)
    return isCount || isSpoken || isDeed(word, ...TAKING)
  })
  const isAsked = first.some((word) => isDeed(word, ...TAKING))
  const isUnsaid = !words.some(({ kind }) => kind === 'deed') && words.some(isBeside)
  return isOne && others.length > 0 && isPlain && (isAsked || isUnsaid)
}
const TAKING: readonly Deed[] = ['takeOut', 'set', 'add']

/** What is said behind the first clause tells the rest of it. */
function describeTaken(words: readonly SpokenWord[]): readonly SpokenWord[] {
  const first = words.findIndex(({ kind }) => kind === 'deed')
  const told = words.map((word, at) => {
    const isAgain = word.kind === 'axis' || (word.kind === 'deed' && at > first)
    return isAgain ? meaning(word, { kind: 'filler' }) : word
  })
  const [start] = words
  return first < 0 && start ? [takeOutAt(start), ...told] : told
}

function isNaming({ kind }: SpokenWord): boolean {
  return kind === 'color' || kind === 'size' || kind === 'product'
}

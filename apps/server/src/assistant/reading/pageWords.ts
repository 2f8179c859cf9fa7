/** What people say on one screen only, or mean otherwise there than elsewhere. */

import { readExchangeWords, swapUnsaid } from './exchangeWords'
import { meaning } from './joinProducts'
import { isExchange, isStocktake, isTransfer, type Page } from './page'
import { isLowered } from './plans/held'
import type { ProductLine } from './plans/lines'
import { compareSizes, sizeBeside } from './specs'
import { NUMBER, readNumber, UNIT } from './spokenNumbers'
import { isDeed, isSaid } from './state'
import { KNOWN, readPattern, readTable, type WordReader, type WordTable } from './tokens'
import type { ScreenWord, SpokenWord } from './vocabulary'

/** Of goods that are to leave the shop, some stay: "留三件". */
const STAYING: WordTable<ScreenWord> = [
  [{ kind: 'dearer', sign: -1 }, '留 拿出来 拿出 取出 取出来'],
  [
    { kind: 'deed', deed: 'remove' },
    '留着 留下 全留下 都留下 不调 不退 不送了 不带了 先不送 先不送了 先不带了 先不调 先不调了 先不退',
  ],
  [
    { kind: 'filler', says: 'enough' },
    '剩下的留店里 其他的留店里 其余的留店里 剩下的留着 其他的留着 按进价退 按进货价退',
  ],
  [
    { kind: 'filler' },
    '能卖 还能卖 还卖得掉 卖得掉 在店里 在这里 不用全退 不用全部退 不用都退 次品 残次品 瑕疵品',
  ],
]
/** A stocktake counts what others only state. */
const REALLY: WordTable<ScreenWord> = [
  [{ kind: 'filler', says: 'inAll' }, '实际 实际就 实际是 实际只有 实际就是'],
]
const FORGOTTEN: WordTable<ScreenWord> = [[{ kind: 'deed', deed: 'more' }, '漏了 漏数了 数漏了']]

export function readPageWords(page: Page): WordReader<ScreenWord> {
  const { productLines = [] } = page.context
  const isLeaving = isTransfer(page) || 'supplierId' in page.context
  const readWords = readTable([
    ...(isLeaving ? STAYING : []),
    ...(isStocktake(page) ? FORGOTTEN : REALLY),
    ...readRelativeSizes(productLines),
  ])
  const readers = [
    readWords,
    readByCount,
    ...(productLines.length > 1 ? [readOutfit] : []),
    ...(isExchange(page)
      ? [readExchangeWords(page)]
      : [readSome, readSomeSwapped, ...(isStocktake(page) ? [] : [readThat, readThatWanted])]),
    ...(isExchange(page) ? [] : [readChange]),
    ...(isLeaving ? [readSetOff, readBehindAmount, readOthersLeft(page), readHalf(page)] : []),
    ...(isStocktake(page) ? [readBooks, readStanding] : []),
    // A price that is the same again would hide what was taken off the whole.
    ...(isLowered(page) || isExchange(page) ? [] : [readSamePrice]),
  ]
  return (text, at) => readers.flatMap((read) => read(text, at))
}

const AMOUNT = `(${NUMBER})(?:块钱?|元)?(?!${UNIT}|折)`
/** "退一半", of the only goods that stand there */
function readHalf({ context: { productLines = [] } }: Page): WordReader<ScreenWord> {
  const [line, another] = productLines
  const half = another ? 0 : (line?.quantity ?? 0) / 2
  return readPattern(/一半/, KNOWN, () => {
    return half > 0 && Number.isInteger(half)
      ? { kind: 'count', quantity: half, unit: '件' }
      : undefined
  })
}

const END = '(?=$|[，。,；;！!])'
const readSamePrice = readPattern<ScreenWord>(
  /(?:价格|价钱|价|钱)都?一样的?|(?:一样|同样|原来)的?(?:价格|价钱?)/,
  KNOWN,
  () => ({ kind: 'filler', says: 'enough' }),
)
/** "钱从下次货款里扣": nothing is paid now. */
const readSetOff = readPattern<ScreenWord>(
  new RegExp(`(?:钱|货款)?[就都]?从[^，。,；;！!]{0,6}[款账]里?[扣抵]掉?${END}`),
  KNOWN - 1,
  () => ({ kind: 'filler', says: 'enough' }),
)
/** "只退两件，另外两件还能卖", and "留一件，其他发走". Where no more than two stand, the other two are gone already. */
function readOthersLeft({ context: { productLines = [] } }: Page): WordReader<ScreenWord> {
  const pieces = productLines.reduce((sum, { quantity = 0 }) => sum + quantity, 0)
  return readPattern(OTHERS_LEFT, KNOWN - 1, ({ input, index, 1: count }) => {
    const isBehind = /[，,]/.test(input.charAt(index - 1))
    const isGone = pieces > 0 && readNumber(count) === pieces
    return isBehind || isGone ? { kind: 'filler', says: 'enough' } : undefined
  })
}
const OTHERS_LEFT = new RegExp(
  `(?:(?:另外?|剩下|那)(${NUMBER})?${UNIT}(?:还|都|先)*(?:能卖|卖得掉|留着卖?|留下|留店里|不[退调发])|(?:其[他它余]|剩下|另外|余下)的?(?:都|全|就|先)*(?:[发送调]走?|留着?卖?|留下|留店里))了?${END}`,
)
/** "系统里是九件，实际七件", and "第二排架子": neither was counted. */
const readBooks = readPattern<ScreenWord>(
  new RegExp(
    `(?:系统|电脑|账[面上])里?面?(?:上|是|有|写|显示)*${NUMBER}${UNIT}[，,]?|第${NUMBER}[排层格箱](?:货?架子?|柜子?)?`,
  ),
  KNOWN - 1,
  () => ({ kind: 'filler' }),
)
/** "一套四百", of a jacket and a shirt */
const readOutfit = readPattern<ScreenWord>(new RegExp(`一套(?=${AMOUNT})`), KNOWN - 1, () => ({
  kind: 'total',
}))
const STANDING = /^还(?:有|.?着)$/
const readStanding = readPattern<ScreenWord>(
  new RegExp(`(?<=^[^，。,]*)还.?着(?=${NUMBER}${UNIT})`),
  KNOWN - 1,
  () => ({ kind: 'deed', deed: 'more' }),
)
/** "按三十退" */
const readBehindAmount = readPattern<ScreenWord>(
  new RegExp(`(?<=按${NUMBER}块?)退${END}`),
  KNOWN - 1,
  () => ({ kind: 'filler' }),
)
/** "按十八件算": so many in all. */
const readByCount = readPattern<ScreenWord>(
  new RegExp(`按(?=${NUMBER}${UNIT}算?${END})`),
  KNOWN - 2,
  () => ({ kind: 'filler', says: 'inAll' }),
)
const OF_SEVERAL = `(?:其中|${NUMBER}${UNIT}里[头面]?|里[头面]?)(?:有|混了)?(?=${NUMBER}${UNIT}`
/** "其中一件要L", and "七件里头有两件是L": they are swapped. */
const readSome = readPattern<ScreenWord>(new RegExp(`${OF_SEVERAL})`), KNOWN - 1, () => ({
  kind: 'deed',
  deed: 'takeOut',
}))
/** "那件要L" is one of those that stand there, in another size. */
const WANTED = `要[^，。,；;\\d]{0,4}[SML码号色红黑白蓝绿黄灰紫粉棕杏]的?吧?${END}`
const readThat = readPattern<ScreenWord>(
  new RegExp(`[那这]([件条双套])(?=${WANTED})`, 'i'),
  KNOWN - 1,
  ([, unit = '']) => ({ kind: 'count', quantity: 1, unit }),
)
const readThatWanted = readPattern<ScreenWord>(
  new RegExp(`(?<=[那这][件条双套])要(?=${WANTED.slice(1)})`, 'i'),
  KNOWN - 1,
  () => ({ kind: 'deed', deed: 'set' }),
)
/** "三件里面有一件换成L" says so itself. */
const readSomeSwapped = readPattern<ScreenWord>(
  new RegExp(`${OF_SEVERAL}要?[换改变])`),
  KNOWN - 2,
  () => ({ kind: 'filler' }),
)

/** "大的那件", of two sizes that stand there */
function readRelativeSizes(lines: readonly ProductLine[]): WordTable<ScreenWord> {
  const sizes = [
    ...new Set(lines.flatMap(({ cells = [] }) => cells.map((cell) => cell.axis2Value))),
  ]
  const [small, large] = sizes.sort(compareSizes)
  if (small && !large) {
    const [smaller, larger] = [sizeBeside(small, -1), sizeBeside(small, 1)]
    return [
      [
        { kind: 'size', values: larger },
        larger[0] ? '大一号 大一号的 大一码 大一码的 大一个码' : '',
      ],
      [
        { kind: 'size', values: smaller },
        smaller[0] ? '小一号 小一号的 小一码 小一码的 小一个码' : '',
      ],
    ]
  }
  if (!small || !large || sizes.length > 2) return []
  return [
    [{ kind: 'size', values: [small] }, '小的那件 小的那条 小的那个 小的'],
    [{ kind: 'size', values: [large] }, '大的那件 大的那条 大的那个 大的'],
  ]
}

/** "找她二十", behind what she has handed over */
const readChange = readPattern<ScreenWord>(
  new RegExp(`找(?:零|[她他您]|客人)?${AMOUNT}`),
  KNOWN - 1,
  () => ({ kind: 'filler', says: 'enough' }),
)

export function settleOnPage(words: readonly SpokenWord[], page: Page): readonly SpokenWord[] {
  if (isStocktake(page)) {
    return words.map((word, index) => {
      return addToCount(word, words[index - 1], words.slice(index + 1))
    })
  }
  return isExchange(page) ? swapUnsaid(words) : countAheadOfSwap(words)
}

/** Above it, it is rather a number of goods. */
const MOST_ADDED = 100
const PLACE = /仓库|橱窗|架上|箱子里|店里|那边|这边/

/** "仓库还有五件", and "橱窗里两件", beside those that were counted on the shelf */
function addToCount(
  word: SpokenWord,
  before: SpokenWord | undefined,
  behind: readonly SpokenWord[],
): SpokenWord {
  // "加一", and "再加一"
  if (word.kind === 'number' && isDeed(before, 'add', 'more') && word.value < MOST_ADDED) {
    return meaning(word, { kind: 'count', quantity: word.value, unit: '件' })
  }
  const [count, next] = behind.filter(isSaid)
  // "模特身上还穿着一件"
  const isWhere = word.kind === 'unknown' && !before && /[上下里中边]$/.test(word.text)
  if (isWhere && STANDING.test(behind[0]?.text ?? '')) return meaning(word, { kind: 'filler' })
  const isPlace = PLACE.test(word.text) && (!before || before.kind === 'pause')
  // "卖了一件" says what has gone, and not what is there.
  const isMoved = isDeed(word, 'sell', 'add') && /[卖拿买带]/.test(word.text)
  if (isMoved) return meaning(word, { kind: 'unknown' })
  const isMore =
    (word.text === '还有' || isPlace) && count?.kind === 'count' && (!next || next.kind === 'pause')
  return isMore ? meaning(word, { kind: 'deed', deed: 'more' }) : word
}

/** "换一件L的" is "一件换L的", where nothing can be brought back. */
function countAheadOfSwap(words: readonly SpokenWord[]): readonly SpokenWord[] {
  const ordered = [...words]
  for (const [index, word] of words.entries()) {
    const [next, ...others] = words.slice(index + 1)
    const behind = others.find((each) => isSaid(each) && !isDeed(each, 'add'))
    const isOfSpec = behind?.kind === 'color' || behind?.kind === 'size'
    if (!isDeed(word, 'takeOut') || next?.kind !== 'count' || !isOfSpec) continue
    // "一件小了，换一件L的"
    const isRepeated = words.slice(0, index).some((each) => {
      return each.kind === 'count' && each.quantity === next.quantity
    })
    ordered.splice(index, 2, isRepeated ? meaning(next, { kind: 'filler' }) : next, word)
    for (let at = index + 2; ordered[at] && ordered[at] !== behind; at += 1) {
      const between = ordered[at]
      if (between) ordered[at] = meaning(between, { kind: 'filler' })
    }
  }
  return ordered
}

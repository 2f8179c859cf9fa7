/** What people say on one screen only, or mean otherwise there than elsewhere. */

import { isExchange, isPurchase, isReturn, isStocktake, isTransfer, type Page } from '../page'
import { isDeed, isSaid } from '../parts/state'
import { countPieces, isLowered } from '../plans/held'
import type { ProductLine } from '../plans/lines'
import { pilesOf } from '../plans/piles'
import { meaning } from '../settled/joinProducts'
import { END, FILLER, money, TOTAL } from './amounts'
import { readExchangeWords, swapUnsaid } from './exchangeWords'
import { readLeavingWords, withoutDebt } from './leavingWords'
import { PURCHASE_WORDS } from './purchaseWords'
import { readSomeOfThem } from './someOfThem'
import { compareSizes, sizeBeside } from './specs'
import { NUMBER, PIECES, readNumber, UNIT } from './spokenNumbers'
import { addToCounts, STOCKTAKE_WORDS } from './stocktakeWords'
import { build, KNOWN, readPattern, readTable, type WordReader, type WordTable } from './tokens'
import type { ScreenWord, SpokenWord } from './vocabulary'

/** A stocktake counts what others only state. */
const REALLY: WordTable<ScreenWord> = [
  [{ kind: 'filler', says: 'inAll' }, '实际 实际就 实际是 实际只有 实际就是'],
]
/** "T恤留一件", of what is sold or bought */
const readKept = readPattern<ScreenWord>(
  new RegExp(`(?<![给帮替].{0,3})留(?=${NUMBER}${UNIT}${END})`),
  KNOWN - 2,
  () => ({
    kind: 'filler',
    says: 'inAll',
  }),
)
/** Of goods that are to be sold or bought, they are wanted. */
const KEPT: WordTable<ScreenWord> = [
  [
    { kind: 'filler', says: 'enough' },
    '留着 留下 留下来 都留着 都留下 保留 包起来 包好 打包 装起来',
  ],
]

/** "白色的退掉", of what isn't sold yet */
const LEFT_HERE: WordTable<ScreenWord> = [[{ kind: 'deed', deed: 'remove' }, '退掉 退了']]

export function readPageWords(page: Page): WordReader<ScreenWord> {
  const { productLines = [] } = page.context
  const isLeaving = isTransfer(page) || isReturn(page)
  const readWords = readTable([
    ...(isLeaving || isExchange(page) || isStocktake(page) ? [] : KEPT),
    ...(page.toolNames.includes('addSalesProduct') ? LEFT_HERE : []),
    ...(isStocktake(page) ? [] : REALLY),
    ...readRelativeSizes(productLines),
  ])
  const readers = [
    readWords,
    ...readSomeOfThem(page),
    readByCount,
    readFitting,
    ...(isPurchase(page) ? [readAllCame] : []),
    ...(isLeaving || isExchange(page) || isStocktake(page) ? [] : [readKept]),
    readRaised(productLines),
    readTooFew,
    readNumberedSize,
    readSizeIs,
    readAllOfThese(page),
    ...readAllAre(page),
    ...(productLines.length === 0 && !isExchange(page) ? [readInstead] : []),
    readMiscounted,
    ...(isPurchase(page) ? PURCHASE_WORDS : []),
    ...(isPurchase(page) || isStocktake(page) ? [] : [readTooMany]),
    readPaper,
    ...(productLines.length === 1 && (productLines[0]?.cells?.length ?? 0) > 1
      ? [readOnlyWanted]
      : []),
    readNotOnly(productLines),
    ...(productLines.length > 1 ? [readOutfit] : [readAbove, readAllSwapped]),
    ...(isExchange(page)
      ? [readExchangeWords(page)]
      : [readSome, readSomeSwapped, ...(isStocktake(page) ? [] : [readThat, readThatWanted])]),
    ...(isExchange(page) ? [] : [readChange]),
    ...(isLeaving ? readLeavingWords(page) : []),
    ...(isStocktake(page) ? STOCKTAKE_WORDS : []),
    // A price that is the same again would hide what was taken off the whole.
    ...(isLowered(page) || isExchange(page) ? [] : [readSamePrice]),
  ]
  return (text, at) => readers.flatMap((read) => read(text, at))
}

const AMOUNT = `(${NUMBER})(?:块钱?|元)?(?!${UNIT}|折)`
/** "帮我开个退货单，26029六件", and "小票上是26019": that is what the screen is for. */
const readPaper = readPattern<ScreenWord>(
  /(?<=^|[，。,；;！!])(?:帮我?|给我|麻烦)*[开做写记][个张]?(?:进货|采购|销售)?(?:退货|调拨|盘点|换货|退换货?|进货)单子?(?=[，,])|小票(?:上(?:写的)?是?|(?:写的)?是|(?=\d))|有个?(?=客人|顾客)/,
  KNOWN - 2,
  () => ({ kind: 'filler' }),
)
/** "四条不够，改六条", and "焦糖不够，只给一件": what holds is said behind it. */
const readTooFew = readPattern<ScreenWord>(
  new RegExp(`(?:${NUMBER}${UNIT})?(?:都|还|也|有点)?不(?:太|大)?够(?:了|卖|分)?(?=[，,])`),
  KNOWN - 2,
  () => ({ kind: 'filler' }),
)
/** "码数30的两条": neither pieces nor money */
const readNumberedSize = readPattern<ScreenWord>(
  /(?:尺码|码数|尺寸)(\d\d)码?(?![\d.])/,
  KNOWN - 1,
  ([, size = '']) => ({ kind: 'size', values: [size] }),
)
/** "码数应该是30", of one that stands there in another */
const readSizeIs = readPattern<ScreenWord>(
  new RegExp(`(?:尺码|码数|尺寸)(?:应该|就)*(?:是|要)(?=\\d\\d码?${END})`),
  KNOWN - 2,
  () => ({ kind: 'deed', deed: 'set' }),
)
/** "多写了两件，是四件": it is as many as stand behind it. */
const readMiscounted = readPattern<ScreenWord>(
  new RegExp(
    `[多少漏](?:[写记报数说扫输打点算]了?)(?:${NUMBER}${UNIT})?(?=[，,](?:(?:应该|其实|实际|就|只)*是${NUMBER}|${NUMBER}${UNIT}?$))`,
  ),
  KNOWN - 2,
  () => ({ kind: 'filler' }),
)
/** "多了一件", of goods that leave the shop; of a delivery, more may have come. */
const readTooMany = readPattern<ScreenWord>(
  new RegExp(`多(?:[了出]来?|退了)(?=${NUMBER}${UNIT}[^，。,；;]{0,5}${END})`),
  KNOWN - 2,
  () => ({ kind: 'deed', deed: 'remove' }),
)
const readSamePrice = readPattern<ScreenWord>(
  /(?:价格|价钱|价|钱|折扣)[都也]?(?:一样|相同)的?|(?:一样|同样|原来)的?(?:价格|价钱?)/,
  KNOWN,
  () => ({ kind: 'filler', says: 'enough' }),
)
/** "一套四百", of a jacket and a shirt */
const readOutfit = money(`一套(?=${AMOUNT})`, TOTAL)
/** "上面的改成2XL", of the only goods there */
const readAbove = readPattern<ScreenWord>(
  /(?:上面|前面)的?(?:那?[件条个行款])?/,
  KNOWN - 1,
  () => ({ kind: 'filler' }),
)
/** "全部换L吧" */
const readAllSwapped = readPattern<ScreenWord>(/(?:全部?|都|统统)+(?=换)/, KNOWN - 1, () => ({
  kind: 'filler',
}))
/** "M四件改成五件", and "四个加到六个" where there are four: the second count holds. */
function readRaised(lines: readonly ProductLine[]): WordReader<ScreenWord> {
  return readPattern(
    new RegExp(`(${NUMBER})${UNIT}(?=(?:[加补添凑减改变][到成为]|改)${NUMBER}${UNIT})`),
    KNOWN - 2,
    ({ input, index, 1: said }) => {
      const isNamed = /[^，。,；;！!]$/.test(input.slice(0, index))
      const isWhole = lines.length === 1 && readNumber(said) === countPieces(lines)
      return isNamed || isWhole ? { kind: 'filler' } : undefined
    },
  )
}
/** "酒红的换S，鹅黄的刚好": the yellow one stays. */
const readFitting = readPattern<ScreenWord>(new RegExp(`[刚正]好的?${END}`), KNOWN - 1, () => ({
  kind: 'filler',
  says: 'enough',
}))
/** "鹅黄的来齐了" says nothing of the money. */
const readAllCame = readPattern<ScreenWord>(
  new RegExp(`(?<![钱款付给结交都全收])(?:货|都|全)*[来到送发收]?齐了${END}`),
  KNOWN - 3,
  () => ({ kind: 'filler', says: 'enough' }),
)
/** "按十八件算": so many in all. */
const readByCount = readPattern<ScreenWord>(
  new RegExp(`[按算](?=${NUMBER}${UNIT}[算给付收结]?${END})`),
  KNOWN - 2,
  () => ({ kind: 'filler', says: 'inAll' }),
)
/** "这三件是2XL", of three: all of them. */
function readAllOfThese(page: Page): WordReader<ScreenWord> {
  const { productLines = [] } = page.context
  const counted = isStocktake(page) ? pilesOf(page) : productLines
  const pieces = countPieces(counted)
  return readPattern(
    new RegExp(`[这那](${NUMBER})${UNIT}(?:其实|应该|都|全)*(?=是)`),
    KNOWN - 2,
    ([, said]) => (readNumber(said) === pieces ? { kind: 'filler' } : undefined),
  )
}
/** "六十块一件，五件都是": of five it changes nothing, and of others nobody knows which of them. */
function readAllAre(page: Page): readonly WordReader<ScreenWord>[] {
  const pieces = countPieces(page.context.productLines ?? [])
  const told = `(${NUMBER})${UNIT}[都全]是${END}`
  const isOfAll = (said: string | undefined) => readNumber(said) === pieces
  return [
    readPattern(new RegExp(told), KNOWN - 2, ([, said]) =>
      isOfAll(said) ? { kind: 'filler' } : undefined,
    ),
    readPattern(new RegExp(`(?:[^。；;]*[，,])?${told}`), KNOWN - 2, ([, said]) =>
      isOfAll(said) ? undefined : { kind: 'unclear' },
    ),
  ]
}
/** "不光酒红，白色S也要三件", where red ones stand: of these nothing changes. */
function readNotOnly(lines: readonly ProductLine[]): WordReader<ScreenWord> {
  const names = lines.flatMap(({ cells = [] }) =>
    cells.flatMap(({ axis1Value: color, axis2Value: size }) => [color, size, color + size]),
  )
  return readPattern(
    /不[光只仅止]是?要?([^，。,；;]{1,8}?)的?[，,](?=[^，。,；;]*[也还])/,
    KNOWN - 2,
    ([, said = '']) => (names.includes(said) ? { kind: 'filler' } : undefined),
  )
}
/** "改拿马海毛针织衫" and "换一条26022雾蓝L", once the list is empty */
const readInstead = money('[改换](?=[拿要买选调发送配])|换成?(?=一[件条个双套]|\\d{4})', FILLER)
const OF_SEVERAL = `(?:其中|${NUMBER}${UNIT}里[头面]?|里[头面]?)(?:有|[混夹][了着进]*)?(?=${NUMBER}${UNIT}`
/** "其中一件要L", and "七件里头有两件是L": they are swapped. */
const readSome = readPattern<ScreenWord>(
  // "T恤有一件是雾蓝的", too
  new RegExp(
    `${OF_SEVERAL})|有(?=${NUMBER}${UNIT}(?:应该|本来|其实)*是(?![好坏没客]|[^，。,]*[，,][就先都也]*[不退去拿]))`,
  ),
  KNOWN - 1,
  () => ({ kind: 'deed', deed: 'takeOut' }),
)
/** "那件要L" is one of those that stand there, in another size. */
const WANTED = `要(?:[^，。,；;\\d]{0,4}[SML码号色红黑白蓝绿黄灰紫粉棕杏]|\\d\\d(?:码|(?=的)))的?吧?${END}`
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

/** "她就要黑的", of several colours or sizes: the others go. */
const readOnlyWanted = readPattern<ScreenWord>(
  new RegExp(
    `(?<=^[她他]?)(?:就要|只[挑选拿买]了?)(?=[^，。,；;\\d${PIECES}零一二两三四五六七八九十]+的?${END})`,
  ),
  KNOWN - 2,
  () => ({ kind: 'deed', deed: 'only' }),
)

/** "大的那件", of two sizes that stand there */
function readRelativeSizes(lines: readonly ProductLine[]): WordTable<ScreenWord> {
  const sizes = [
    ...new Set(lines.flatMap(({ cells = [] }) => cells.map((cell) => cell.axis2Value))),
  ]
  const [small, large] = sizes.sort(compareSizes)
  if (small && !large) {
    return ([1, -1] as const).flatMap((step) => {
      const next = sizeBeside(small, step)
      const others = [next, next[0] ? sizeBeside(next[0], step) : []]
      return others.map((values, index) => {
        const said = build(step > 0 ? '大' : '小', index ? '两' : '一', '号|码|个码|个号', '|的')
        return [{ kind: 'size', values }, values[0] ? said : ''] as const
      })
    })
  }
  if (!small || !large || sizes.length > 2) return []
  return [
    [{ kind: 'size', values: [small] }, '小的那件 小的那条 小的那个 小的'],
    [{ kind: 'size', values: [large] }, '大的那件 大的那条 大的那个 大的'],
  ]
}

/** "找她二十", behind what she has handed over */
const readChange = readPattern<ScreenWord>(
  new RegExp(`找(?:零|了|回|[她他您]|客人)*${AMOUNT}`),
  KNOWN - 1,
  () => ({ kind: 'filler', says: 'enough' }),
)

export function settleOnPage(words: readonly SpokenWord[], page: Page): readonly SpokenWord[] {
  if (isStocktake(page)) return addToCounts(countAheadOfSwap(words))
  if (isExchange(page)) return swapUnsaid(words)
  return countAheadOfSwap(words.map((word) => withoutDebt(word, page)))
}

/** "换一件L的" is "一件换L的", where nothing can be brought back. */
function countAheadOfSwap(words: readonly SpokenWord[]): readonly SpokenWord[] {
  const ordered = [...words]
  for (const [index, word] of words.entries()) {
    const [next, ...others] = words.slice(index + 1)
    const behind = others.find((each) => isSaid(each) && !isDeed(each, 'add'))
    const isOfSpec =
      behind?.kind === 'color' ||
      behind?.kind === 'size' ||
      (behind?.kind === 'number' && /^(?:2[2-9]|3\d)$/.test(behind.text))
    if (!isDeed(word, 'takeOut') || next?.kind !== 'count' || !isOfSpec) continue
    // "一件小了，换一件L的", and "白的小了，换条30的"
    // "白的那件换两件黑的" is no swap of two.
    const isThat = /^[那这][件条个双套]$/.test(words[index - 1]?.text ?? '')
    if (isThat && next.quantity > 1) continue
    const isRepeated =
      isThat ||
      words.slice(0, index).some((each) => {
        const isUnfit = each.kind === 'correction' && each.isOfSize && next.quantity === 1
        return isUnfit || (each.kind === 'count' && each.quantity === next.quantity)
      })
    ordered.splice(index, 2, isRepeated ? meaning(next, { kind: 'filler' }) : next, word)
    for (let at = index + 2; ordered[at] && ordered[at] !== behind; at += 1) {
      const between = ordered[at]
      if (between) ordered[at] = meaning(between, { kind: 'filler' })
    }
  }
  return ordered
}

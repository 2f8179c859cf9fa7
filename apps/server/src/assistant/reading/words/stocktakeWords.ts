/** What people say where goods are counted. */

import { isDeed, isSaid } from '../parts/state'
import { meaning } from '../settled/joinProducts'
import { END, SPEC_ONLY } from './amounts'
import { NUMBER, UNIT } from './spokenNumbers'
import { build, KNOWN, readPattern, readTable, type WordReader } from './tokens'
import type { ScreenWord, SpokenWord } from './vocabulary'

/** "系统里是九件，实际七件", and "第二排架子": neither was counted. */
const readBooks = readPattern<ScreenWord>(
  new RegExp(
    `(?:系统|电脑|账[面上])里?面?(?:上|是|有|写|显示)*${NUMBER}${UNIT}[，,]?|(?:系统|电脑|账[面上])里?(?:的?数)?(?:多|少|不对|不准|错)了?(?:${NUMBER}${UNIT})?(?=[，,])|第${NUMBER}[排层格箱](?:货?架子?|柜子?)?`,
  ),
  KNOWN - 1,
  () => ({ kind: 'filler' }),
)
const START = '(?<=^|[，。,；;！!])'
export const PLACE = `(?:零?散|仓库|库房|橱窗|货架|架子?|柜[子台]?|箱子?|抽屉|袋子?|试衣间|更衣室|阁楼|门口|里屋|角落|收银台|模特身?|(?:[那这后前外旁楼店车地桌](?=[上里下边头面])))(?:[上里下边头面后前旁外中底])*`
/** "仓库还有五件", "外加散的两件" and "模特身上还穿着一件", beside those that were counted on the shelf */
const readStanding = readPattern<ScreenWord>(
  new RegExp(
    `${START}(?!.*[，,][都也]?不[算记])(?:再?加上|另外|外加|还有)?(?:(?:${PLACE}的?)+|还(?=.着))(?:还|也|又|再|里)*(?:[有摆挂放穿躺存压剩藏散落][着了的]?|找到|[翻找]出来?了?|翻到|发现)*(?=${NUMBER}${UNIT}(?:没[算数点]|${SPEC_ONLY}|$|[，。,；;！!]))`,
  ),
  KNOWN - 1,
  () => ({ kind: 'deed', deed: 'more' }),
)
const readPlace = readPattern<ScreenWord>(
  new RegExp(
    `${START}${PLACE}|(?:还|这[个件]?|刚才)*没(?:算|记)(?:进去|上|在内)?了?${END}|(?<=${UNIT})还?没[数点]${END}|[都全]?找遍了|倒(?=有${NUMBER}${UNIT})`,
  ),
  KNOWN - 1,
  () => ({ kind: 'filler' }),
)
const readCounting = readTable<ScreenWord>([
  [{ kind: 'deed', deed: 'more' }, '漏了 漏数了 数漏了'],
  [
    { kind: 'deed', deed: 'none' },
    build('|一件|一条|一个|一双|一套', '|都|也', '没|没有|不剩|没剩|没剩下', '|了'),
  ],
  // What is to be counted later stands there as the books have it.
  [
    { kind: 'deed', deed: 'restore' },
    `${build('|先|就先', '不|别', '录|记|数|盘|算|写|填', '|了')} ${build('还没|没', '数|盘|点|录')}`,
  ],
  [
    { kind: 'filler', says: 'enough' },
    `${build('等会儿|等会|等下|待会儿|待会|回头|晚点|明天|一会儿', '|再|重新|重', '数|盘|点|来')}`,
  ],
])
/** "L我重数了，7件", "粉色L漏报了，也是3", and "S除外，S只有一件": what holds is said behind it. */
const readAgain = readPattern<ScreenWord>(
  /(?:我|又|再|刚|刚才)*(?:重新?[数盘点]过?了?|[数盘点]完了?|数一?数|点一?点|盘一?盘)(?:一[遍下])?(?=[，,])|(?<=[^，。,])(?:刚才|前面)?(?:漏[报数记说录盘点]?了?|忘了?[报数记说录盘点]?了?)(?=[，,])|除外(?=[，,])/,
  KNOWN - 2,
  () => ({ kind: 'filler', says: 'inAll' }),
)
/** "29再数是六条", and "清点两遍都是七件": it was counted again. */
const readCountedAgain = readPattern<ScreenWord>(
  new RegExp(
    `(?:(?:清点|盘点|[数点盘])了?[一两三几]遍[都也]?是|(?:再|又)[数盘点]了?(?:是|只有)|重新?[数盘点]了?(?:是|只有)?)(?=${NUMBER})`,
  ),
  KNOWN - 1,
  () => ({ kind: 'filler', says: 'inAll' }),
)
/** "M有一件破了": whether it counts, nobody said. */
const readSpoilt = readPattern<ScreenWord>(
  new RegExp(
    `有?${NUMBER}${UNIT}(?:是|有点?|都)*(?:破|坏|脏|旧|次品|残次|瑕疵|样品|掉色|染色|开线|起球|客人)[^，。,；;]{0,4}`,
  ),
  KNOWN - 2,
  () => ({ kind: 'unclear' }),
)
/**
 * "L少一件，两件", "M不一样，五件", "有一件破了，记六件" and "XL没了，写零": how many there are is
 * said behind it, or was before.
 */
const WRITTEN = '(?:[就都只]*(?:[写记填算录按]成?|剩))'
const readToldTwice = readPattern<ScreenWord>(
  new RegExp(
    `(?:[数扫录记]?[少多漏][数扫录记]?了?${NUMBER}${UNIT}|(?<=[^，。,；;！!])(?:不一样|例外))[，,]${WRITTEN}?(?=${NUMBER}${UNIT}${END})|有${NUMBER}${UNIT}[^，。,；;！!\\d]{0,10}[，,]${WRITTEN}(?=${NUMBER}${UNIT}${END})|(?<=(?:没[有货]?|[空光完])了?[，,])(?:就|都)?[写记填算录]个?[零0]${END}`,
  ),
  KNOWN - 1,
  () => ({ kind: 'filler' }),
)
/** "仓库还有三个，加一起" */
const readTogether = readPattern<ScreenWord>(
  /(?<=^|[，。,；;！!])[加合]在?(?:一起|起来)(?=$|[，。,；;！!])/,
  KNOWN - 1,
  () => ({ kind: 'filler', says: 'enough' }),
)
/** "27码比它少两条" */
const readThan = readPattern<ScreenWord>(
  new RegExp(`比(?:它|上面|前面|刚才|那个|这个|[^，。,]{1,6}?)的?(?=各?[少多]${NUMBER}${UNIT})`),
  KNOWN - 1,
  () => ({ kind: 'filler' }),
)
/** "跟它一样多" */
const readAsMany = readPattern<ScreenWord>(
  /[跟和同与][^，。,]{1,4}?的?(?:完全|都)?一样多?/,
  KNOWN - 1,
  () => ({ kind: 'filler', says: 'alike' }),
)

/** "L数重了一件", and "重复扫了，减三条" */
const readCountedTwice = readPattern<ScreenWord>(
  new RegExp(`(?:[数扫录点盘算]重复?|重复?[数扫录点盘算])了?(?=${NUMBER}${UNIT}${END})`),
  KNOWN - 2,
  () => ({ kind: 'deed', deed: 'remove' }),
)
/** "扫重了，两件" and "漏了，两件": they are too many or too few, or all that there are. */
const readTwiceOrAll = readPattern<ScreenWord>(
  new RegExp(
    `(?:[数扫录点盘算]重复?|重复[数扫录点盘算]|(?<=^|[，。,；;])[看数点扫]?漏)了?[，,](?=${NUMBER}${UNIT}${END})`,
  ),
  KNOWN - 2,
  () => ({ kind: 'unclear' }),
)
const readWhyLess = readPattern<ScreenWord>(
  /(?:[数扫录点盘算]重复?|重复[数扫录点盘算])了?(?=[，,][^，,]*[减扣去])/,
  KNOWN - 2,
  () => ({ kind: 'filler' }),
)

export const STOCKTAKE_WORDS: readonly WordReader<ScreenWord>[] = [
  readCounting,
  readAsMany,
  readThan,
  readAgain,
  readCountedAgain,
  readSpoilt,
  readToldTwice,
  readCountedTwice,
  readWhyLess,
  readTwiceOrAll,
  readTogether,
  readBooks,
  readStanding,
  readPlace,
]

export function addToCounts(words: readonly SpokenWord[]): readonly SpokenWord[] {
  const first = words.findIndex(({ kind }) => kind === 'count')
  const isNamed = words
    .slice(0, Math.max(first, 0))
    .some(({ kind, text }) => kind === 'product' || /\d{4}/.test(text))
  const total = words.findIndex(({ kind }) => kind === 'total')
  return words.map((word, index) => {
    // "一共五件，楼上两件": these are among the five.
    const isOfTotal = total >= 0 && index > total && isDeed(word, 'more')
    if (isOfTotal && !/[再又加]/.test(word.text)) return meaning(word, { kind: 'unclear' })
    // "26040白色M，货架上两条，模特身上一条": only the second come on top.
    const isFirst =
      isNamed && index < first && isDeed(word, 'more') && !/[再又加多少漏]/.test(word.text)
    return isFirst
      ? meaning(word, { kind: 'filler' })
      : addToCount(word, words[index - 1], words.slice(index + 1))
  })
}

/** Above it, it is rather a number of goods. */
const MOST_ADDED = 100
const WHERE = /[上下里中边间内外后前架柜箱台房处旁底]$/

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
  // "二楼拐角处又找到一件"
  const isWhere = word.kind === 'unknown' && (!before || before.kind === 'pause')
  if (isWhere && WHERE.test(word.text) && count) {
    return meaning(word, { kind: 'filler' })
  }
  // "卖了一件" says what has gone, and not what is there.
  const isMoved = isDeed(word, 'sell', 'add') && /[卖拿买带]/.test(word.text)
  if (isMoved) return meaning(word, { kind: 'unknown' })
  // Of "再数十三个" nobody knows whether they come on top.
  if (word.text === '再' && isDeed(behind[0], 'count')) return meaning(word, { kind: 'unknown' })
  const isMore =
    word.text === '还有' &&
    (!before || before.kind === 'pause') &&
    count?.kind === 'count' &&
    (!next || next.kind === 'pause')
  return isMore ? meaning(word, { kind: 'deed', deed: 'more' }) : word
}

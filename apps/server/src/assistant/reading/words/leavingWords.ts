/** What people say of goods that leave the shop, back to a supplier or to another shop: some of them stay. */

import { isPurchase, isReturn, isTransfer, type Page } from '../page'
import { countPieces } from '../plans/held'
import { isOneCell } from '../plans/lines'
import { meaning } from '../settled/joinProducts'
import { END, SPEC_ONLY } from './amounts'
import { readRefundWords } from './refundWords'
import { NUMBER, PIECES, readNumber, UNIT } from './spokenNumbers'
import { build, KNOWN, readPattern, readTable, type WordReader, type WordTable } from './tokens'
import type { ScreenWord, SpokenWord } from './vocabulary'

const SENDING = '送|带|调|退|给|发|拨|寄|运|搬|移|挪|匀|拿'
const STAYING: WordTable<ScreenWord> = [
  // On the document, or here?
  [{ kind: 'unclear' }, `少留 只留 ${build('厂家|厂里|供应商|他们|他', '补|给补|会补|再补')}`],
  [
    { kind: 'dearer', sign: -1 },
    '留 扣下 收回 拿回 抽出 抽出来 抽掉 撤回 拿出来 拿出 取出 取出来 放回 放回来',
  ],
  [
    { kind: 'deed', deed: 'remove' },
    `全留 都留 ${build('|全|都|先|自己', '留', '着|下|店里', '|卖|自己卖')} ${build('|先|就|都', '不|别|不用|不必', `${SENDING}|去`, '|了|过去')}`,
  ],
  [
    { kind: 'filler', says: 'enough' },
    `${build('|都|全都|一件都|一条都|一个都', '不留|不要留|别留', '|了')} 没它 没有它 没得退 没的退 没法退 给足 给够 发足 发够 送够 ${build('剩下的|其他的|其余的', '留', '店里|着|下')} ${build('|按|按进价|按进货价', '全额', '退|退款|退钱')}`,
  ],
  [{ kind: 'filler', says: 'inAll' }, '只剩'],
  [{ kind: 'deed', deed: 'add' }, '放 放上 塞 塞上 搁 捎 捎上 捎带'],
  [
    { kind: 'filler' },
    `照 好卖 还好卖 好销 卖得好 走得快 能卖 还能卖 还卖得掉 卖得掉 在店里 在这里 ${build('不用|别', '全|全部|都', '退')} 次品 残次品 瑕疵品 ${build('对方|人家|他们|厂家|厂里|供应商|供货商', '|说')} 同意`,
  ],
]
const readStaying = readTable(STAYING)
/** "XL昨天卖掉了", "杏色我们自己要卖，换成白色", "藏青我自己要卖，不给" and "卡其不好卖，换米色" */
const readOwn = readPattern<ScreenWord>(
  /(?:[我咱]们?)?(?:店里)?自己(?:还|也)?要(?:卖|留|用)的?(?:[，,][就先]?不[给调送发退]了?(?=$))?|(?:不好卖|卖不[动掉出]|没人[要买])了?(?=[，,]换)|(?<=[^，。,；;！!件条个双套只]|[那这][件条个双套只])(?:昨[天晚]|今[天早]|刚才?|刚刚|已经|前[天几]天?|又|都|被人?)*(?<!(?:说|店|街|[他她]们|那边)[^，。,；;]*)(?:卖[掉脱光完]|买走|找不[着到]|丢)了?(?:[，,](?:没有?(?:退|调|发)?|先?不[写记录])了?)?(?=$|[，。,；;！!])/,
  KNOWN - 1,
  () => ({ kind: 'deed', deed: 'remove' }),
)
/** "S的又卖掉一件", and "又修好一条": fewer go */
const readSold = readPattern<ScreenWord>(
  new RegExp(
    `(?<=^|[，,的色码SML\\d])(?:又|刚才?|刚刚|已经|今天)*(?:卖(?:[掉脱出]去?|了)|[修补]好)了?(?=${NUMBER}${UNIT}${END})`,
  ),
  KNOWN - 1,
  () => ({ kind: 'deed', deed: 'remove' }),
)
/** "衬衫厂家不收", and "两件洗过，退不了" */
const readRefused = readPattern<ScreenWord>(
  new RegExp(
    `(?:厂[家里商]|供应商|人家|对方|[他她]们?)(?:说|都|也|又)*不(?:肯|给|让)?[收退]了?${END}|(?:不能|没法)退了?${END}|退不[了掉]了?${END}`,
  ),
  KNOWN - 2,
  () => ({ kind: 'deed', deed: 'remove' }),
)
/** "有一件是好的，留下": why it stays, and not how many go */
const readSound = readPattern<ScreenWord>(
  new RegExp(
    `(?<=[^，。,；;！!])(?:是?好的|好好的|(?:都|又|已经|刚)*(?:没(?:有)?(?:问题|毛病|坏|事|破|脏|开线|掉色|起球)|(?:拉链|扣子|带子)?能?(?:修|[修缝补洗弄擦](?:好|上|干净)))[了的]?|是?客人[要订]的)[，,](?=(?:[就先也都]|一${UNIT})*(?:留|拿出来|少退|[去拿删划减]掉|[不别][要用必]?[${SENDING.replaceAll('|', '')}]))`,
  ),
  KNOWN - 2,
  () => ({ kind: 'filler' }),
)
/** "S她们自己有", "29不用" and "格纹包东街分店有": it isn't needed there. */
const readTheirs = readPattern<ScreenWord>(
  new RegExp(
    `(?:(?:[她他]们|那边|店里)+|(?<=[^，。,；;！!][店街路]))(?:自己|都|也|还)*(?:有货?|不[缺要])了?${END}|(?<=[色码SML\\d款红黑白蓝绿黄灰紫粉棕糖青其]的?)(?:不用|去不了)了?${END}`,
  ),
  KNOWN - 1,
  () => ({ kind: 'deed', deed: 'remove' }),
)

/** "厂家还没给" and "卡其S不给", where nobody pays now */
export function withoutDebt(word: SpokenWord, page: Page): SpokenWord {
  if (word.kind !== 'onCredit' || isPurchase(page)) return word
  if (isReturn(page)) return meaning(word, { kind: 'filler', says: 'enough' })
  const isWithheld = isTransfer(page) && /不给$/.test(word.text)
  return isWithheld ? meaning(word, { kind: 'deed', deed: 'remove' }) : word
}

export function readLeavingWords(page: Page): readonly WordReader<ScreenWord>[] {
  return [
    readStaying,
    readOwn,
    readSold,
    ...(isOneCell(page) ? [readReally] : []),
    readTheirs,
    readGiven,
    readSound,
    ...(isReturn(page) ? [readRefused, readTakenBack] : []),
    ...readRefundWords(page),
    readKept,
    readSellable,
    readFaults,
    readSent,
    ...(isReturn(page) ? [] : [readBack]),
    readOthersLeft(page),
    readHalf(page),
    readRest(page),
    readMispacked,
    readTaken,
    readTooMany,
    ...(isReturn(page)
      ? [readToSupplier, readGood]
      : [readMoved, readSentAway, readSentTo, readShared]),
  ]
}

/** "26050黑色M有问题，退两件": why they go back changes nothing. */
const readFaults = readPattern<ScreenWord>(
  /(?:[他她这那]家|(?:质量|做工|面料|布料|颜色|拉链|[扣领袖带]子|[领袖裤]口|下摆|裙摆|腰头|口袋|裤脚|肩带|里布)?(?:有|都|全|太|点儿?|些|个|了)*(?:问题|毛病|瑕疵|色差|污渍|油渍|破洞|线头|异味|开线|脱线|跳线|抽丝|起球|掉色|褪色|发[黄霉]|缩水|掉扣|[洗穿]过|下过水|(?<=拉链|[扣领袖带]子|[领袖裤]口|下摆|裙摆|口袋|肩带)(?:都|有点)?[坏断破]|破损|(?<=[，,]|^.{0,8})[发送拿配]错了?[款码色货]?(?![了款码色货]*[，,](?:应该|其实)*是)|次品|残次品?|没修好|修不[好了]|(?:不好卖|卖不[动掉出]|没人[要买])(?!了?[，,]换))(?:的|了)?)/,
  KNOWN - 1,
  () => ({ kind: 'filler' }),
)
/** "今天就发", and "S少发点，五件" */
const readSent = readPattern<ScreenWord>(
  /(?:今天|明天|马上|下午|晚上|等下|一会儿?)(?:就|再)?(?:[发送调寄退拿带])走?(?:了|过去)?(?=$|[，。,；;！!])|[少多](?:[发送调寄退拿带给])一?点儿?|漏了个?|[缺断少](?:码|货|色)了?(?=[，,])|(?:一起|一并|一块儿?)(?=[退发带调送拿])/,
  KNOWN - 2,
  () => ({ kind: 'filler' }),
)
/** "包给一个", "给他们三个" and "包退一个", of three that stand there */
const readGiven = readPattern<ScreenWord>(
  new RegExp(
    `(?<![再又多还也少不别])(?:(?<=[^，。,；;！!])[给退]|给[他她]们)(?=${NUMBER}${UNIT}${END})`,
  ),
  KNOWN - 2,
  () => ({ kind: 'filler', says: 'inAll' }),
)
/** "从东街分店调两条回来" */
const readBack = readPattern<ScreenWord>(
  /(?<=[调拨拿带发运送寄搬][^，。,；;！!]*)[回过]来了?(?=$|[，。,；;！!])/,
  KNOWN - 1,
  () => ({ kind: 'deed', deed: 'fetch' }),
)
const readMoved = readTable<ScreenWord>([
  [{ kind: 'deed', deed: 'more' }, build('再|又|多', '塞|放|匀|发|送|调', '|上')],
  [{ kind: 'deed', deed: 'send' }, build('移|挪|匀|搬|转', '|了|过去|给|走')],
  [
    { kind: 'deed', deed: 'fetch' },
    `${build('调|拨|发|送|寄|运|匀|拿', '给我们|给咱们')} 给我们 给咱们`,
  ],
  [{ kind: 'cue', whom: 'target' }, `${build('移|挪|匀|搬', '到|去|往')} 走`],
])

/** "退一半" and "各退一半", of the only goods that stand there */
function readHalf({ context: { productLines = [] } }: Page): WordReader<ScreenWord> {
  const [line, another] = productLines
  const [cell, ...others] = line?.cells ?? []
  const isEven = others.every(({ quantity }) => quantity === cell?.quantity)
  return readPattern(/一半/, KNOWN, ({ input, index }) => {
    const isOfEach = /[各每都]/.test(input.slice(0, index))
    const all = isOfEach ? (isEven ? cell?.quantity : undefined) : line?.quantity
    const half = another || (others.length > 0 && !isOfEach) ? 0 : (all ?? 0) / 2
    return half > 0 && Number.isInteger(half)
      ? { kind: 'count', quantity: half, unit: '件', isOfEach: cell !== undefined }
      : undefined
  })
}

/** "29的我们留一条，只送两条": what leaves is said behind it. */
const readKept = readPattern<ScreenWord>(
  new RegExp(
    `(?:[我咱]们?|自己|店里|橱窗里?|先|得|要)*(?:留|扣下?)${NUMBER}${UNIT}(?:在?店里|下来|自己卖|[着来]?卖|样)?(?=[，,](?:只|就|再|另外?|剩下|其[他它余]|的)*(?:(?:${SENDING})(?:[^，。,；;\\d]{1,6}店|[他她]们)?${NUMBER}${UNIT}|${NUMBER}${UNIT}[都全]?(?:[送带调发拿寄退]?过去|[送带调发拿寄退]走))${END})`,
  ),
  KNOWN - 2,
  () => ({ kind: 'filler' }),
)
/** "洗洗还能卖": why it stays */
const readSellable = readPattern<ScreenWord>(
  new RegExp(`[^，。,；;！!\\d${PIECES}]{0,3}还能[卖穿用]掉?的?${END}`),
  KNOWN - 1,
  () => ({ kind: 'filler' }),
)
/** "三条都收", of the supplier */
const readTakenBack = readPattern<ScreenWord>(
  new RegExp(`(?<=${UNIT})[都全也]*[收认]${END}`),
  KNOWN - 2,
  () => ({ kind: 'deed', deed: 'giveBack' }),
)
/** "万顺制衣收" */
const readTaken = readPattern<ScreenWord>(
  new RegExp(`(?<=[^，。,；;！!])(?:[来会]?收(?:货|走|回|回去)?|拿回去|拉走)${END}`),
  KNOWN - 1,
  () => ({ kind: 'filler' }),
)
/** "六件太多，匀四件过去", and "XL只剩一件，就调一件": what leaves is said behind it. */
const readTooMany = readPattern<ScreenWord>(
  new RegExp(
    `(?:${NUMBER}${UNIT}(?:太|有点)多了?|[只就还]*剩下?了?${NUMBER}${UNIT}了?)[，,](?=(?:就|只|先)*(?:${SENDING})(?:个|走)?${NUMBER}${UNIT})`,
  ),
  KNOWN - 2,
  () => ({ kind: 'filler' }),
)
/** "XL的是好的", of goods that stand there to go back: nobody said what becomes of them. */
const readGood = readPattern<ScreenWord>(
  new RegExp(`(?<=[^，。,；;！!]是)好的(?=[呀啊呢吧哦]?${END})`),
  KNOWN - 2,
  () => ({ kind: 'unclear' }),
)
/** "坏的是L" and "东街分店要的是粉色", where one size or colour stands there: it is the other. */
const readReally = readPattern<ScreenWord>(
  new RegExp(`(?:坏|要|退(?:回来?)?)的(?:其实|应该|都|全)*是(?=${SPEC_ONLY})`, 'i'),
  KNOWN - 2,
  () => ({ kind: 'deed', deed: 'set' }),
)
/** "退供应商四条26069": who gets them is named later, if at all. */
const readToSupplier = readPattern<ScreenWord>(
  new RegExp(`退(?:回|还)?给?(?:供应商|供货商|厂[家里商])(?=${NUMBER}${UNIT}|\\d{4})`),
  KNOWN - 2,
  () => ({ kind: 'deed', deed: 'giveBack' }),
)
/** "退三件，留一件", of four */
function readRest({ context: { productLines = [] } }: Page): WordReader<ScreenWord> {
  const pieces = countPieces(productLines)
  const ahead = new RegExp(`(${NUMBER})${UNIT}[，,]$`)
  return readPattern(
    new RegExp(`(?:自己|店里|我们)*留(?:下|着)?(${NUMBER})${UNIT}(?:在?店里|自己卖)?${END}`),
    KNOWN - 2,
    ({ input, index, 1: kept }) => {
      const leaving = readNumber(ahead.exec(input.slice(0, index))?.[1]) ?? 0
      const isWhole = leaving > 0 && leaving + (readNumber(kept) ?? 0) === pieces
      return isWhole ? { kind: 'filler' } : undefined
    },
  )
}
/** "包多装了一个", and "漏装一个": nobody said whether it is put right there or here. */
const readMispacked = readPattern<ScreenWord>(
  new RegExp(`(?:多[装放拿带]了|漏[装放拿带]了?)(?=${NUMBER}${UNIT}${END})`),
  KNOWN,
  () => ({ kind: 'unclear' }),
)
/** "另外两件调走": so many, and not all that the shop has */
const readSentAway = readPattern<ScreenWord>(
  new RegExp(`(?<=${NUMBER}${UNIT}[都全]?)[送带调发拿寄退]走了?${END}`),
  KNOWN - 2,
  () => ({ kind: 'deed', deed: 'send' }),
)
/** "全部送到东街分店去", and "分三个给东街分店" */
const readSentTo = readPattern<ScreenWord>(
  new RegExp(`(?<=[送发调拨带寄运拿搬][到往去给][^，。,；;！!]{2,8})去[了吧]?${END}`),
  KNOWN - 2,
  () => ({ kind: 'filler' }),
)
const readShared = readPattern<ScreenWord>(
  new RegExp(`分(?=一半|${NUMBER}${UNIT})`),
  KNOWN - 2,
  () => ({ kind: 'deed', deed: 'send' }),
)
/** "只退两件，另外两件还能卖", and "留一件，其他发走". Where no more than two stand, the other two are gone already. */
function readOthersLeft({ context: { productLines = [] } }: Page): WordReader<ScreenWord> {
  const pieces = countPieces(productLines)
  return readPattern(OTHERS_LEFT, KNOWN - 1, ({ input, index, 1: count }) => {
    const isBehind = /[，,]/.test(input.charAt(index - 1))
    const isGone = pieces > 0 && readNumber(count) === pieces
    return isBehind || isGone ? { kind: 'filler', says: 'enough' } : undefined
  })
}
const OTHERS_LEFT = new RegExp(
  `(?:(?:另外?|剩下|那)(${NUMBER})?${UNIT}(?:还|都|先)*(?:能卖|卖得掉|留着卖?|留下|留店里|不[退调发])|(?:其[他它余]|剩下|另外|余下|别)的?(?:都|全|就|先)*(?:[发送调]走?|留着?卖?|留下|留店里))了?${END}`,
)

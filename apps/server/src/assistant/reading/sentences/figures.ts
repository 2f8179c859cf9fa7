/** Numbers as people say and write them. Each numeral is offered in all its lengths: 一百一件 is a hundred for one. */

import { SCREEN_TARGETS } from '@corvane/shared/ai'
import { MOVING, NUMBER, PACKS, PIECES, readNumber } from '../words/spokenNumbers'
import { type Candidate, KNOWN, readPattern, type WordReader } from '../words/tokens'
import type { ShopWords } from '../words/words'
import { HALF, type Word } from './wishes'

const NUMERAL = new RegExp(`^(?:${NUMBER})$`)
/** "26067包" is a bag. */
const MANY = 10_000
const LONGEST_NUMERAL = 9
/** 一百一 are 110 yuan, and never 110 pieces. */
const SHORTENED = /[百千][一二三四五六七八九]$/
/** "八十一件" are 81, or one at 80. */
const PERHAPS_FOR_ONE = /[二三四五六七八九]十一$/

const readNumerals: WordReader<Word> = (text, at) => {
  const digits = /^\d+(?:\.\d+)?/.exec(text.slice(at))?.[0]
  const spoken = Array.from({ length: LONGEST_NUMERAL }, (_, by) => text.slice(at, at + by + 1))
  const numerals = digits ? [digits] : spoken.filter((each) => NUMERAL.test(each))
  return numerals.flatMap((numeral) => offer(numeral, text.slice(at + numeral.length)))
}

function offer(numeral: string, behind: string): readonly Candidate<Word>[] {
  const value = readNumber(numeral) ?? 0
  const figure = (word: Word, said: string): Candidate<Word> => {
    return { word, length: numeral.length + said.length, cost: KNOWN, isFigure: true }
  }
  // "二十九" may be a size, as 29 is.
  const digits = /^(?:\d+|.十.?)$/.test(numeral) ? `${value}` : undefined
  const found = [figure({ kind: 'number', value, digits }, '')]
  const [counted = '', unit = ''] = new RegExp(`^\\s*整?([${PIECES}${PACKS}])`).exec(behind) ?? []
  if (unit && Number.isInteger(value) && value < MANY && !SHORTENED.test(numeral)) {
    const yuan = PERHAPS_FOR_ONE.test(numeral) ? value - 1 : undefined
    found.push(figure({ kind: 'count', quantity: value, unit, yuan }, counted))
  }
  const [priced = '', coin = '', tenths] =
    /^(\s*(?:块钱|块|元))([一二三四五六七八九\d])?/.exec(behind) ?? []
  if (coin) found.push(figure({ kind: 'yuan', value }, coin))
  const exact = Number(`${value}.${readNumber(tenths) ?? 0}`)
  if (tenths) found.push(figure({ kind: 'yuan', value: exact }, priced))
  return found
}

const PLACE = `第(${NUMBER})[行款${PIECES}]|最后[一那]?[行个款件]`

export const readAs = (said: RegExp | string, word: Word, cost = KNOWN) =>
  readPattern(said, cost, () => word)

/** Why somebody wants another size, or pays less. */
const REASON =
  '(?:回[家去]一?)?(?:穿着?|[试看]了?一?下?|买|腰|个子|尺码|颜色|[这那][件条])?(?:还是|也|都|又|说|觉得)?(?:有一?点点?|太|偏|嫌|不太?|很|挺|蛮|更)?'
const FIT = '(?:[大小紧松长短肥瘦厚薄贵深浅]|合适|合身|喜欢|好看|舒服)'

/** For whom it is doesn't matter, unless the shop has them among its customers. */
const PEOPLE =
  '(?:客人|顾客|熟人|学生|同学|老师|同事|朋友|闺蜜|人家|家里人|姐姐?|妹妹?|妈妈?|爸爸?|女儿|儿子|闺女|孩子|老公|老婆|外?婆婆?|奶奶|爷爷|母女|姐妹|夫妻|太太|公公|阿姨|美女|姑娘|大哥|伙子)'

const SOME = `${NUMBER}[${PIECES}]`
/** "八十", "八十块" */
const SUM = `(${NUMBER})(?:块钱?|元)?`
/** "给她一百八", "打了一千过来", "扫码两百", "零头不要了，三百" */
const PAYING = `(?:(?:给|打了|[扫刷](?:码|了|过来|一下|给我)*)[她他们]*|(?<=零头[^，]+)，)(?=${SUM}(?:就[行好]|吧|过来|再|$|，))`
/** 八五折 and 85折 are 8.5 tenths. */
const TENTHS =
  /(?:给[她他]?|再|要|算|按)?打?了?个?((?<![\d.])\d(?:\.?\d)?|[一二三四五六七八九](?:点?[一二三四五六七八九])?)折(?:处理|优惠|[给算卖退](?=$|，))?/
/** "先付一半，另一半下次给" */
const PAYS_HALF =
  /(?:[先今现]天?在?)?[付给收转欠]了?[她他]?一半(?:的?[钱款])?(?:，(?:剩下的?|另外?)?一半)?/
/** "零头九块不要了", "九块钱零头抹掉", "三毛不要了", and not "付了两百三零头不要了" */
const LET_OFF = `(?<![付收给转]了?(?:${NUMBER})?)(?=[^，]*(?:零头|抹|不[要收]了?，收)|.毛)[把那]*(?:零头)?(${NUMBER})(?:[块元]|(毛))?钱?的?(?:零头)?[她他我们人家就都]*(?:不[要收]|[抹免去算])掉?了?`
/** "十件，运费二十，他们付", and "运费二十，现金付的" alone: behind goods that would be how these were paid. */
const FREIGHT_PAID = '(?:[我你他她们厂里家对方老板客人自己来已]+|(?<=^[^，]*，)[^，]*)[出付]'
/** "上次的三百也付了": no screen for goods has a field for old debts. */
const OLD_DEBT = `[付给结还收]?[了到]?上[次回](?:还?欠的?|的|那)${SUM}(?=[也都全一起先不]*[付给结还收]|$|，)[^，]*`
/** "来条26105", "拿那件焦糖色的风衣" */
const ONE = `(?<=[加搭记补带卖挑选有${MOVING}][了她他]?)(?<!不要)([${PIECES}])(?!数)`
/** "三件不够，要五件", "账上五件实际三件", "本来五件，现在三件", and not "账上五件，少了三件" */
const INSTEAD = `改一下，[要拿]?(?![换改]|$)|${SOME}(?:不够卖?|太?[多少])了?，(?:[要给拿就]|给[她他们]*改成)?(?=${SOME})|有${SOME}[^，\\d]*，(?:[^，\\d]*，)?[就只]?(?=[退记要拿算]*${SOME})|(?:账|电脑|系统|单子|本来|原来|应该)[上面里是有写着要]*${SOME}，?[^，\\d还]*(?:实际|现在|[只就剩数])[有剩找到是了]*(?=${SOME})`

/** "补了八十": of a delivery these may be pieces. */
export const readPartPaid = readAs(
  `补了(?=${SUM}(?:再|吧|$|，))`,
  { kind: 'control', field: '/paidAmount' },
  KNOWN - 1,
)

/** "加100换26045白色M": pieces have a unit. */
export const readAdded = readAs(
  `[她他]?加了?(?=${SUM}(?:换|$|，))`,
  { kind: 'control', field: '/difference/collected' },
  KNOWN - 1,
)

/** "三盒零六双", "四盒，还有五双散的": nobody counts them in boxes alone. */
export function readMixed({ products }: ShopWords): WordReader<Word> {
  const form = `(${NUMBER})([${PACKS}])(?:零|，?还有|，散的)(${NUMBER})([${PIECES}])`
  return readPattern(form, KNOWN, ([, packs, pack, pieces, unit]) => {
    const isDozen = pack === '打' && !products.some(({ packUnit }) => packUnit === '打')
    const ratios = isDozen ? [12] : products.flatMap(({ packRatio = [] }) => packRatio)
    const [packRatio, another] = new Set(ratios)
    const quantity = (readNumber(packs) ?? 0) * (packRatio ?? 0) + (readNumber(pieces) ?? 0)
    return packRatio && !another ? { kind: 'count', quantity, unit } : undefined
  })
}

const DAYS = `${NUMBER}(?:天|周|个?月|个?(?:星期|礼拜))`
const LATER = '(?:月底|下次|下个?月|明天|后天|改天|过[几两]天)'

/** Says nothing where it stands so. */
const NOTHING: readonly (RegExp | string)[] = [
  // "她给了三百，找多少"
  /，[我要该应得再]*找[零了给她他]*多少钱?$/,
  // "两件一共", "两个姑娘一起买的", "给她妹妹"
  `(?:(?:${NUMBER}|[有这那几])[个位])?(?:[给帮替]|卖给)?(?:[她他我]的?)?[老熟大小]?${PEOPLE}[俩们]?(?:一起[买要拿穿]|[买要]的|穿)?`,
  // "她穿着有点小", "大了一码", "她说L紧，拿XL吧"
  `(?!${FIT})${REASON}${FIT}了?(?:一?点点?|一[号码])?|${FIT}了(?:一?点点?|一[号码])?|(?<=[SML\\d码])${FIT}(?=，)`,
  // "上次付了一百定金，今天付清"
  `(?<=上[次回]|[昨前]天|之前)[付给交]?[了过]?(?:[定订押]金)?${SUM}(?:[定订押]金)?，(?=[^，]*[付结]清)`,
  // "满一百五减二十"
  `满${NUMBER}[块元]?(?=[减便])`,
  // "袜子钱", and not "不退钱"
  /(?<!不.|没.|少)钱|也是(?=各|[XSML\d])|(?<=[件条个双的码色SML\d十百])走|走的?(?=[微支现刷转银])|还是(?=[拿要])|(?<=[收算宜惠少减让抹])个(?=[一二两三四五六七八九十\d])/,
  // "要29的，颜色换成豆绿", "26012白色M码，就换这件"
  /(?<=[换要]成?\w+码?的?)，颜色也?[换要]成?|要[大小]一[码号]，(?=换)|，?(?:你?给?[换改]一下|就?[换要拿][这那][件条个款双])(?=，?$|，[换改])/,
  `^算了(?=，?[^，])|(?<=留${SOME})卖|一[${PIECES}][都也](?=[不没])`,
]

/** "按上次的价", "价格跟上次一样", and not "老价八十": what holds anyway, where there was a last time. */
const AS_BEFORE = `(?:还是?|[就都])?[按照]*(?:上[次回](?:那个|的)?|老)价[格钱]?[算来给拿走]?(?![格钱]?${NUMBER})|价[格钱]?[还也都就是]*[跟和按照同]上[次回]的?(?:一样|不变)`

export const FIGURES: readonly WordReader<Word>[] = [
  readNumerals,
  readAs(AS_BEFORE, { kind: 'particle', isOfLastTime: true }, KNOWN - 1),
  ...NOTHING.map((said) => readAs(said, { kind: 'particle' })),
  readPattern(TENTHS, KNOWN - 1, ([, said = '']) => {
    const digits = [...said.replace(/[.点]/, '')].map(readNumber).join('')
    return { kind: 'percent', value: Number(digits.padEnd(2, '0')) - 100 }
  }),
  readAs(PAYS_HALF, { kind: 'value', targetRef: '/paidAmount', value: HALF }),
  // No document has a field for it.
  readPattern(`(?:运|快递|邮)费[^，]+(?:，${FREIGHT_PAID}了?的?(?=$|，))?`, KNOWN, ([value]) => {
    return { kind: 'value', targetRef: SCREEN_TARGETS.remark, value, isMore: true }
  }),
  // "收一百，找她十一": what was given back wasn't received.
  readPattern(`，?[我要该应得再]*找[零了给她他]*${SUM}`, KNOWN, ([, said]) => {
    return { kind: 'yuan', value: -(readNumber(said) ?? 0) }
  }),
  readPattern(`(${NUMBER})[毛角]钱?(?!衣)`, KNOWN, ([, said]) => {
    return { kind: 'yuan', value: (readNumber(said) ?? 0) / 10 }
  }),
  readPattern(LET_OFF, KNOWN, ([, said, isTenth]) => {
    const value = (readNumber(said) ?? 0) / (isTenth ? 10 : 1)
    return { kind: 'value', targetRef: '/discount', value, isMore: true }
  }),
  // "十件送的", and not "送的十件", of a supplier
  readAs(`(?<=[${PIECES}${PACKS}])是?送的`, { kind: 'gift' }),
  // "白色那件也要M", and no other
  readAs(/(?<=那[件条双个])也要(?=[SMLX\d大小])/, { kind: 'deed', deed: 'add' }, KNOWN - 1),
  readAs(PAYING, { kind: 'control', field: '/paidAmount' }, KNOWN - 1),
  readAs(OLD_DEBT, { kind: 'control' }, KNOWN - 1),
  // "十件，还有一千没付"
  readAs(`(?:还有|少)(?=${SUM}，?(?:没[付给结]|欠|${LATER}))`, { kind: 'rest' }, KNOWN - 1),
  // "补三十算了"
  readAs(/(?<=[\d一二三四五六七八九十百块元])算了$/, { kind: 'enough' }),
  // "打八折算了", "抹零算了", "记账上算了"
  readAs(/(?<=[折零头信宝账上她])算了$/, { kind: 'particle' }),
  // "三件，算了还是两件", "包算了", and not "八十一件算了"; at the end "，算了" wants nothing any more.
  readAs(/(?<=.)(?:还是|就)?算了(?=，?[^，])|(?<!^|，|一.|[钱价])(?:还是|就)?算了$/, {
    kind: 'correction',
  }),
  // "先欠两天", "三天后付"
  readAs(
    `欠[着账]?${DAYS}|(?<![\\d百千])${DAYS}(?:之?内|以?后)[再来]*(?:一起)?[给付结](?:清|钱|账)?`,
    { kind: 'credit' },
    KNOWN - 1,
  ),
  // "余款月底", "剩下的下次"
  readAs(`(?<=剩下?的?|[余尾]款)${LATER}(?=$|，)`, { kind: 'credit' }),
  // "她说下午转给我", and not "下午付了"
  readAs(/(?:下午|晚上)[再来]?[给付转][^了，]*(?=$|，)/, { kind: 'credit' }),
  // "一样一件", "M、L一样三条"
  readAs(`一样(?=${SOME})`, { kind: 'each', axes: [] }, KNOWN - 1),
  // "雾蓝的也是这么多"
  readAs(/也是(?:这么多)?(?=$|，)/, { kind: 'same' }, KNOWN - 1),
  readAs(INSTEAD, { kind: 'deed', deed: 'set' }),
  readPattern(ONE, KNOWN - 1, ([, unit]) => ({ kind: 'count', quantity: 1, unit })),
  readPattern(`(${NUMBER})([个种]颜色|个?色|个尺?码)`, KNOWN - 1, ([, said, name = '']) => {
    return { kind: 'each', axes: [/色/.test(name) ? 'colors' : 'sizes'], number: readNumber(said) }
  }),
  readPattern(PLACE, KNOWN, ([, said]) => ({ kind: 'place', place: readNumber(said) ?? -1 })),
]

/** Numbers as people say and write them. Each numeral is offered in all its lengths: 一百一件 is a hundred for one. */

import { MOVING, NUMBER, PACKS, PIECES, readNumber } from '../words/spokenNumbers'
import { type Candidate, KNOWN, readPattern, type WordReader } from '../words/tokens'
import type { Word } from './wishes'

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
  const digits = /^\d+$/.test(numeral) ? numeral : undefined
  const found = [figure({ kind: 'number', value, digits }, '')]
  const [counted = '', unit = ''] = new RegExp(`^\\s*([${PIECES}${PACKS}])`).exec(behind) ?? []
  if (unit && Number.isInteger(value) && value < MANY && !SHORTENED.test(numeral)) {
    const isDozen = unit === '打'
    const quantity = isDozen ? 12 * value : value
    const yuan = PERHAPS_FOR_ONE.test(numeral) ? value - 1 : undefined
    found.push(figure({ kind: 'count', quantity, unit: isDozen ? '件' : unit, yuan }, counted))
  }
  const [priced = '', coin = '', tenths] =
    /^(\s*(?:块钱|块|元))([一二三四五六七八九\d])?/.exec(behind) ?? []
  if (coin) found.push(figure({ kind: 'yuan', value }, coin))
  const exact = Number(`${value}.${readNumber(tenths) ?? 0}`)
  if (tenths) found.push(figure({ kind: 'yuan', value: exact }, priced))
  return found
}

/** "第二件半价" is a bargain. */
const PLACE = `第(${NUMBER})(?:[行款]|[${PIECES}](?!半价|打?.折))|最后[一那]?[行个款件]`

export const readAs = (said: RegExp | string, word: Word, cost = KNOWN) =>
  readPattern(said, cost, () => word)
const readNothing = (said: RegExp | string) => readAs(said, { kind: 'particle' })

/** Why somebody wants another size, or pays less. */
const REASON =
  '(?:回[家去]一?)?(?:穿着?|[试看]了?一?下?|买|腰|个子|尺码|颜色|[这那][件条])?(?:还是|也|都|又|说|觉得)?(?:有一?点点?|太|偏|嫌|不太?|很|挺|蛮|更)?'
const FIT = '(?:[大小紧松长短肥瘦厚薄贵深浅]|合适|合身|喜欢|好看|舒服)'

/** For whom it is doesn't matter, unless the shop has them among its customers. */
const PEOPLE =
  '(?:客人|顾客|熟人|学生|同学|老师|同事|朋友|闺蜜|人家|家里人|姐姐?|妹妹?|妈妈?|爸爸?|女儿|儿子|闺女|孩子|老公|老婆|外?婆婆?|奶奶|爷爷|母女|姐妹|夫妻|太太|公公|阿姨|美女|姑娘|大哥|伙子)'

const SOME = `${NUMBER}[${PIECES}]`
/** "三件不够，要五件", "账上五件，实际三件", and not "账上五件，少了三件" */
const INSTEAD = `改一下，[要拿]?(?![换改]|$)|${SOME}(?:不够卖?|太?[多少])了?，(?:[要给拿就]|给[她他们]*改成)?(?=${SOME})|有${SOME}[^，\\d]*，(?:[^，\\d]*，)?[就只]?(?=[退记要拿算]*${SOME})|(?:账|电脑|系统|单子)[上面里是有写着]*${SOME}，(?:[^，\\d]*(?:实际|只|就))?[有剩找到数是]*(?=${SOME})`

export const FIGURES: readonly WordReader<Word>[] = [
  readNumerals,
  // 八五折 and 85折 are 8.5 tenths.
  readPattern(
    /(?:给[她他]?|再|要)?打?了?个?((?<![\d.])\d(?:\.?\d)?|[一二三四五六七八九](?:点?[一二三四五六七八九])?)折(?:处理|优惠|[给算卖退](?=$|，))?/,
    KNOWN - 1,
    ([, said = '']) => {
      const digits = [...said.replace(/[.点]/, '')].map(readNumber).join('')
      return { kind: 'percent', value: Number(digits.padEnd(2, '0')) - 100 }
    },
  ),
  // "收一百，找她十一": what was given back wasn't received.
  readPattern(`，?[我要该应得再]*找[零了给她他]*(${NUMBER})(?:块钱?|元)?`, KNOWN, ([, said]) => {
    return { kind: 'yuan', value: -(readNumber(said) ?? 0) }
  }),
  readPattern(`(${NUMBER})[毛角]钱?(?!衣)`, KNOWN, ([, said]) => {
    return { kind: 'yuan', value: (readNumber(said) ?? 0) / 10 }
  }),
  // "零头九块不要了", "九块钱零头抹掉", "三毛不要了"
  readPattern(
    `(?=[^，]*(?:零头|抹|不[要收]了?，收)|.毛)[把那]*(?:零头)?(${NUMBER})(?:[块元]|(毛))?钱?的?(?:零头)?[她他我们人家就都]*(?:不[要收]|[抹免去算])掉?了?`,
    KNOWN,
    ([, said, isTenth]) => {
      const value = (readNumber(said) ?? 0) / (isTenth ? 10 : 1)
      return { kind: 'value', targetRef: '/discount', value, isMore: true }
    },
  ),
  // "两件一共", "两个姑娘一起买的", "给她妹妹"
  readNothing(
    `(?:(?:${NUMBER}|[有这那几])[个位])?(?:[给帮替]|卖给)?(?:[她他我]的?)?[老熟大小]?${PEOPLE}[俩们]?(?:一起[买要拿穿]|[买要]的|穿)?`,
  ),
  // "白色那件也要M", and no other
  readAs(/(?<=那[件条双个])也要(?=[SMLX\d大小])/, { kind: 'deed', deed: 'add' }, KNOWN - 1),
  // "只要两件，有一件挂回去了", "退三件就行，留一件卖", "只要一条，多扫了"
  readNothing(
    /(?<=[只就][要拿买退行好][^，]*)，(?=[^，]*(?:回去|留|不要|[补修]好|卖(?:$|，)))[有另剩留][^，]*|，多[打拿扫]了$/,
  ),
  // "她穿着有点小", "大了一码"
  readNothing(
    new RegExp(`(?!${FIT})${REASON}${FIT}了?(?:一?点点?|一[号码])?|${FIT}了(?:一?点点?|一[号码])?`),
  ),
  // "给她一百八"
  readAs(
    `给[她他们]*(?=${NUMBER}(?:块钱?|元)?(?:就[行好]|吧|$|，))`,
    { kind: 'control', field: '/paidAmount' },
    KNOWN - 1,
  ),
  // "一件按三十八给", "M码就行"
  readAs(
    /(?<=[\d一二三四五六七八九十百元块件条个双])给(?=吧?(?:$|，))|(?<=[码色的])就(?:[行好]|可以)/,
    { kind: 'particle' },
    KNOWN - 1,
  ),
  // "羊毛套头衫，159元的那款"
  readPattern(new RegExp(`(${NUMBER})[块元]?钱?的?那[款种个]的?`), KNOWN + 1, ([, said]) => {
    return { kind: 'particle', price: readNumber(said) }
  }),
  readAs(`带了?(?=${SOME})`, { kind: 'deed', deed: 'add' }),
  // "进价从五十涨到五十五"
  readNothing(`从?${NUMBER}[块元]?钱?(?=[涨降]到)`),
  // "收一百七算了"
  readNothing(/(?<=[\d一二三四五六七八九十百块元])[算行]了(?=$|，)/),
  // "黑色M到XL一样两件"
  readAs(`一样[来拿要]?(?=${NUMBER}[${PIECES}])`, { kind: 'each', axes: [] }, KNOWN - 1),
  // "袜子钱", and not "不退钱"
  readNothing(
    /(?<!不.|没.|少)钱|也是(?=各|[XSML\d])|(?<=[件条个双的码色SML\d])走|还是(?=[拿要])|(?<=[收算])个(?=[一二两三四五六七八九\d])/,
  ),
  // "她说L紧，拿XL吧"
  readNothing(`(?<=[SML\\d码])${FIT}(?=，)`),
  // "三件，算了还是两件"; at the end nobody wants anything any more.
  readPattern(/算了(?=，?[^，])/, KNOWN, ({ index }) => {
    return { kind: index === 0 ? 'particle' : 'correction' }
  }),
  // "要29的，颜色换成豆绿", "26012白色M码，就换这件"
  readNothing(
    /(?<=[换要]成?\w+码?的?)，颜色也?[换要]成?|要[大小]一[码号]，(?=换)|，?(?:你?给?[换改]一下|就?[换要拿][这那][件条个款双])(?=，?$|，[换改])/,
  ),
  readAs(INSTEAD, { kind: 'deed', deed: 'set' }),
  readAs(/(?<=(?:^|，)[她他]?|算了|价)还是/, { kind: 'is' }),
  // "来条26105", "拿那件焦糖色的风衣"
  readPattern(
    `(?<=[加搭记补带${MOVING}][了她他]?)(?<!不要)([${PIECES}])`,
    KNOWN - 1,
    ([, unit]) => ({ kind: 'count', quantity: 1, unit }),
  ),
  readPattern(`(${NUMBER})(个颜色|个?色|个尺?码)`, KNOWN - 1, ([, said, name = '']) => {
    const axes = [name.endsWith('色') ? 'colors' : 'sizes'] as const
    return { kind: 'each', axes, number: readNumber(said) }
  }),
  readPattern(PLACE, KNOWN, ([, said]) => ({ kind: 'place', place: readNumber(said) ?? -1 })),
]

/** What people say around a price: what goods cost now, what is taken off, and what goes to somebody for nothing. */

import { isTransfer, type Page } from '../page'
import { isBought } from '../plans/change'
import { countPieces, readControl } from '../plans/held'
import { isOneCell, linesOf, numbersOn } from '../plans/lines'
import { isLikelyAmount } from '../settled/knownAmount'
import { AMOUNT, END, ENOUGH, FILLER, money, PERSON, readYuan, TOTAL } from './amounts'
import { COUPONS, readOffers } from './offers'
import { NUMBER, readNumber, UNIT } from './spokenNumbers'
import { KNOWN, readPattern, type WordReader } from './tokens'
import type { ScreenWord } from './vocabulary'

export function readPriceWords(page: Page): readonly WordReader<ScreenWord>[] {
  return [
    ...PRICES,
    readWrongAmount(page),
    readOwnPrice(page),
    readNewPrice(page),
    // "其余的二十九一件", once the others are gone
    ...(isOneCell(page)
      ? [money(`(?:其[余他]|剩下|余下)的?(?=${AMOUNT}[一1每]${UNIT}${END})`, FILLER)]
      : []),
    ...readWrongCount(page),
    readRightCount(page),
    readCountLeft(page),
    ...(isTransfer(page) ? [] : [...readOffers(page), ...COUPONS, ...GIFTS]),
    // "算了，包不送了": it stays, and costs what it did.
    ...(linesOf(page).some(({ unitPrice }) => unitPrice === 0)
      ? [money(`不送(?:${PERSON}|了)*${END}`, ENOUGH)]
      : []),
  ]
}

const PRICE = '(?:进价|售价|零售价|批发价|单价|价格?|价钱)'

/** "一件一百二，五件六百" says the same twice. */
const readSum = readPattern<ScreenWord>(
  new RegExp(`(${NUMBER})${UNIT}(?:一共|就是|是|共)?(${AMOUNT})${END}`),
  KNOWN - 1,
  ({ input, index, 1: pieces, 2: sum }) => {
    const ahead = new RegExp(`(?:[一1每]${UNIT}(${AMOUNT})|(${AMOUNT})[一1每]${UNIT})[，,]$`).exec(
      input.slice(0, index),
    )
    const [each = 0, count = 0, total] = [ahead?.[1] ?? ahead?.[2], pieces, sum].map(readYuan)
    return ahead && each * count === total ? ENOUGH : undefined
  },
)

const PRICES: readonly WordReader<ScreenWord>[] = [
  // "凑个整，收三百七", and "一套收三百五": that is what all comes to.
  money(
    `(?:再|又|就|给|帮|替|${PERSON})*(?:[凑取算]个?整数?|通共|打包价?|一套|[两三四五]样(?:东西)?)[，,]?[算收就给]*(?!\\d{5})(?=${AMOUNT})`,
    TOTAL,
  ),
  // "整单减五十", and "总价便宜二十"; but "全部便宜五块" is said of each.
  money(
    `(?:整单|全单|总[共价数额]|一共|合计)(?:再|给|就|${PERSON})*(?:减|便宜|少收?|优惠|让|扣|去|抹)[了掉]?${PERSON}?(?=${AMOUNT})`,
    { kind: 'settles', what: 'discount' },
  ),
  money('凑(?=\\d{3}|[一二两三四五六七八九]百)|总额', TOTAL),
  // "三十二一件走量", and "按半价"
  money(`(?:走量|包邮)的?${END}|(?<=折)走${END}`, ENOUGH),
  money('[按给](?=半价|(?:会员)?打?.{1,3}折)', FILLER),
  // "便宜两块，36进的": what it comes to is said behind it.
  money(
    `(?:便宜|[降涨贵让减])[了掉]?${AMOUNT}[，,](?=(?:就|按|算|是)*${AMOUNT}(?:[进拿买卖给]的?)?${END})`,
    FILLER,
  ),
  money('老规矩', FILLER),
  // "给了张两百五"
  money(`(?<=[付给收]了?)张(?=${AMOUNT})`, FILLER),
  // "用优惠券减三十", and "积分抵二十"
  money(`用?(?:会员)?(?:积分|红包|(?:优惠|代金|抵用)券)(?:减|抵扣?|扣)?掉?(?=${AMOUNT})`, {
    kind: 'settles',
    what: 'discount',
  }),
  // "再减九块，正好一百七"
  money(
    `(?<=^|[，,])(?:再|又)?(?:便宜|[让减])[了掉]?${AMOUNT}[，,](?:正好|刚好|一共)(?=${AMOUNT}${END})`,
    TOTAL,
  ),
  // "老板说量大每件再让两块", and "会员生日，再减十块"
  money(
    '(?:量大|拿得多)(?=[每各])|(?:今天)?(?:过?生日|老顾客|熟客)[，,](?=.*(?:[减让折]|便宜))',
    FILLER,
  ),
  // "这件活动减二十", and "七折清掉"
  money(`活动(?=[减打让]|便宜|优惠)|(?<=折)(?:清仓?|处理)[掉了]*${END}`, FILLER),
  money(`不参加活动${END}`, ENOUGH),
  // "这五件免费，是上次少发的"
  money(`(?<=[，,])是?(?:上[次回趟]|以前|之前)(?:[少漏欠][发给来送]|答应|说好)了?的${END}`, ENOUGH),
  // "让她五十", and "每条让二十"
  money(`让(?:${PERSON}|利)?(?=${AMOUNT})`, { kind: 'dearer', sign: -1 }),
  // "比平时便宜三块" is said of a piece.
  money(`比(?:[这那现]个?(?:价|在)|平时|零售价?|上次|原来|以前|原价|标价)`, {
    kind: 'priceName',
    role: 'price',
  }),
  // "涨到七十八了", and "整单谈到七百": whether of one or of all, the amount says itself.
  money(
    `(?:后来|最后)?又?(?:(?:[涨降跌谈砍让减抬提调说讲抹]|便宜|优惠)价?到|[谈讲]成|恢复[到成]?)了?(?=${AMOUNT})`,
    FILLER,
  ),
  // "原价129，卖她110", and "从64涨到68": only the last holds.
  money(
    `(?:按?(?:[原正定标]价|吊牌价?|标签价?)|以前|原来|从)是?(?:${AMOUNT})(?:[，,]|(?=[涨降改减]))(?=[^，。,；;\\d]{0,4}${AMOUNT})`,
    FILLER,
  ),
  // "她想两百，我说两百四"
  money(
    `${PERSON}(?:只|就)?(?:想|说|讲|出|还|开)价?${AMOUNT}[，,](?=(?:我们?|老板)[^，。,；;\\d]{0,3}${AMOUNT}${END})`,
    FILLER,
  ),
  money(`(?:卖|批发?(?!价))给?${PERSON}(?=${AMOUNT})|批发(?!价)`, FILLER),
  // "二百八让到二百六", and "五十四是上回的价，这回五十"
  money(
    `(?<![\\d.])从?(?!\\d{4})${AMOUNT}(?:(?=(?:[涨降跌谈砍让减抬提讲]|便宜|优惠)价?[到成至]了?${AMOUNT})|是(?:上[次回趟]|以前|之前|原来)的?[进售单卖]?价[钱格]?[，,](?=[^，。,；;\\d]{0,6}${AMOUNT}))`,
    FILLER,
  ),
  // "批发价，一百一条", "团购的，一件八十" and "量大，七十五一件"
  money(
    `(?:(?:批发|团购|活动|熟人|老客户?)价?的?|特价|量大|拿得多)[，,](?=[^，。,；;\\d]{0,4}${AMOUNT})`,
    FILLER,
  ),
  // "对方只认五十五", "她最多出三百", and "折后两百八"
  money(
    `(?:${PERSON}|只|就|最多)*(?:认|(?:肯|愿意?|想|能)?(?<!换)出|肯给|[开出报喊]价|折后|打完折|算下来|到手)价?(?:是|就|了)*(?=${AMOUNT})`,
    FILLER,
  ),
  // "给个实在价两百二", and "按上次的一百三"
  money(
    `(?:[给按算]?个?(?:实在|实惠|优惠|友情|内部|员工|熟人|同行|清仓|处理|活动|走量|折扣|特|团购|批|底)价|按?上[次回]的)(?=${AMOUNT})`,
    FILLER,
  ),
  money(`不是.{1,3}折[，,]?(?=应?该?是?.{1,3}折)`, FILLER),
  money(`(?:抹零|优惠|减)(?:以?后|完)(?:是|就)?(?=${AMOUNT})`, TOTAL),
  money(`(?<=每${UNIT}|各)多(?:[收算给]${PERSON}?)?(?=${NUMBER}(?:块|元))`, {
    kind: 'dearer',
    sign: 1,
  }),
  money(`(?<=每${UNIT}|各)少[收算给]${PERSON}?(?=${AMOUNT})`, { kind: 'dearer', sign: -1 }),
  money(`少[收算要]${PERSON}(?=${AMOUNT})`, { kind: 'settles', what: 'discount' }),
  // "不优惠了", and "不二价"
  money(`不(?:再)?(?:优惠|便宜)了${END}|优惠(?:取消|去掉|不要|算)了?${END}`, FILLER),
  money(`不[二讲还]价了?${END}`, ENOUGH),
  // "一件收一百二", and "收个五十"
  money(`(?<=[一1每]${UNIT})(?:只|就|才)*[收卖给算拿]${PERSON}?(?=${AMOUNT})`, FILLER),
  money(`(?<=[收付给算减让宜])个(?=${AMOUNT})`, FILLER),
  // "单价写错了，一百四"
  money(`${PRICE}[写打记说报算看]错了?${END}`, FILLER),
  // "进价六十六，比上次贵两块"
  money(`(?<=${AMOUNT}[，,])比[上平原以].(?:[贵高低涨降多少]|便宜)了?${AMOUNT}${END}`, FILLER),
  money('总价(?=.{1,4}折)', { kind: 'all' }),
  // "客人说贵，让了二十"
  money(`${PERSON}?(?:说|讲|嫌|觉得)(?:太|有点|价钱?|价格)*[贵高]了?点?(?=[，,])`, FILLER),
  // "客人还价四百五"
  money(`(?:客人|顾客)?(?:${PERSON})?(?:说|讲|还到|还价到?)(?=${AMOUNT}${END})`, FILLER),
  readSum,
  // "不能再少了", "一百二一件拿走", and "三十块的价"
  money(`不能再[少低便宜]+了?${END}`, ENOUGH),
  money(
    `(?<=${AMOUNT}(?:[一1每]?${UNIT})?)(?:卖?给${PERSON}|[拿带]走|[进拿买]的|拿下|才对|成交|卖[了的吧]*|照[收算卖]|走|结|的价钱?)${END}`,
    FILLER,
  ),
  // "也这个价"
  money(
    `(?:也|还|都|就|按|是|算)*(?:这个?|那个?|同样的?|一样的?|同|老)(?:价钱|价格|价)${END}`,
    ENOUGH,
  ),
  // "价钱跟上回一样"
  money(
    `(?:${PRICE}(?:[还都也]是?|就)*[跟和同照按]?|[照按])(?:上[次回趟]|以前|之前|原来)的?(?:价格?|一样|算|来|走)?的?${END}`,
    ENOUGH,
  ),
  // "进价没变", and "针织衫原价"
  money(
    `${PRICE}(?:[还都也]是?)*(?:[不没][变动改涨]|照旧|老样子|原来的)了?${END}|(?:[这那][个件条双套]的?)?(?:${PRICE}?(?:改回|恢复成?|还是|回到)|就?[按照]着?)?(?:(?:[原正照标]|正常|标签|吊牌)价(?:收|算|给|卖|走)?|[不没](?:有)?打折了?)${END}|(?<=折.*)[不没]打${END}|不用?[改动变]价格?${END}`,
    ENOUGH,
  ),
  money('会员(?=[打价]|[^，。,]{1,3}折)', FILLER),
]

/** "七十八的进价", of goods that are bought */
function readOwnPrice(page: Page): WordReader<ScreenWord> {
  const price = isBought(page) ? '进货?价|拿货价' : '售价|卖价'
  return money(`(?<=${AMOUNT}(?:[一1每]?${UNIT})?)的(?:${price}|单价)${END}`, FILLER)
}

/** "包涨价了，五十五一个"; but of "涨价了，两块" they only cost two more. */
function readNewPrice(page: Page): WordReader<ScreenWord> {
  return readPattern(
    new RegExp(`[涨降]价了?[，,](?=[^，。,；;\\d]{0,4}?(${AMOUNT})(?:[一1每]${UNIT})?${END})`),
    KNOWN - 2,
    ([, said]) => (isLikelyAmount(readYuan(said) ?? 0, page) ? FILLER : undefined),
  )
}

/** "剩两件每件减十块", once the others are gone */
function readCountLeft(page: Page): WordReader<ScreenWord> {
  return readPattern(
    new RegExp(`(?:剩下?|余下)的?(${NUMBER})${UNIT}(?=[每各])`),
    KNOWN - 1,
    ([, left]) => (readNumber(left) === countPieces(linesOf(page)) ? { kind: 'all' } : undefined),
  )
}

/** "是十八，不是八", of eight pieces */
function readRightCount(page: Page): WordReader<ScreenWord> {
  return readPattern(
    new RegExp(`(?:应该)?是(?=${AMOUNT}[，,]?不是(${AMOUNT})${END})`),
    KNOWN - 1,
    ([, wrong]) => (isOfPieces(readYuan(wrong), page) ? { kind: 'quantityName' } : undefined),
  )
}

function isOfPieces(wrong: number | undefined, page: Page): boolean {
  const lines = linesOf(page)
  return countPieces(lines) === wrong && lines.every(({ unitPrice }) => unitPrice !== wrong)
}

/** "不是三十，是三十二": only one of them holds, for whatever was thirty. */
function readWrongAmount(page: Page): WordReader<ScreenWord> {
  const prices = linesOf(page).map(({ unitPrice }) => unitPrice)
  const settled = (['paid', 'discount'] as const).map((what) => {
    return [what, readControl(what === 'paid' ? '/paidAmount' : '/discount', page)] as const
  })
  return readPattern(
    new RegExp(
      `不是(${AMOUNT})(?:[，,]|(?=应该|而是|是))(?=(?:应该|而)?是?${AMOUNT})|(?<=${AMOUNT}[，,]?)不是(${AMOUNT})${END}`,
    ),
    KNOWN - 1,
    ([, ahead, behind]) => {
      // "不是26037，是26008"
      if (numbersOn(page).includes(ahead ?? behind ?? '')) return undefined
      const wrong = readYuan(ahead ?? behind)
      const [what] = settled.find(([, yuan]) => yuan === wrong) ?? []
      if (!what || prices.includes(wrong)) return FILLER
      return ahead ? { kind: 'settles', what } : { kind: 'question' }
    },
  )
}

/** "不是八，十八", where eight pieces stand there: eighteen in all. */
function readWrongCount(page: Page): readonly WordReader<ScreenWord>[] {
  const isCount = (said: string | undefined) => isOfPieces(readNumber(said), page)
  const right = `(?:应该|而)?是?(${NUMBER})${END}`
  return [
    readPattern(new RegExp(`不是(${NUMBER})[，,](?=${right})`), KNOWN - 2, ([, wrong]) =>
      isCount(wrong) ? { kind: 'filler', says: 'inAll' } : undefined,
    ),
    readPattern(new RegExp(`(?<=不是(${NUMBER})[，,])${right}`), KNOWN - 2, ([, wrong, said]) => {
      const quantity = readNumber(said)
      return isCount(wrong) && quantity ? { kind: 'count', quantity, unit: '件' } : undefined
    }),
  ]
}

/** What goes to somebody for nothing; a transfer only sends it. */
const GIFTS: readonly WordReader<ScreenWord>[] = [
  money(
    `(?:[白就]?送${PERSON}的?[，,]?)?(?:(?<!先|暂时)不[要算收]钱|没[算收]钱|免费|不收费)|[白就]?送给?${PERSON}(?:的|了)?${END}|白送${END}|(?:[当算是]个?|(?<=[，,]))(?:赠品|[搭附白]?送的|搭的)${END}`,
    { kind: 'yuan', value: 0 },
  ),
  money(`(?:[白搭赠附]送|[搭附]?赠|送${PERSON})(?:${PERSON})?(?=${NUMBER}${UNIT}|[个件条双])`, {
    kind: 'deed',
    deed: 'present',
  }),
]

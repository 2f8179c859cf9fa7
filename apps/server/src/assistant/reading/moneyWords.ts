/** What people say around an amount of money: who pays how much, what is left to pay, and what goods cost now. */

import { readDiscount } from './figures'
import { isExchange, isPurchase, isTransfer, type Page } from './page'
import { amountOf, countPieces } from './plans/held'
import { linesOf } from './plans/lines'
import { LATER } from './sayings'
import { NUMBER, readNumber, UNIT } from './spokenNumbers'
import { KNOWN, readPattern, type WordReader } from './tokens'
import type { ScreenWord } from './vocabulary'

const END = '(?=$|[，。,；;！!])'
const AMOUNT = `${NUMBER}(?:块钱?|元)?(?!${UNIT}|[折码\\d.]|成(?!交))`
const PERSON = '(?:[我你她他您]们?|客人|对方|人家)'
const MONEY = '(?:钱款?|[货全尾余现]?款子?|(?<!转)账款?|尾数)'
const METHOD = '(?:现金?|微信|支付宝|刷卡|转账)'
/** What stands between the money and its verb says only when and how much of it. */
const BETWEEN = `(?:已经?|都|全部?|也|就|当场|直接|今天|刚|先|现在|${PERSON})*`
const LEFT = '(?:剩下?|余下|剩余|其[余他]|差|欠|少|尾款|余款|没付|余(?=[^下款]))的?(?:部分|钱|款)*'
const PAY = '[付给收转汇交打结退]'
const ODD_CHANGE = `(?:[几两]?[毛分块]+钱?的?)?(?:零头|零钱|尾数)(?:[她他就都也给]|${PERSON})*(?:不[要收算用]|[抹免去算省])[了掉吧]*`
const AWAY = '(?:过去|过来|回来|出去|到账?|掉|上|来)'

const money = (said: string, word: ScreenWord): WordReader<ScreenWord> =>
  readPattern(new RegExp(said, 'i'), KNOWN - 1, () => word)

const PAID = { kind: 'settles', what: 'paid' } as const
const FILLER = { kind: 'filler' } as const
const ENOUGH = { kind: 'filler', says: 'enough' } as const
const TOTAL = { kind: 'total' } as const

const PAYMENTS: readonly WordReader<ScreenWord>[] = [
  // "她转了我一千二", and "今天给七百"
  money(
    `(?:${MONEY})?(?:[付收转汇交]|打[款钱]?|(?:今天|现在|先|只)给)(?:了|${AWAY}|${PERSON})*(?=${AMOUNT})`,
    PAID,
  ),
  // "全款转过去了", "钱都付过了", "现结", and "清了"
  money(
    `${MONEY}${BETWEEN}${PAY}(?:${AWAY}|给?${PERSON})?[清完齐掉好过]?了?${END}|${BETWEEN}(?:[付给收结交]?[清齐讫]了|[付收结交]清|[付给收结交][好完]了)${END}|现款?[付结]清?${END}|${MONEY}${BETWEEN}(?:到账|到位)了?${END}|${MONEY}?两清了?${END}|(?:改成?)?全款${END}|现款${END}|[付给]的[钱款]${END}|当面[点结付]清了?${END}|(?:现在|马上|当场)就?[付给结][清钱]?${END}`,
    { kind: 'reckoned', control: 'payInFull' },
  ),
  // "货款没付", and "先不收钱"
  money(
    `(?:${MONEY})?${BETWEEN}(?:还|暂时|一分)*(?:没有?[付给收结转]|未[付收结]|不[付给]|(?<=先|暂时)不[收结])(?:${MONEY}|呢)?${END}`,
    { kind: 'onCredit' },
  ),
  // "订金一千，收到了", "两百七现金收到了", and "支付宝已到账"
  money(`(?<=${AMOUNT}[，,])${BETWEEN}[付给收转汇交]${AWAY}?了${END}`, ENOUGH),
  money(`(?<=${AMOUNT}${METHOD}?)${BETWEEN}[付给收转汇交]${AWAY}?了${END}`, PAID),
  money(`(?<=${METHOD})${BETWEEN}(?:[付给收转扫刷]?${AWAY}|[付给收转扫刷])[了的]?${END}`, FILLER),
  // "付款：微信", and "客人自己扫的码"
  money(`(?:付款|收款|支付)(?:方式)?[：:是用]*(?=${METHOD})`, FILLER),
  money(`(?:自己)?扫[的了]?码[付的了]*${END}`, ENOUGH),
  money(`扫了?(?=${AMOUNT})`, PAID),
  // "转来三百，九块不要了"
  money(`(?<=${AMOUNT}[，,])(?:那|剩|差)?${AMOUNT}(?:就|也)?(?:不要|不收|免|算|抹)了${END}`, {
    kind: 'reckoned',
    control: 'payInFull',
  }),
  // "等发票来了再付", "提货再补齐", and "款下周三到"
  money(
    `(?:等.{1,8}|[提取到]货时?|来拿时?)再[来]?[付给结补][清齐]?${END}|${MONEY}${LATER}[一二三四五六日]?(?:再|才)?(?:到账?|来)${END}`,
    { kind: 'onCredit', isRest: true },
  ),
  // "货款一千四已转"
  money(`(?<=${AMOUNT})已经?[付给收转汇交结]${END}`, PAID),
  // "打了一千过去"
  money(`(?<=[付给收转汇交打]了?${AMOUNT})(?:${AWAY}|给${PERSON})+了?${END}`, FILLER),
  // "收四百二，差的算了"
  money(
    `(?<=${AMOUNT}.*)${LEFT}(?:就|都|也|给|${PERSON})*(?:算了|免了|抹了|不[要收]了?|不用[补给付]了?)${END}`,
    { kind: 'reckoned', control: 'payInFull' },
  ),
  // "微信付一百，剩下现金"
  money(`${LEFT}(?:就|用|付|给|都|再)*(?=${METHOD}[付给收]?了?${END})`, {
    kind: 'reckoned',
    control: 'payInFull',
  }),
  // "她扫了支付宝", and "刷的卡"
  money(`[扫刷转付收给]了?(?=${METHOD}${END})`, FILLER),
  money(`刷(?:的|了|${PERSON})*(?:信用|银行)?卡`, { kind: 'method', method: 'other' }),
  money(`付一?部分[，,]?(?=${AMOUNT})`, PAID),
  // "付现五百"
  money(`现(?=${AMOUNT})`, { kind: 'method', method: 'cash' }),
  money(`一半(?=${METHOD})`, FILLER),
  // "零头去了，三百一"
  money(`${ODD_CHANGE}[，,][算收就]?(?=${AMOUNT}${END})`, { kind: 'total' }),
  // "零头不要", and "几毛钱零头抹了"
  money(`${ODD_CHANGE}${END}`, { kind: 'reckoned', control: 'roundOff' }),
]

const OWING = `(?:先|都|就|也|全|再|给?${PERSON})*(?:[欠挂赊记]着|欠|[挂记赊抵]账|[记挂]在?${PERSON}?的?账上|记[上着]|月结|到付|${LATER}(?:${NUMBER}号)?(?:再|来)*[付给结补还清]?)`
const HALF = '一半'

/** "余下四十九下次给", "差的挂着", "还欠五十", and "付一半欠一半" */
function readDebts(page: Page): readonly WordReader<ScreenWord>[] {
  const half = amountOf(linesOf(page)) / 2
  const yuanOf = (said: string | undefined) => {
    return said === HALF ? half : readNumber(said?.replace(/块钱?|元/, ''))
  }
  const sum = `(${AMOUNT}|${HALF})`
  return [
    readPattern(
      new RegExp(
        `(?:${LEFT}${sum}?${OWING}|${MONEY}?(?:先|都|还|就)*(?:[欠挂记]着|月结|货到付款?|到付|[记挂算]在?${PERSON}?的?(?:账上|头上))|(?:还|就|再)*(?:欠|差)${PERSON}?${sum}(?:没[给付结])?)${END}`,
      ),
      KNOWN - 1,
      ({ 0: said, 1: rest, 2: debt }) => {
        const isRest = new RegExp(`^(?:${LEFT}|还|就|再|欠|差)`).test(said)
        return { kind: 'onCredit', isRest, owed: yuanOf(rest ?? debt) }
      },
    ),
    // "付一半", and "先付七成"
    readPattern(
      new RegExp(`(?<=[付给收了结转交])(?:一半|(${NUMBER})成(?!交)|百分之(${NUMBER}))`),
      KNOWN - 2,
      ([, tenths, percent]) => {
        const share = tenths ? (readNumber(tenths) ?? 0) / 10 : (readNumber(percent) ?? 50) / 100
        const value = Math.round(2 * half * share * 100) / 100
        return value > 0 ? { kind: 'yuan', value } : { kind: 'question' }
      },
    ),
    money(`(?:又|再|后来)[又再]?(?:付|给|收|转|交|汇)(?:了|${AWAY}|${PERSON})*(?=${AMOUNT})`, {
      ...PAID,
      isMore: true,
    }),
  ]
}

const PRICE = '(?:进价|售价|零售价|批发价|单价|价格?|价钱)'

const PRICES: readonly WordReader<ScreenWord>[] = [
  // "凑个整，收三百七", and "一套收三百五": that is what all comes to.
  money(
    `(?:再|又|就|给|帮|替|${PERSON})*(?:[凑取算]个?整数?|通共|打包价?|一套|[两三四五]样(?:东西)?)[，,]?[算收就给]*(?!\\d{5})(?=${AMOUNT})`,
    TOTAL,
  ),
  // "整单减五十", and "总价便宜二十"; but "全部便宜五块" is said of each.
  money(
    `(?:整单|全单|总[共价]|一共|合计)(?:再|给|就|${PERSON})*(?:减|便宜|少收?|优惠|让|扣)[了掉]?${PERSON}?(?=${AMOUNT})`,
    { kind: 'settles', what: 'discount' },
  ),
  money('凑(?=\\d{3}|[一二两三四五六七八九]百)|总额', TOTAL),
  // "三十二一件走量", and "按半价"
  money(`(?:走量|包邮)的?${END}`, ENOUGH),
  money('按(?=半价|.{1,3}折)', FILLER),
  money('老规矩', FILLER),
  // "给了张两百五"
  money(`(?<=[付给收]了?)张(?=${AMOUNT})`, FILLER),
  // "用优惠券减三十", and "积分抵二十"
  money(`用?(?:会员)?(?:积分|红包|(?:优惠|代金|抵用)券)(?:减|抵扣?|扣)?掉?(?=${AMOUNT})`, {
    kind: 'settles',
    what: 'discount',
  }),
  // "让她五十", and "每条让二十"
  money(`让(?:${PERSON}|利)?(?=${AMOUNT})`, { kind: 'dearer', sign: -1 }),
  // "比平时便宜三块" is said of a piece.
  money(`比(?:平时|零售价?|上次|原来|以前|原价|标价)`, { kind: 'priceName', role: 'price' }),
  // "涨到七十八了", and "整单谈到七百": whether of one or of all, the amount says itself.
  money(`(?:[涨降跌谈砍让减抬提调说讲]|便宜|优惠)价?到了?(?=${AMOUNT})`, FILLER),
  // "原价129，卖她110", and "从64涨到68": only the last holds.
  money(
    `(?:按?(?:[原正定标]价|吊牌价?|标签价?)|以前|原来|从)是?(?:${AMOUNT})(?:[，,]|(?=[涨降改减]))(?=[^，。,；;\\d]{0,4}${AMOUNT})`,
    FILLER,
  ),
  money(`卖给?${PERSON}(?=${AMOUNT})|批发(?!价)`, FILLER),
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
  // "不是三十，是三十二": only one of them holds.
  money(
    `不是${AMOUNT}(?:[，,]|(?=应该|而是|是))(?=(?:应该|而)?是?${AMOUNT})|(?<=${AMOUNT}[，,]?)不是${AMOUNT}${END}`,
    FILLER,
  ),
  money(`不是.{1,3}折[，,]?(?=应?该?是?.{1,3}折)`, FILLER),
  money(`(?:抹零|优惠|减)(?:以?后|完)(?:是|就)?(?=${AMOUNT})`, TOTAL),
  money(`(?<=每${UNIT}|各)少[收算给]${PERSON}?(?=${AMOUNT})`, { kind: 'dearer', sign: -1 }),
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
  // "客人还价四百五"
  money(`(?:客人|顾客)?(?:${PERSON})?(?:说|讲|还到|还价到?)(?=${AMOUNT}${END})`, FILLER),
  // "不能再少了", "一百二一件拿走", and "三十块的价"
  money(`不能再[少低便宜]+了?${END}`, ENOUGH),
  money(
    `(?<=${AMOUNT}(?:[一1每]?${UNIT})?)(?:卖?给${PERSON}|[拿带]走|拿下|才对|成交|卖了?|结|的价钱?)${END}`,
    FILLER,
  ),
  // "也这个价"
  money(
    `(?:也|还|都|就|按|是|算)*(?:这个?|那个?|同样的?|一样的?|同|老)(?:价钱|价格|价)${END}`,
    ENOUGH,
  ),
  // "进价没变", and "针织衫原价"
  money(
    `${PRICE}(?:[还都也]是?)*(?:[不没][变动改涨]|照旧|老样子|原来的)了?${END}|(?:${PRICE}?(?:改回|恢复成?|还是|回到)|按)?(?:(?:[原正照]|标签|吊牌)价(?:收|算|给|卖|走)?|不打折了?)${END}`,
    ENOUGH,
  ),
  money('会员(?=[打价]|[^，。,]{1,3}折)', FILLER),
]

/** "记李思琪账上": nobody has paid yet. "名下" says only whose it is. */
function readAccounts(page: Page): readonly WordReader<ScreenWord>[] {
  const whom = isPurchase(page) ? 'supplier' : 'customer'
  const account = '(?:的?账上|的?账户上?|头上|名下)'
  return [
    money(`[记挂算]在?(?=[^，。,；;]{2,8}${account})`, { kind: 'cue', whom }),
    money(`(?:的?账上|的?账户上?|头上)${END}`, { kind: 'onCredit' }),
    money(`名下|的[账单]${END}`, FILLER),
    // "供应商填顺达制衣"
    money('(?:客户|顾客)(?:栏|名)?(?:就?是|填|写|选择?|[叫改换]成?为?)', {
      kind: 'cue',
      whom: 'customer',
    }),
    money('(?:供应商|厂家|供货商)(?:栏|名)?(?:就?是|填|写|选择?|[叫改换]成?为?)', {
      kind: 'cue',
      whom: 'supplier',
    }),
  ]
}

/** What goes to somebody for nothing; a transfer only sends it. */
const GIFTS: readonly WordReader<ScreenWord>[] = [
  money(
    `(?:[白就]?送${PERSON}的?[，,]?)?(?:(?<!先|暂时)不[要算收]钱|没[算收]钱|免费|不收费)|[白就]?送${PERSON}(?:的|了)?${END}|白送${END}|[当算是]个?(?:赠品|送的|搭的)${END}`,
    { kind: 'yuan', value: 0 },
  ),
  money(`(?:[白搭赠附]送|[搭附]?赠|送${PERSON})(?:${PERSON})?(?=${NUMBER}${UNIT}|[个件条双])`, {
    kind: 'deed',
    deed: 'present',
  }),
]

/** Of the only goods there, all get cheaper by what is taken off some: "第二件半价", and "买二送一". */
function readOffers(page: Page): readonly WordReader<ScreenWord>[] {
  const [, another] = linesOf(page)
  const held = countPieces(linesOf(page))
  const takeOff = (percent: number, pieces: number, said: string): ScreenWord | undefined => {
    const isCounted = held === 0 && new RegExp(`${COUNTS[pieces]}${UNIT}`).test(said)
    const isOfThese = !another && (held === pieces || isCounted)
    return isOfThese ? { kind: 'percent', value: percent / pieces } : undefined
  }
  return [
    readPattern(
      new RegExp(`第二${UNIT}(?:打?(.{1,3})折|半价)`),
      KNOWN - 1,
      ({ input, index, 1: said }) => {
        const percent = said && said !== '对' ? readDiscount(said) : -50
        return percent === undefined ? undefined : takeOff(percent, 2, input.slice(0, index))
      },
    ),
    readPattern(
      /[买满]([一二两三])[件条个]?送一[件条个]?/,
      KNOWN - 1,
      ({ input, index, 1: said }) =>
        takeOff(-100, (readNumber(said) ?? 0) + 1, input.slice(0, index)),
    ),
    // "满四百减三十"
    readPattern(new RegExp(`满(${NUMBER})(?:块|元)?(?=减)`), KNOWN - 1, ([, said]) =>
      (readNumber(said) ?? 0) <= amountOf(linesOf(page)) ? FILLER : undefined,
    ),
  ]
}

const COUNTS: Readonly<Record<number, string>> = { 2: '[两2]', 3: '[三3]', 4: '[四4]' }

/** What is paid for an exchange is what its goods leave open. */
export function readMoneyWords(page: Page): readonly WordReader<ScreenWord>[] {
  return [
    ...PRICES,
    ...(isExchange(page) ? [] : [...PAYMENTS, ...readDebts(page), ...readAccounts(page)]),
    ...(isTransfer(page) ? [] : [...readOffers(page), ...GIFTS]),
  ]
}

/** The words of questions about the business. A new one goes into the table; a new notion needs a topic that knows it. */

import { SALES_PAYMENT_METHODS } from '@corvane/shared/ai'
import { PAYMENT_METHOD_LABELS } from '@corvane/shared/ledger'
import { withoutSmallTalk } from '@corvane/shared/recognition'
import { readSpecs, type SpecWord } from '../words/specs'
import { cutWords, KNOWN, readList, readPattern, readTable, type WordReader } from '../words/tokens'
import { type ShopWords, withoutEnding } from '../words/words'
import { type IsMeant, type Period, readDays } from './days'

export type FilterKind =
  'product' | 'category' | 'color' | 'size' | 'customer' | 'supplier' | 'clerk' | 'method'

export interface FilterWord {
  readonly kind: 'filter'
  readonly by: FilterKind
  /** Nothing for all of them. */
  readonly value: string
}

type QuestionWord =
  | { readonly kind: 'days'; readonly period?: Period | undefined; readonly isMeant?: IsMeant }
  | FilterWord
  | { readonly kind: 'notion'; readonly notions: readonly Notion[] }
  /** All of them, without a name. */
  | { readonly kind: 'shop'; readonly name?: string }
  /** Asks, and says nothing of what. */
  | { readonly kind: 'filler' }
  /** Of all colours, or else of all that was named last. */
  | { readonly kind: 'all'; readonly by?: FilterKind }
  /** Since the first day, unless others are named. */
  | { readonly kind: 'ever' }
  /** The books know days, and no hours. */
  | { readonly kind: 'hour' }
  /** Who or what was asked about before. */
  | { readonly kind: 'pronoun' }

/** What a question can be about, alone or together: 客户 that 欠. */
const NOTIONS = [
  [
    'sold',
    `卖{|了|出|出去|掉|得|的|货} {销售|营业|成交}{|额} 销量 营收 生意 业绩 开{单|了} 单数 {几|多少}{单|笔} 订单
     {卖得|卖的|生意|业绩}{好吗|多吗|好不好} {好卖|畅销}吗 做{|了}`,
  ],
  [
    'best',
    '{|最}{多|好} {畅销|热销}{|款} 好卖 爆款 卖得{好|最好|最多} 买{得|的}最多 排行{|榜} 排名 {销量|销售|销售额}前{十|10}{|名}',
  ],
  ['worst', '滞销 滞销款 卖不动 卖得差 卖得最差 卖得最少 卖得不{|太}好 卖得慢 压货 积压 不好卖'],
  ['trend', '趋势 走势 曲线 每天 每日 走向'],
  ['monthly', '每月 每个月 按月'],
  ['compared', '比上个月 比上月 环比 和上个月比 和上月比 跟上个月比 比上个月同期'],
  ['returned', '退货 退回 退了 退得 退换 退换货 退的货 退款'],
  ['stock', '库存 存货 还剩 剩 剩下 现货 有货 还有 还有货 没了'],
  [
    'missing',
    '{没有|没|零}库存 {断|缺|补}货 {要|该}补 补什么 没货{|了} 快没{|货|有}{|了} {|要|快}卖完{|了}',
  ],
  ['profit', '毛利 毛利率 利润 赚 赚了 赚钱 挣 挣了'],
  // What is left of it when the shop's own costs are paid.
  ['netProfit', '净利 净利润 纯利 纯利润 净赚'],
  ['cost', '成本 进价'],
  ['bought', '进货 进货额 采购 进了 进的货 收{|了|到}{|多少|几件}货'],
  [
    'owed',
    '{|还有}谁{|还}欠{|得|着|了} 欠{|了|得|款|钱|着|不欠}{|钱} 赊{|账} 应收 结清 {|谁|还有谁|还有多少}没{付|还|给|结}{|钱|清} 还差 差多少',
  ],
  ['received', '收款 收入 收 收了 收到 收{|了|到}{|多少}货款 进账 到账 收支 流水'],
  ['spent', '支出 付 付款 付了 付给 给了 花 花了 花掉'],
  ['expenses', '费用 开支 开销 杂费 花费'],
  // The shop buys, too: "本月买了多少" is asked about.
  ['customers', '{客户|会员|顾客}{|是谁} {|谁}{买|拿}{|了|过|得|的}'],
  // What the shop pays for goods.
  ['suppliers', '供应商 厂家 货款'],
  // "欠我": whoever it is, he owes the shop.
  ['owedToUs', '欠我 欠我们'],
  ['payable', '应付'],
  // Prices, and what was paid later: the books know only what was paid.
  [
    'untold',
    '卖多少钱 售价 单价 多少钱一件 多少钱一条 客单价 平均客单价 库存金额 库存价值 还{款|钱|账|了}',
  ],
  ['clerks', '{店员|员工|导购}{|是谁} 谁{卖|卖得|开单|业绩|的业绩}'],
  // Which goods they were, and not how much.
  ['goods', '{卖|买|拿}了{什么|些什么|哪些} {买|拿}过{什么|哪些} {买|拿|卖出}什么'],
  ['categories', '各分类 分类 品类 各品类'],
] as const
export type Notion = (typeof NOTIONS)[number][0]

const readVocabulary = readTable<QuestionWord>([
  [
    { kind: 'filler' },
    `， 。 , ？ ? ！ ! 、 那{|么|边} 的 了 吗 呢 吧 啊 呀 是 有 在 还 都 也 又 就 和 被 请 请问 帮我 给我 给 {我|咱}{|们}{|店} 看看 看一下 查 查查 查一下 一下 告诉我
     {算|统计|汇总}一下 算算 能不能 是不是 到底 有没有{|人} 来着 不是 不对 错了 算了 {|我}{问|说}的是 我是{问|说}
     {想|要}{看|知道} 共 总 里 里面 多少 多少钱 多少件 几件 几条 几双 几个 几套 几只 几 哪些 哪个 哪几个 哪 什么 啥 咋样 怎么样 怎样 怎么 如何
     情况 件 条 双 个 套 只 钱 额 金额 数 数量 件数 商品 货 货品 款 款式 {货|款}号 东西 衣服 店里 本店 前十 前十名 前10 前10名 列表 明细 的是谁
     最近的`,
  ],
  [{ kind: 'all' }, '一共 合计 总的 加起来 {所有|全部}{|的|人}'],
  [{ kind: 'all', by: 'color' }, '{所有|全部}{|的}颜色'],
  [{ kind: 'all', by: 'size' }, '{所有|全部}{|的}{尺码|码}'],
  [{ kind: 'ever' }, '总共 累计'],
  [{ kind: 'shop' }, '{两|几|每}{个|家}店 两店 {所有|全部|各}{|门}店 所有的店'],
  [{ kind: 'pronoun' }, '{他|她|它}{|们} {这|那}{款|件|条|双}'],
  [{ kind: 'hour' }, '早上 上午 中午 下午 晚上 凌晨 几点 点钟 小时 刚才 刚刚 上{|一}次 上回'],
  ...NOTIONS.map(([notion, said]) => [{ kind: 'notion', notions: [notion] }, said] as const),
  // Two at once: "买得最多的" may be goods.
  [{ kind: 'notion', notions: ['customers', 'best'] }, '买{得|的}最多的是谁'],
  [{ kind: 'notion', notions: ['clerks', 'best'] }, '{卖得|卖的|业绩}最{多|好|高}的是谁'],
  [
    { kind: 'notion', notions: ['payable', 'owed'] },
    `欠{谁|人家|别人|供应商|厂家} {我|咱}{|们}{|店}{|里}{|现在|目前}{|一共|总共|到底}{|还}欠{|了|着|钱|款}
     {我|咱}{|们}{|店}还有多少{|钱|货款}没{付|还|给|结}{|钱|清}`,
  ],
  ...SALES_PAYMENT_METHODS.map(
    (value) => [{ kind: 'filter', by: 'method', value }, PAYMENT_METHOD_LABELS[value]] as const,
  ),
])

const PRODUCT_NUMBER = /(?<![\da-z.])([a-z]*\d{3,}[\da-z]*(?:-\d+)*)(?![\d.]|\s*[年月日天元块])/i

/** "26011", and not "圆领T恤" */
export function isProductNumber(product: string): boolean {
  return /^[A-Z\d-]+$/.test(product)
}

/** Those who may be called by a part of their name. */
export const PEOPLE = ['customer', 'supplier', 'clerk'] as const
/** More than any two words of the language: a name may happen to hold them. */
const PART_OF_PERSON = 3 * KNOWN

/** A category goes before a part of a product's name: 裤子 are all of them. */
function readFilters(words: ShopWords): readonly WordReader<QuestionWord>[] {
  const filters = (by: FilterKind, values: readonly string[]) =>
    values.map((value) => [value, { kind: 'filter', by, value }] as const)
  const namesOfProducts = words.products.map(({ name }) => name)
  return [
    readList<QuestionWord>([
      ...words.shops.map((name) => [name, { kind: 'shop', name }] as const),
      ...filters('category', words.categories),
      ...PEOPLE.flatMap((by) => filters(by, words[`${by}s`])),
      // 东街分店 is 东街, too.
      ...words.shops.map(
        (name) => [name.replace(/(?<=..)分?店$/, ''), { kind: 'shop', name }] as const,
      ),
    ]),
    readPattern(PRODUCT_NUMBER, KNOWN, ([, number = '']) => {
      return { kind: 'filter', by: 'product', value: number.toUpperCase() }
    }),
    readPartsOfNames('product', namesOfProducts),
    ...PEOPLE.map((by) => readPartsOfNames(by, words[`${by}s`], PART_OF_PERSON)),
    ...readSpecs(words).map(readSpecFilter),
  ]
}

/** "黑色", and "M" */
function readSpecFilter(read: WordReader<SpecWord>): WordReader<QuestionWord> {
  return (text, at) =>
    read(text, at).flatMap(({ word, ...place }) => {
      const [value, another] = word.kind === 'color' ? [word.value] : word.values
      const filter = value && !another && ({ kind: 'filter', by: word.kind, value } as const)
      return filter ? [{ ...place, word: filter }] : []
    })
}

export function readQuestionWords(text: string, words: ShopWords, now: Date) {
  const parted = withoutSmallTalk(text, [...words.customers, ...words.suppliers])
    // "26011 28码" and "26011L码" are two words.
    .replace(/(?<=[a-z\d])\s+(?=[a-z\d])|(?<=\d{3})(?=X*[SML]码)/gi, '，')
    .replace(/\s+/g, '')
    // "不是昨天，是前天"
    .replace(/(?<!是)不是.*?是[问说]?(?!多少)/, '')
  const readers = [readVocabulary, ...readDays(now), ...readFilters(words)]
  const read = cutWords<QuestionWord>(parted, readers)
  const [first] = read
  const says = (kinds: RegExp) =>
    read.some((word) => kinds.test(word.kind === 'filter' ? word.by : word.kind))
  if (!first || says(/notion|unknown/)) return read
  // "黑色有吗", and "今天怎么样"
  const isOfStock = parted.includes('有') && says(/product|category|color|size/)
  const notion = isOfStock ? 'stock' : /怎|咋|如何/.test(parted) && 'sold'
  return notion ? [...read, { ...first, kind: 'notion', notions: [notion] } as const] : read
}

/** Any part of a name that has a Chinese character: who asks about 针织 means all that is knitted. */
function readPartsOfNames(by: FilterKind, names: readonly string[], cost = KNOWN) {
  const joined = names.join('\n').toUpperCase()
  return (text: string, at: number) => {
    const found = []
    for (let end = at + 2; end <= text.length; end += 1) {
      const value = withoutEnding(text.slice(at, end).toUpperCase())
      if (!joined.includes(value)) break
      const word = { kind: 'filter', by, value } as const
      if (/[\u4e00-\u9fff]/.test(value)) found.push({ word, length: end - at, cost })
    }
    return found
  }
}

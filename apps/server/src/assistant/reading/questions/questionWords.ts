/** The words of questions about the business. A new one goes into the table; a new notion needs a topic that knows it. */

import { SALES_PAYMENT_METHODS } from '@corvane/shared/ai'
import { PAYMENT_METHOD_LABELS } from '@corvane/shared/ledger'
import { readSpecs, type SpecWord } from '../words/specs'
import {
  cutWords,
  KNOWN,
  readList,
  readPattern,
  readTable,
  type Token,
  type WordReader,
  type WordTable,
} from '../words/tokens'
import type { ShopWords } from '../words/words'
import { type DaysWord, readDays } from './days'
import { readPartsOfNames } from './nameParts'

/** What a question can be about, alone or together: 客户 that 欠. */
export type Notion =
  | 'sold'
  | 'best'
  | 'worst'
  | 'trend'
  | 'monthly'
  | 'compared'
  | 'returned'
  | 'stock'
  | 'missing'
  | 'profit'
  /** What is left of it when the shop's own costs are paid. */
  | 'netProfit'
  | 'cost'
  | 'bought'
  | 'owed'
  /** "欠我": whoever it is, he owes the shop. */
  | 'owedToUs'
  | 'payable'
  /** What something costs: the books know what was paid. */
  | 'price'
  | 'received'
  | 'spent'
  | 'expenses'
  | 'customers'
  | 'suppliers'
  | 'clerks'
  | 'categories'
  /** Which goods they were, and not how much. */
  | 'goods'

export type FilterKind =
  'product' | 'category' | 'color' | 'size' | 'customer' | 'supplier' | 'clerk' | 'method'

export interface FilterWord {
  readonly kind: 'filter'
  readonly by: FilterKind
  readonly value: string
}

export type QuestionWord =
  | DaysWord
  | FilterWord
  | { readonly kind: 'notion'; readonly notion: Notion }
  | { readonly kind: 'shop'; readonly name: string }
  | { readonly kind: 'allShops' }
  /** Asks, and says nothing of what. */
  | { readonly kind: 'filler' }
  /** Since the first day, unless others are named. */
  | { readonly kind: 'ever' }
  /** The books know days, and no hours. */
  | { readonly kind: 'hour' }

const notion = (name: Notion) => ({ kind: 'notion', notion: name }) as const

const VOCABULARY: WordTable<QuestionWord> = [
  [
    { kind: 'filler' },
    `， 。 , ？ ? ！ ! 、 那 的 了 吗 呢 吧 啊 是 有 在 还 都 和 被 请 请问 帮我 给我 我 我们 我店 看看 看一下 查 查查 查一下 一下 告诉我
     想知道 现在 目前 一共 共 总 里 里面 合计 多少 多少钱 多少件 几件 几条 几双 几个 几套 几只 几 哪些 哪个 哪几个 哪 什么 怎么样 怎样 怎么 如何
     情况 件 条 双 个 套 只 钱 额 金额 数 数量 件数 商品 货 货品 款 款式 东西 衣服 店里 本店 前十 前十名 前10 前10名 列表 明细 是谁
     最近的`,
  ],
  [{ kind: 'ever' }, '总共 累计'],
  [
    { kind: 'allShops' },
    '两个店 两家店 两店 几个店 几家店 所有店 所有的店 所有门店 全部店 全部门店 各店 各门店 每个店 每家店',
  ],
  [{ kind: 'hour' }, '早上 上午 中午 下午 晚上 凌晨 几点 点钟 小时 刚才 刚刚'],
  [
    notion('sold'),
    `卖 卖了 卖出 卖掉 卖得 卖的 销售 销售额 销量 营业 营业额 营收 生意 成交 成交额 开单 开了 单数 几单 多少单 买 买了 买过 买得 买的
     业绩 卖货`,
  ],
  [
    notion('best'),
    '最多 最好 多 好 畅销 畅销款 热销 热销款 好卖 爆款 卖得好 卖得最好 卖得最多 排行 排行榜 排名',
  ],
  [notion('worst'), '滞销 滞销款 卖不动 卖得差 卖得最差 卖得最少 卖得慢 压货 积压 不好卖'],
  [notion('trend'), '趋势 走势 曲线 每天 每日 走向'],
  [notion('monthly'), '每月 每个月 按月'],
  [notion('compared'), '比上个月 比上月 环比 和上个月比 和上月比 跟上个月比 比上个月同期'],
  [notion('returned'), '退货 退回 退了 退换 退换货 退的货 退款'],
  [notion('stock'), '库存 存货 还剩 剩 剩下 现货 有货 还有 还有货'],
  [
    notion('missing'),
    '没有库存 没库存 零库存 没货 没货了 断货 缺货 补货 要补 该补 补什么 快没货 快没货了 快卖完 快卖完了 要卖完 卖完',
  ],
  [notion('profit'), '毛利 毛利率 利润 赚 赚了 赚钱 挣 挣了'],
  [notion('netProfit'), '净利 净利润 纯利 纯利润 净赚'],
  [notion('cost'), '成本 进价'],
  [notion('bought'), '进货 进货额 采购 进了 进的货'],
  [
    notion('owed'),
    '谁欠 谁还欠 谁欠得 谁没付 欠 欠了 欠得 欠款 欠钱 欠着 赊 赊账 应收 结清 没结清 没付 没还',
  ],
  [notion('received'), '收款 收入 收 收了 收到 进账 到账 收支 流水'],
  [notion('spent'), '支出 付款 付了 付给 花 花了 花掉'],
  [notion('expenses'), '费用 开支 开销 杂费 花费'],
  [notion('customers'), '客户 会员 顾客 谁买 谁买得 谁买了'],
  [notion('suppliers'), '供应商 厂家'],
  [notion('owedToUs'), '欠我 欠我们'],
  [notion('payable'), '应付 我欠 我还欠 我们欠 我们还欠 欠谁 我欠谁 我们欠谁 欠供应商 欠厂家'],
  [notion('price'), '卖多少钱 售价 单价 多少钱一件 多少钱一条 客单价 平均客单价 库存金额 库存价值'],
  [notion('clerks'), '店员 员工 导购 谁卖 谁卖得 谁开单'],
  [
    notion('goods'),
    '卖了什么 卖了些什么 卖了哪些 买什么 买了什么 买了些什么 买了哪些 买过什么 买过哪些 卖出什么',
  ],
  [notion('categories'), '各分类 分类 品类 各品类'],
  ...SALES_PAYMENT_METHODS.map(
    (value) => [{ kind: 'filter', by: 'method', value }, PAYMENT_METHOD_LABELS[value]] as const,
  ),
]

const readVocabulary = readTable(VOCABULARY)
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
  return [
    readList<QuestionWord>([
      ...words.shops.map((name) => [name, { kind: 'shop', name }] as const),
      ...filters('category', words.categories),
      ...filters('customer', words.customers),
      ...filters('supplier', words.suppliers),
      ...filters('clerk', words.clerks),
    ]),
    readPattern(PRODUCT_NUMBER, KNOWN, ([, number = '']) => {
      return { kind: 'filter', by: 'product', value: number.toUpperCase() }
    }),
    readPartsOfNames(
      words.products.map(({ name }) => name),
      (value) => ({ kind: 'filter', by: 'product', value }),
    ),
    ...PEOPLE.map((by) =>
      readPartsOfNames(
        words[`${by}s`],
        (value) => ({ kind: 'filter', by, value }) as const,
        PART_OF_PERSON,
      ),
    ),
    ...readSpecs(words).map(readSpecFilter),
  ]
}

/** "黑色", and "M" */
function readSpecFilter(read: WordReader<SpecWord>): WordReader<QuestionWord> {
  return (text, at) =>
    read(text, at).flatMap(({ word, ...place }) => {
      const filter = filterOf(word)
      return filter ? [{ ...place, word: filter }] : []
    })
}

function filterOf(word: SpecWord): FilterWord | undefined {
  if (word.kind === 'color') return { kind: 'filter', by: 'color', value: word.value }
  const [value, another] = word.kind === 'size' ? word.values : []
  return value && !another ? { kind: 'filter', by: 'size', value } : undefined
}

export function readQuestionWords(
  text: string,
  words: ShopWords,
  now: Date,
): readonly Token<QuestionWord>[] {
  // "26011 28码" are two words.
  const parted = text.replace(/(?<=[a-z\d])\s+(?=[a-z\d])/gi, '，').replace(/\s+/g, '')
  return cutWords(parted, [readVocabulary, ...readDays(now), ...readFilters(words)])
}

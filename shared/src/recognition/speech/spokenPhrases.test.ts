/*
 * Checks what the shop's voice functions make of spoken Chinese phrases, from quantities and
 * prices to colours, products, customers and shops. Each row of a table names a place, the words
 * said there and the text expected back. The place picks a listener, which wraps one function and
 * reduces its result to a string, so that a single assertion fits every row. An empty string
 * stands for no usable answer, and in the product and shop listeners a question mark shows that
 * the match was not settled. The listeners share small fixed lists of names, so changing a list
 * can change what its rows should expect.
 */
import { describe, expect, it } from 'vitest'
import { rankPartnerRowsBySyllableAlignment } from '../matching/partnerNames'
import { decideSalesProductMatch } from '../matching/salesIntent'
import { matchInventoryTransferShopNames } from '../matching/shopNames'
import { listClothingSizeDetachCandidates } from './codeSizeSplit'
import { resolveSpokenSkuAttributes } from './spokenAttributes'
import { resolveExistingSpokenProductMatrixCell } from './spokenMatrix'
import {
  normalizeAttributeSizeField,
  normalizeIpv4AddressField,
  normalizeOrderBillSearch,
  normalizePartnerSearchField,
  normalizePriceDecimal,
  normalizeProductCodeField,
  normalizeProductListSearch,
  normalizeQuantityInteger,
  normalizeStatementSearchField,
} from './voiceNormalisers'
import { normalizePurchaseAgentTranscript, normalizeQuickSaleTranscript } from './voiceTranscripts'

/**
 * 酒红 is the only red here, and the rows for 红色 and 深红 rely on that: another red would give those
 * words a second candidate. Nothing is green or grey, which leaves 绿色 and 灰色 without an answer.
 */
const COLORS = ['黑色', '酒红', '藏青', '米白', '深蓝']
/**
 * There is no plain L, so that the row for L shows it isn't taken for XL or 3XL. Only 175/92A
 * contains 175, which lets 一七五 mean one size.
 */
const SIZES = ['S', 'M', 'XL', '3XL', '38', '39', '40', '175/92A']
const SHOPS = ['东门店', '津湾店', '2号仓', '三号店']
const CUSTOMERS = ['张丽华', '陈建国', '刘芳服装店']
/**
 * Two products share the code T1003, so the bare code has to offer both, while T1003连衣裙 settles on
 * one.
 */
const PRODUCTS = ['T1003__连衣裙', 'T1003__牛仔裤', 'K318__七分裤', '百褶裙']

/**
 * `namedEntries` is a function declaration further down; hoisting makes it usable here while the
 * module loads.
 */
const catalog = { colors: namedEntries(COLORS), sizes: namedEntries(SIZES) }

/** What the shop understands of a phrase, by where it is said. An empty answer asks again. */
const LISTENERS = {
  // Like the other field listeners, this compares only `primary`; the candidates and applied steps
  // of the result are not checked.
  quantity: (rawText: string) => normalizeQuantityInteger({ rawText }).primary,
  price: (rawText: string) => normalizePriceDecimal({ rawText }).primary,
  'product search': (rawText: string) => normalizeProductListSearch({ rawText }).primary,
  'product code': (rawText: string) => normalizeProductCodeField({ rawText }).primary,
  'order search': (rawText: string) => normalizeOrderBillSearch({ rawText }).primary,
  'statement search': (rawText: string) => normalizeStatementSearchField({ rawText }).primary,
  'partner search': (rawText: string) => normalizePartnerSearchField({ rawText }).primary,
  'size name': (rawText: string) => normalizeAttributeSizeField({ rawText }).primary,
  'printer address': (rawText: string) => normalizeIpv4AddressField({ rawText }).primary,
  assistant: (rawText: string) => normalizePurchaseAgentTranscript({ rawText }).primary,
  'quick sale': (rawText: string) => normalizeQuickSaleTranscript({ rawText }).primary,
  colour: (colorName: string) => {
    // Only the colour is passed, so the row tests that axis alone. Any status other than
    // `resolved` reads as an empty answer.
    const { color } = resolveSpokenSkuAttributes({ colorName }, catalog)
    return color.status === 'resolved' ? color.entry.name : ''
  },
  size: (sizeName: string) => {
    const { size } = resolveSpokenSkuAttributes({ sizeName }, catalog)
    return size.status === 'resolved' ? size.entry.name : ''
  },
  'colour and size': (said: string) => {
    // The first space parts colour from size, so a phrase for this place needs one between the
    // two; words after a second space would be dropped.
    const [axis1Value, axis2Value] = said.split(' ')
    const cell = resolveExistingSpokenProductMatrixCell({
      catalog: { axis1: catalog.colors, axis2: catalog.sizes },
      profile: 'apparel',
      axis1Value,
      axis2Value,
    })
    // Shows the names of the entries found rather than the words said: 米白色 一七五 comes back as 米白
    // 175/92A.
    return cell ? `${cell.axis1.name} ${cell.axis2.name}` : ''
  },
  'code with size': (said: string) =>
    listClothingSizeDetachCandidates(said)
      .map(({ keyword, size }) => `${keyword} ${size}`)
      .join(', '),
  product: (productCode: string) => {
    const candidates = PRODUCTS.map((code) => ({ productCode: code }))
    const match = decideSalesProductMatch({ productCode }, candidates)
    if (match.kind === 'existing') return match.product.productCode
    // The question mark is added however many candidates there are. K318 has one product and still
    // expects K318__七分裤?, since the bare code only leads to a choice.
    return match.kind === 'choose'
      ? `${match.candidates.map((candidate) => candidate.productCode).join(' or ')}?`
      : ''
  },
  'first customer listed': (said: string) =>
    rankPartnerRowsBySyllableAlignment(
      CUSTOMERS.map((name) => ({ name })),
      said,
      1,
    )
      .map(({ name }) => name)
      .join(),
  shop: (said: string) => {
    const { kind, candidates } = matchInventoryTransferShopNames(namedEntries(SHOPS), said)
    const names = candidates.map(({ name }) => name).join(' or ')
    // Only an exact match stands without a question mark: 东 门店 gives 东门店, but 东门 gives 东门店?. For
    // `none` the mark is left off too, so that an empty list of candidates stays an empty string.
    return kind === 'exact' || kind === 'none' ? names : `${names}?`
  },
} as const

/**
 * The place is typed by the keys of LISTENERS, so a misspelt one doesn't compile. Several phrases
 * appear under two places on purpose of contrast: 三十八码 is no quantity but is size 38. In 九块九两件 the
 * space put before 两件 keeps 9 and 2 apart, so the quantity is 2; as a price, 九块九一件 gives 9.9
 * because a count of one leaves the price clear, while 十块钱三件 gives nothing.
 */
const PHRASES: readonly (readonly [
  place: keyof typeof LISTENERS,
  said: string,
  understood: string,
])[] = [
  ['quantity', '三十五件', '35'],
  ['quantity', '两件。', '2'],
  ['quantity', '十二', '12'],
  ['quantity', '一百零五条', '105'],
  ['quantity', '两百五', '250'],
  ['quantity', '来三十个', '30'],
  ['quantity', '1,200件', '1200'],
  ['quantity', '黑色三十八码两件', '2'],
  ['quantity', 'T1003三十五件', '35'],
  ['quantity', '九块九两件', '2'],
  ['quantity', '两三件', ''],
  ['quantity', '三五件', ''],
  ['quantity', '十几件', ''],
  ['quantity', '三十多件', ''],
  ['quantity', '三十八两件', ''],
  ['quantity', '一百三件', ''],
  ['quantity', '三件或者五件', ''],
  ['quantity', '三到五件', ''],
  ['quantity', '十二点五', ''],
  ['quantity', '三十八码', ''],
  ['quantity', '五十块', ''],
  ['quantity', '三件套', ''],
  ['quantity', '3XL', ''],
  ['quantity', '减两件', ''],
  ['quantity', '随便', ''],

  ['price', '九块九', '9.9'],
  ['price', '三块五', '3.5'],
  ['price', '三块半', '3.5'],
  ['price', '三块零五', '3.05'],
  ['price', '十二块五毛', '12.5'],
  ['price', '十块零五毛', '10.5'],
  ['price', '六十九块九毛九', '69.99'],
  ['price', '八毛五', '0.85'],
  ['price', '三点五', '3.5'],
  ['price', '一百二', '120'],
  ['price', '一千二百八十块钱', '1280'],
  ['price', '39.9元', '39.9'],
  ['price', '九块九一件', '9.9'],
  ['price', '一件八十', '80'],
  ['price', '百分之二十', '20'],
  ['price', '十块钱三件', ''],
  ['price', '八十一件', ''],
  ['price', '三五十块', ''],
  ['price', '五块多', ''],
  ['price', '原价五十现在三十', ''],
  ['price', '便宜五块', ''],
  ['price', '零售价八十八', '88'],

  ['product search', 'T幺零零三', 'T1003'],
  ['product search', '找一下黑色连衣裙。', '黑色连衣裙'],
  ['product search', '七分裤', '七分裤'],
  ['product search', 'K三幺八七分裤', 'K318七分裤'],
  ['product search', '三八零一百褶裙', '3801百褶裙'],
  ['product search', '七匹狼', '七匹狼'],
  ['product search', '二零零一两件套', '2001两件套'],
  ['product code', '款号是t二零零一', 'T2001'],
  ['product code', 'T 1 0 0 3', 'T1003'],
  ['product code', 'T幺零零三杠二', 'T1003-2'],
  ['product code', 'K三幺八连衣裙', 'K318/连衣裙'],
  ['product code', 'K三幺八T恤', 'K318/T恤'],
  ['product code', '两千零二十四四角裤', '2024/四角裤'],
  ['product code', 'K三幺八分体泳衣', 'K318/分体泳衣'],
  ['product code', 'K三幺八万能裤', 'K318/万能裤'],
  ['order search', 'SO二零二四零三零一', 'SO20240301'],
  ['order search', 'S O 二零二四零三零一', 'SO20240301'],
  ['statement search', '零三零一', '0301'],
  ['statement search', '上月货款', '上月货款'],
  ['partner search', '幺三八 零零幺三 八零零零', '13800138000'],
  ['partner search', '尾号八零零零', '8000'],
  ['partner search', '王 大 明', '王大明'],
  ['size name', '三叉', '3XL'],
  ['printer address', '一九二点一六八点一点一百', '192.168.1.100'],
  ['printer address', '一九二点一六八点一', ''],

  ['assistant', 'T1003三十八码两件', 'T1003 三十八码两件'],
  ['assistant', 'T100338码', 'T1003 38码'],
  ['assistant', 'T1003三叉黑色两件', 'T1003 三叉黑色两件'],
  ['assistant', 'T1003XL码一件', 'T1003XL码一件'],
  ['assistant', '黑色三十八码两件', '黑色三十八码两件'],
  ['quick sale', '嗯，张丽华要T1003四十码', '嗯，张丽华要T1003 四十码'],
  ['quick sale', '呃。', ''],

  ['colour', '黑的', '黑色'],
  ['colour', '酒红色', '酒红'],
  ['colour', '红色', '酒红'],
  ['colour', '深红', '酒红'],
  ['colour', '绿色', ''],
  ['colour', '灰色', ''],
  ['size', '三十八码', '38'],
  ['size', '四十', '40'],
  ['size', '三叉', '3XL'],
  ['size', 'xl 码', 'XL'],
  ['size', '四十五码', ''],
  ['size', 'L', ''],
  ['colour and size', '黑色 三十八码', '黑色 38'],
  ['colour and size', '米白色 一七五', '米白 175/92A'],
  ['colour and size', '绿色 三十八码', ''],

  ['code with size', 'T1003三叉', 'T10033 XL, T1003 3XL'],
  ['code with size', 't一零零三xl', 'T1003 XL, T100 3XL'],
  ['code with size', '连衣裙XL', ''],

  ['product', 'T1003连衣裙', 'T1003__连衣裙'],
  ['product', 'T1003', 'T1003__连衣裙 or T1003__牛仔裤?'],
  ['product', 'K318', 'K318__七分裤?'],
  ['product', '百折裙', '百褶裙'],
  ['product', 'T1004连衣裙', ''],

  ['first customer listed', '章丽花', '张丽华'],
  ['first customer listed', '陈建国', '陈建国'],
  ['shop', '东门店', '东门店'],
  ['shop', '东门', '东门店?'],
  ['shop', '东 门店', '东门店'],
  ['shop', '金湾店', '津湾店?'],
  ['shop', '3号店', ''],
]

describe('what is said in the shop', () => {
  // Each row becomes a test of its own, with its three strings filled into the title, so one
  // failing phrase doesn't hide the results of the others.
  it.each(PHRASES)('%s: "%s" means "%s"', (place, said, understood) => {
    expect(LISTENERS[place](said)).toBe(understood)
  })
})

/**
 * The name doubles as the id, so names must be unique within a list.
 */
function namedEntries(names: readonly string[]) {
  return names.map((name) => ({ id: name, name }))
}

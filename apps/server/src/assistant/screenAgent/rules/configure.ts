/** One product made other than it is: its colours and sizes, how many of each, what it costs, how it is packed. */

import { DRAFT_REF, type ScreenAgentPageSnapshot } from '@corvane/shared/ai'
import { ownValue } from '@corvane/shared/sync'
import {
  FIGURE,
  MONEY,
  PACKS,
  PIECES,
  readNumber,
  readPrice as readYuan,
  UNIT,
  writeItemNumber,
} from '../spokenNumbers'
import { cellsOf, countSpecs, readSpecs, type SpecAxis, type SpokenSpecs } from '../spokenSpecs'
import { collectionOf, invoke, lineAt, linesOf, type ProductLine, type Rule } from './answer'
import { askWhetherEach } from './askedBefore'
import { readNamedProduct } from './namedProduct'
import { askWhetherPrice, PRICE_DELTA, readPriceChange } from './prices'

/**
 * Turns what is said of one product into a single call of configureProductLine, or into a question
 * where the words could be taken two ways. configureProduct finds the product in the wish itself
 * or in those said before it, and what is left of the words becomes its rest. readChange passes
 * that rest to the readers in turn, and the first change found is merged with the product's target
 * and collection into the arguments. For prices and counts, named specs become cells, while a wish
 * without any is meant for the whole product.
 */
interface Product {
  /** How the tool finds it again. */
  readonly target: { readonly lineRef: string } | { readonly targetIdentity: string }
  /** Missing when what was said may be written in another way on the list. */
  readonly line: ProductLine | undefined
  /** What is said of it. */
  readonly rest: string
  /** It was changed by what was said just before. */
  readonly isContinued?: boolean
}

/**
 * The keys are spread straight into the tool's arguments, so readers must name them as the tool
 * does. A key called question is kept for the user and is not sent.
 */
type Change = Readonly<Record<string, unknown>> | { readonly question: string }
type ChangeReader = (
  text: string,
  product: Product,
  page: ScreenAgentPageSnapshot,
) => Change | undefined

/**
 * The bare 改 must stay last. If it came first, "白色改成米白" would leave 成米白 as the new name.
 */
const BECOMES = '(?:改成|改为|改到|换成|变成|改)'

/**
 * The first reader with a result wins, and a question is a result too. readAxisChange has to come
 * after the readers of prices and counts, because it splits at 改成 as well and would take 十件 for
 * the name of a spec.
 */
const READERS: readonly ChangeReader[] = [
  readProductField,
  readSpecMode,
  readPack,
  readPrice,
  readQuantity,
  readAxisChange,
]

/** "T1003红色M改成十件", "第一行按盒卖", "K777加白色"; on the form of a new product without naming it */
export const configureProduct: Rule = (text, page, earlier) => {
  if (!page.toolNames.includes('configureProductLine')) return undefined
  // A product named in the wish itself goes before one carried over from earlier wishes.
  const product = readProduct(text, page) ?? findEarlierProduct(text, page, earlier)
  const change = product && readChange(product, page)
  if (change && 'question' in change) return { question: String(change.question) }
  if (change) {
    const { target, line } = product
    // The line knows its own list. The active one is the fallback for a product without a line or
    // a line without a list.
    const collection = line?.collectionRef
      ? { collectionRef: line.collectionRef }
      : collectionOf(page, 'configureProductLine')
    return invoke('configureProductLine', { ...collection, ...target, ...change })
  }
  // Reached when no product was found, and also when no reader understood the rest. completeAnswer
  // recognises this question by its ending 哪款商品？ and puts the reply before the old sentence:
  // "T1003" after "改成十件" becomes "T1003改成十件". Keep the two in step.
  const isChange = new RegExp(`${BECOMES}.*[${PIECES}${PACKS}元块]$`).test(text)
  return isChange ? { question: `“${text}”说的是哪款商品？` } : undefined
}

function readChange(product: Product, page: ScreenAgentPageSnapshot): Change | undefined {
  for (const read of READERS) {
    const change = read(product.rest, product, page)
    if (change) return change
  }
  return undefined
}

/** "T1003红色改成十件，黑色改成五件": the black ones are of the same product. */
function findEarlierProduct(
  text: string,
  page: ScreenAgentPageSnapshot,
  earlier: readonly string[],
): Product | undefined {
  const products = earlier.map((wish) => readProduct(wish, page))
  const last = products.filter((product) => product !== undefined).at(-1)
  // Once an earlier wish has changed something, a bare count is enough: after "T1003红色改成十件",
  // "黑色五件" is read as a change too.
  const isContinued = new RegExp(`${BECOMES}|只[要留]`).test(earlier.join())
  return last && { ...last, rest: text, isContinued }
}

function readProduct(text: string, page: ScreenAgentPageSnapshot): Product | undefined {
  const lines = linesOf(page)
  const draft = lines.find(({ lineRef }) => lineRef === DRAFT_REF)
  // With a draft on the page, the whole text is about it, so neither a place nor a name is looked
  // for.
  if (draft) return { target: { lineRef: DRAFT_REF }, line: draft, rest: text }
  // "第二行的红色改成十件" gives the ordinal 二 and the rest 红色改成十件. Once a place is said, the text is not
  // searched for a product name, even if there is no such line.
  const [place, ordinal = ''] = /^第(.+?)行的?/.exec(text) ?? []
  if (place) {
    const line = lines.find(({ lineRef }) => lineRef === lineAt(ordinal, page))
    return line && { target: { lineRef: line.lineRef }, line, rest: text.slice(place.length) }
  }
  const named = readNamedProduct(text, page)
  if (!named) return undefined
  const { name, rest } = named
  const [line] = named.lines
  // New products are never found by name; of the others, the tool asks which is meant.
  const isNew = line?.isNewProductDraft && named.lines.length === 1
  return { target: isNew ? { lineRef: line.lineRef } : { targetIdentity: name }, line, rest }
}

/**
 * Each word must be two characters long, as readProductField cuts off exactly two before the
 * lookup.
 */
const PRODUCT_FIELDS: Readonly<Record<string, string>> = {
  款号: 'productCode',
  货号: 'productCode',
  条码: 'barcode',
  备注: 'description',
  说明: 'description',
  分类: 'categoryName',
}

/** "货号K888", "分类上衣": only the form of a new product has them. */
function readProductField(text: string, { line }: Product): Change | undefined {
  const [, word = '', value] = /^(.{2})(?:是|叫|为)?(.+)$/.exec(text) ?? []
  const field = ownValue(PRODUCT_FIELDS, word)
  const isCode = field === 'productCode' || field === 'barcode'
  // Codes pass through writeItemNumber, while descriptions and categories stay as they were said.
  const written = isCode ? writeItemNumber(value ?? '') : value
  return field && line?.lineRef === DRAFT_REF ? { productFields: { [field]: written } } : undefined
}

function readSpecMode(text: string): Change | undefined {
  if (/^不分(?:颜色|尺码|规格|和|、)+$/.test(text)) return { targetMode: 'single' }
  const mode = new RegExp(`^${BECOMES}?(单|多)规格$`).exec(text)?.[1]
  return mode ? { targetMode: mode === '单' ? 'single' : 'multi' } : undefined
}

/** "按盒卖", "一盒十二件", "十二件一盒" */
function readPack(text: string): Change | undefined {
  const shown = new RegExp(`^${BECOMES}?按(${UNIT})(?:卖|算|填写?|显示|计价|报价)?$`)
  const unit = shown.exec(text)?.[1]
  if (unit) return { packPlan: { viewUnit: PACKS.includes(unit) ? 'pack' : 'piece' } }
  // Both orders give the same plan: "一盒十二件" and "十二件一盒" have the unitName 盒 and the ratio 12. A
  // ratio of zero is not taken.
  const [, unitBefore, ratioBehind] =
    new RegExp(`^(?:一|1|每)([${PACKS}])(?:装|是|有)?(${FIGURE})[${PIECES}]$`).exec(text) ?? []
  const [, ratioBefore, unitBehind] =
    new RegExp(`^(${FIGURE})[${PIECES}](?:一|1|每)([${PACKS}])$`).exec(text) ?? []
  const unitName = unitBefore ?? unitBehind
  const ratio = readNumber(ratioBehind ?? ratioBefore)
  return unitName && ratio ? { packPlan: { unitName, ratio } } : undefined
}

const PRICE_CHANGE = `(?:打?${FIGURE}折|${PRICE_DELTA})`
/**
 * Holds exactly one capturing group, since readPrice takes specs, word and amount by their
 * position in the match.
 */
export const PRICE_WORD = '(成本价?|进(?:货?价)?|零售价|档案价|售价|卖价|单价|价格)'

/** "成本六十", "售价按加价", "红色改成八十块" */
function readPrice(
  said: string,
  product: Product,
  page: ScreenAgentPageSnapshot,
): Change | undefined {
  const text = said.replace(new RegExp(`^每[${PIECES}]`), '')
  const named = new RegExp(
    `^(.*?)${PRICE_WORD}(?:都|全部)?(?:${BECOMES}|按照?|是|为|要|定)?(.+)$`,
  ).exec(text)
  // 卖 already says that a price follows, so a bare figure will do: "红色卖八十". After 改成 the plain
  // pattern takes MONEY alone, and other figures go on to readQuantity, which may ask whether a
  // price was meant.
  const sold = new RegExp(`^(.*?)(?:都|全部)?(卖)(${MONEY}|${FIGURE})$`).exec(text)
  const plain =
    new RegExp(`^(.*?)(?:都|全部)?${BECOMES}(${MONEY})$`).exec(text) ??
    new RegExp(`^(.*?)(?:都|全部)?(${PRICE_CHANGE})$`).exec(text)
  // Without a word for the price it counts as 单价: "红色改成八十块" gives 红色, 单价 and 八十块.
  const [specText, word, amount] = (named ?? sold)?.slice(1) ?? [plain?.[1], '单价', plain?.[2]]
  const specs = readSpecs(specText ?? '', page)
  const price = amount && readPriceOperation(amount)
  if (!specs || !price) return undefined
  // The form of a new product has a cost and a selling price, so 单价, 价格 or no word at all leaves
  // open which is meant.
  if (product.line?.lineRef === DRAFT_REF && /^[单价]/.test(word ?? '')) {
    return { question: '请说进价还是售价' }
  }
  const role = roleOf(word ?? '', product, page)
  const plan =
    countSpecs(specs) === 0
      ? { scope: 'all', role, price }
      : { scope: 'cells', role, cells: cellsOf(specs).map((cell) => ({ ...cell, price })) }
  return { pricingPlan: [plan] }
}

function readPriceOperation(said: string) {
  if (/^(?:系统)?加价率?(?:算|计算)?$/.test(said)) return { kind: 'markup' }
  // A fixed amount is tried before a relative one: 八十块 sets 80. The check for undefined lets a
  // price of zero through.
  const value =
    readYuan(said) ?? readNumber(new RegExp(`^(${FIGURE})(?:块钱?|元)?$`).exec(said)?.[1])
  if (value !== undefined) return { kind: 'set', value }
  const change = readPriceChange(said)
  return change && { kind: change.operation, value: change.value }
}

/**
 * The same word means different prices on different pages. 单价 is the purchaseCost where goods are
 * bought or returned to the supplier, and the saleDeal elsewhere; 售价 is the archiveRetail on the
 * former and on a draft. 零售 and 档案 mean the archiveRetail on any page.
 */
function roleOf(
  word: string,
  { target }: Product,
  { toolNames, context }: ScreenAgentPageSnapshot,
) {
  if (/零售|档案/.test(word)) return 'archiveRetail'
  const isSelling = /售|卖/.test(word)
  if ('lineRef' in target && target.lineRef === DRAFT_REF) {
    return isSelling ? 'archiveRetail' : 'catalogCost'
  }
  const isBought =
    toolNames.includes('changeCostPrices') ||
    ('activeCollectionRef' in context && context.activeCollectionRef === 'purchaseReturn')
  if (isBought) return isSelling ? 'archiveRetail' : 'purchaseCost'
  return /成本|进/.test(word) ? 'catalogCost' : 'saleDeal'
}

/** "红色M改成十件", "只要黑色十件"; of a new product in its form: "库存十件" */
function readQuantity(
  text: string,
  { target, line, isContinued }: Product,
  page: ScreenAgentPageSnapshot,
): Change | undefined {
  const isDraftForm = 'lineRef' in target && target.lineRef === DRAFT_REF
  const verb = isDraftForm
    ? `(?:期初)?库存(?:${BECOMES}|是|有)?`
    : `(?:数量)?(?:都|全部)?(?:${BECOMES}|只要|只留)`
  // A count without a verb is accepted in two cases: after an earlier change, or on the draft form
  // if the text ends in a unit.
  const isPlain = isContinued || (isDraftForm && new RegExp(`${UNIT}$`).test(text))
  const found = matchCount(text, verb) ?? (isPlain ? matchCount(text, '') : undefined)
  const [, before = '', eachBefore, said = '', behind = '', eachBehind, number, unit = ''] =
    found ?? []
  const quantity = readNumber(number)
  // Specs may stand on either side of the verb: before it in "红色M改成十件", behind it in "只要黑色十件".
  const specs = readSpecs(`${before} ${behind}`, page)
  // "2001换成2002" exchanges goods: that many were never meant.
  const isGoods = said.includes('换') && unit === ''
  if (quantity === undefined || !specs || isGoods) return undefined
  if (isDraftForm && !page.operables.some(({ label }) => label.includes('库存'))) {
    return { question: '进货数量请在进货单上填' }
  }
  // "改成十" has no unit and could be a price, so askWhetherPrice may put a question. Without one,
  // the number is taken as a count.
  const isCount = unit !== '' || isDraftForm || /数量|只/.test(said)
  const unclear = isCount ? undefined : askWhetherPrice(quantity, page)
  if (unclear) return unclear
  const isEach = (eachBefore ?? eachBehind) !== undefined
  const counted = { quantity, ...(unit && { unit: PACKS.includes(unit) ? 'pack' : 'piece' }) }
  const plan = planQuantity(specs, counted, { isEach, isOnly: said.includes('只'), line })
  if ('question' in plan) return plan
  // A new product with a single spec has to become multi before it can hold counts for named
  // cells.
  const splits = line?.isNewProductDraft && line.specMode === 'single' && 'cells' in plan
  return {
    ...(splits && { targetMode: 'multi' }),
    [isDraftForm ? 'openingStockPlan' : 'quantityPlan']: plan,
  }
}

function matchCount(text: string, verb: string): RegExpExecArray | undefined {
  const each = '(各|每个规格|每样|每个)?'
  const counted = `(${FIGURE})(${UNIT})?`
  // Seven groups are read by position in readQuantity, so verb must not capture anything itself.
  // The lazy gaps let the number begin as early as it can, so that 十二 isn't cut down to 二.
  return new RegExp(`^(.*?)${each}(${verb})(.*?)${each}${counted}$`).exec(text) ?? undefined
}

function planQuantity(
  specs: SpokenSpecs,
  { quantity, ...unit }: { readonly quantity: number },
  {
    isEach,
    isOnly,
    line,
  }: { readonly isEach: boolean; readonly isOnly: boolean; readonly line: ProductLine | undefined },
) {
  const cells = cellsOf(specs)
  // Ten pieces are unclear for a line with many specs when none is named, or when the named ones
  // make several cells. A product without a line is not asked about unless several cells were
  // named.
  const isUnclear = countSpecs(specs) === 0 ? line?.specMode === 'multi' : cells.length > 1
  if (isUnclear && !isEach) {
    // completeAnswer turns a reply like "每个" into the same sentence with 各 before the number:
    // "改成十件" becomes "改成各十件", which then passes as isEach.
    return { question: askWhetherEach(quantity) }
  }
  if (countSpecs(specs) === 0) {
    return { kind: isEach ? 'set_all' : 'set_single', quantity, ...unit }
  }
  return {
    kind: isOnly ? 'replace_cells' : 'patch_cells',
    cells: cells.map((cell) => ({ ...cell, quantity })),
    ...unit,
  }
}

/** "加白色和XL", "去掉红色", "白色改成米白" */
function readAxisChange(
  text: string,
  { line }: Product,
  page: ScreenAgentPageSnapshot,
): Change | undefined {
  const [, from, to] = new RegExp(`^(.+?)${BECOMES}(.+)$`).exec(text) ?? []
  if (from && to) {
    const renamed = renameValue(readSpecs(from, page), readSpecs(to, page))
    // Who swaps a size brings one back and takes another.
    const isSwap = 'customerId' in page.context && text.includes('换')
    // Once the text splits at 改成 or the like, the result stands even if it is undefined, so such
    // words are not tried as adding or removing.
    return renamed && isSwap ? { question: '请说退哪件，换哪件' } : renamed
  }
  // The verb may follow the spec, as in "红色不要了", which is then handled like 去掉红色.
  const removed = /^(.+?)(?:不要|去掉|删掉)了?$/.exec(text)?.[1]
  const [, verb = '', named = ''] = removed
    ? ['', '去掉', removed]
    : (/^(?:(再?加上?|增加|添加|去掉|删掉|删除|不要)个?)?(.+)$/.exec(text) ?? [])
  const specs = readSpecs(named, page)
  // Colours alone are an order to the form of a new product only.
  if (!specs || countSpecs(specs) === 0 || (!verb && line?.lineRef !== DRAFT_REF)) return undefined
  // An empty verb gets this far on the draft form alone, where naming a colour means adding it.
  const op = /加|^$/.test(verb) ? 'add' : 'remove'
  // What the catalogue has stays there: this document has none of it.
  if (op === 'remove' && line?.isNewProductDraft !== true) {
    const cells = cellsOf(specs).map((cell) => ({ ...cell, quantity: 0 }))
    return { quantityPlan: { kind: 'patch_cells', cells } }
  }
  // One entry for each value: "加白色和XL" gives two additions, each on its own axis.
  const axisChanges = (['axis1', 'axis2'] as const).flatMap((axis) =>
    specs[axis].map((valueName) => ({ op, axis, valueName })),
  )
  const splits = op === 'add' && line?.isNewProductDraft && line.specMode === 'single'
  return { ...(splits && { targetMode: 'multi' }), axisChanges }
}

function renameValue(
  from: SpokenSpecs | undefined,
  to: SpokenSpecs | undefined,
): Change | undefined {
  const only = (axis: SpecAxis) => {
    const [old, another] = from?.[axis] ?? []
    const [name, second] = to?.[axis] ?? []
    // A rename needs exactly one old and one new value on the same axis. Otherwise the empty array
    // disappears in flat.
    return old && name && !another && !second ? { op: 'rename', axis, from: old, to: name } : []
  }
  const axisChanges = [only('axis1'), only('axis2')].flat()
  // A rename on both axes at once is not taken, nor is one where the values lie on different axes,
  // such as a colour changed into a size.
  return axisChanges.length === 1 ? { axisChanges } : undefined
}

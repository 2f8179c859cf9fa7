/** What a number counts: pieces, yuan or a size, or whether it names goods. */

import { isExchange, isForm, isPurchase, isStocktake, isTransfer, type Page } from '../page'
import { isDeed, isSaid } from '../parts/state'
import type { SpokenWord } from '../words/vocabulary'
import type { ShopWords } from '../words/words'
import { meaning } from './joinProducts'
import { isLikelyAmount, isLikelyPrice, isPriced } from './knownAmount'
import { isNumberedSize, isSwap } from './numberedSizes'

type Kind = SpokenWord['kind']

interface Surroundings {
  /** The words before it. */
  readonly settled: readonly SpokenWord[]
  readonly next: SpokenWord | undefined
  /** "三十的" */
  readonly isDescribing: boolean
  /** "28，四条" */
  readonly isCountedNext: boolean
  readonly known: ShopWords
  readonly page: Page
}

type NumberWord = Extract<SpokenWord, { readonly kind: 'number' }>

/** Behind these a number is an amount of money. */
const BEFORE_MONEY: readonly (Kind | undefined)[] = [
  'priceName',
  'settles',
  'dearer',
  'total',
  'per',
  'method',
]
/** What may be said of goods on the screen before their price. */
const BEFORE_AMOUNT: readonly Kind[] = ['count', 'color', 'size', 'total', 'filler']
/** Before these it names goods. */
const BEHIND_GOODS: readonly (Kind | undefined)[] = [
  'count',
  'color',
  'size',
  'each',
  'product',
  'deed',
  'number',
  'yuan',
  'percent',
  'priceName',
  'packs',
  'rest',
  'dearer',
  'countedBy',
  'specMode',
]

/** Pieces in one colour and size, of which nobody says what they are. */
const MOST_BOUGHT = 50
const MOST_SOLD = 10

export function settleNumber(word: NumberWord, around: Surroundings): SpokenWord {
  const { settled, next, known, page } = around
  const { digits = '', value } = word
  const before = settled.filter(isSaid).at(-1)
  const count = meaning(word, { kind: 'count', quantity: value, unit: '件' })
  if (before?.kind === 'quantityName' || before?.kind === 'stockName') return count
  // "把M改成九", where nothing has a price; but "换成28" and "改成28的" tell a size, as trousers have.
  const isUnpriced = isStocktake(page) || isTransfer(page)
  const isEnd = !next || next.kind === 'pause'
  const isHeldSize =
    isTransfer(page) && known.sizes.includes(digits) && isNumberedSize(digits, before, around)
  const isOfSize = around.isDescribing || isSwap(before) || isHeldSize
  if (isUnpriced && isEnd && isDeed(before, 'set') && !isOfSize) return count
  if (isForm(page)) return word
  // "黑M十，灰M十，一共二十": nobody gets twenty pieces for as many yuan.
  const counted = lastGoods(settled).flatMap((each) => (each.kind === 'count' ? each.quantity : []))
  const isSum = counted.length > 1 && counted.reduce((sum, each) => sum + each, 0) === value
  if (before?.kind === 'total' && isSum && isEnd) return count
  const isKnown = digits.length > 2 && known.products.some(({ number }) => number === digits)
  // "黑色26013", and "退回来的是26009": nothing is as many or as dear.
  if (isKnown && digits.length > 4) return meaning(word, { kind: 'product', number: digits })
  // "收2011黑色M十件": nobody pays 2011 yuan.
  const isReceived = isKnown && BEHIND_GOODS.includes(next?.kind)
  if (BEFORE_MONEY.includes(before?.kind) && !isReceived) return word
  // "收王娟三百一"
  const isOfPartner = before?.kind === 'partner' && (!next || next.kind === 'pause')
  if (isOfPartner && lastClause(settled).some(({ kind }) => kind === 'settles')) return word
  // "退她三十", and "补30"
  const isDifference =
    isExchange(page) && isDeed(before, 'giveBack', 'more') && !around.isDescribing
  if (isDifference && (!next || next.kind === 'pause')) return word
  // "少一条28的", and "29也要一条": no price and no number where the goods on the screen come in such sizes.
  const size = around.isDescribing ? `${value}` : digits
  if (known.sizes.includes(size) && isNumberedSize(size, before, around)) {
    return meaning(word, { kind: 'size', values: [size] })
  }
  // "S5M5L5", and "粉五黄五"
  const isOfColor = before?.kind === 'color' && value < 10 && next?.kind !== 'count'
  const isGlued = (before?.kind === 'size' || isOfColor) && before.to === word.from
  // "M二十L十五": as the first was a count, so is the last.
  const isListed = lastGoods(settled).some(
    ({ kind, text }) =>
      kind === 'count' && !/\D$/.test(text.replace(/[一二两三四五六七八九十百]/g, '0')),
  )
  // "L二十" of goods that cost sixty
  const isNoPrice = isTooCheap(value, settled, around)
  // "26035白色M二十": nobody buys in one piece and names its price like this.
  const isUncounted =
    isPurchase(page) &&
    (!next || next.kind === 'pause') &&
    // "M、L各三件，M一百二，L一百三"
    lastGoods(settled).every(({ kind }) => kind !== 'count')
  const isCount = value < 10 || next?.kind === 'size' || isListed || isNoPrice || isUncounted
  // "一白一灰"
  const isOfNext = next?.kind === 'color' && next.from === word.to && value < 10
  if ((isGlued && isCount) || isOfNext) return count
  const isBehindSpec = before?.kind === 'color' || before?.kind === 'size'
  if (isBehindSpec && isSize(digits, around)) {
    return meaning(word, { kind: 'size', values: [digits] })
  }
  // "卡其全是三", too
  const of = settled.filter((each) => isSaid(each) && !isOfEach(each)).at(-1)?.kind
  const isOfGoods = of === 'color' || of === 'size' || of === 'product' || of === 'itemNumber'
  // "数了一遍，十三", of goods that were counted before
  const isOnly = lastClause(settled).every(({ kind }) => kind === 'filler') && digits.length < 4
  const isCounted = isOfGoods || (isOnly && (!next || next.kind === 'pause'))
  if (isUnpriced && isCounted && !isKnown && next?.kind !== 'count') return count
  // "26019卡其进二十", "M改成九" and "卡其，也是十五", of goods that cost seventy
  const most =
    page.toolNames.includes('addSalesProduct') || isExchange(page) ? MOST_SOLD : MOST_BOUGHT
  const isFew = value <= most && isEnd && isTooCheap(value, settled, around)
  if (isFew && isBehindSpecs(settled)) return count
  if (isKnown) return meaning(word, { kind: 'product', number: digits })
  return settleNextSize(word, before, around) ?? settlePriceOrGoods(word, before, around)
}

/** "都是三", and "数到二十" */
function isOfEach(word: SpokenWord): boolean {
  const { kind } = word
  return kind === 'all' || kind === 'each' || isDeed(word, 'count')
}

function isSize(digits: string, { settled, next, known, page }: Surroundings): boolean {
  const isCounted =
    next?.kind === 'count' ||
    (next?.kind === 'number' && isStocktake(page)) ||
    next?.kind === 'each' ||
    next?.kind === 'joint' ||
    // "29没了"
    (next?.kind === 'deed' && next.deed === 'none') ||
    isSwap(next) ||
    lastClause(settled).some(({ kind }) => kind === 'count')
  return isCounted && (known.sizes.includes(digits) || /^(?:2[2-9]|3\d|4[0-6])$/.test(digits))
}

/** "牛仔裤28两条", and "黑色28两条，29三条"; but 牛仔裤30一条 may cost thirty. */
function settleNextSize(
  word: NumberWord,
  before: SpokenWord | undefined,
  around: Surroundings,
): SpokenWord | undefined {
  const { settled, next } = around
  const { digits = '' } = word
  const isBehindName = before?.kind === 'product' && before.number === undefined
  // "直筒裤墨绿的，27两条"
  const ahead = before?.kind === 'pause' ? settled.filter(isSaid).at(-2)?.kind : undefined
  const isBehindPause = ahead === 'color' || ahead === 'product'
  const last = settled.filter(({ kind }) => kind === 'product' || kind === 'size').at(-1)
  const isNext = last?.kind === 'size' && last.values.some((size) => /^\d+$/.test(size))
  const isLikely = (isBehindName || isBehindPause || isNext) && isSize(digits, around)
  const isOne = next?.kind === 'count' && next.quantity === 1
  const isUnpriced = isStocktake(around.page) || isTransfer(around.page)
  const isNoPrice = isNext && (isUnpriced || isTooCheap(word.value, settled, around))
  if (isLikely && (!isOne || isNoPrice)) return meaning(word, { kind: 'size', values: [digits] })
  // "外套299一件" is no product that is called 299外套.
  const isPrice = isBehindName && digits !== '' && digits.length < 4 && next?.kind === 'count'
  if (isPrice && !isLikely && isLikelyAmount(word.value, around.page)) return word
  return isLikely || isPrice ? meaning(word, { kind: 'unknown' }) : undefined
}

function isBehindSpecs(settled: readonly SpokenWord[]): boolean {
  const clause = lastClause(settled)
  const isSpec = (word: SpokenWord | undefined) => word?.kind === 'color' || word?.kind === 'size'
  return clause.some(isSpec) || (!clause.some(isSaid) && isSpec(settled.filter(isSaid).at(-2)))
}

/** "粉色27一条，28一条", of trousers that cost 89 */
function isTooCheap(yuan: number, settled: readonly SpokenWord[], around: Surroundings): boolean {
  const { page } = around
  if (isStocktake(page) || isTransfer(page)) return true
  const isNamed = settled.some(({ kind }) => kind === 'product')
  const held = (page.context.productLines ?? []).flatMap(({ unitPrice }) => unitPrice ?? [])
  const asked = isNamed ? [priceOfNamed(settled, around)].flatMap((price) => price ?? []) : held
  return asked.length > 0 && !asked.some((price) => isLikelyPrice(yuan, price))
}

/** Of the goods that were named last */
function priceOfNamed(
  settled: readonly SpokenWord[],
  { known, page }: Surroundings,
): number | undefined {
  const named = settled.filter((word) => word.kind === 'product').at(-1)
  const product = known.products.find(({ number }) => named?.number === number)
  return isPurchase(page) ? product?.cost : product?.price
}

function lastGoods(words: readonly SpokenWord[]): readonly SpokenWord[] {
  return words.slice(words.map(({ kind }) => kind).lastIndexOf('product') + 1)
}

function lastClause(words: readonly SpokenWord[]): readonly SpokenWord[] {
  return words.slice(words.map(({ kind }) => kind).lastIndexOf('pause') + 1)
}

/** In 2001两件180一件 the second number is a price, in 2001两件2002三件 it isn't, and 1800一件 may be either. */
function settlePriceOrGoods(
  word: NumberWord,
  before: SpokenWord | undefined,
  around: Surroundings,
): SpokenWord {
  const { settled, next, known, page } = around
  const { digits = '' } = word
  const { length } = digits
  if (length < 2) return word
  // "他要128", "退70一件" and "卖60一件" of goods that stand there are prices, too.
  const isAlone = lastClause(settled).every(
    (each) =>
      BEFORE_AMOUNT.includes(each.kind) ||
      each.text === '要' ||
      isDeed(each, 'giveBack', 'sell', 'buy'),
  )
  const isEnd = !next || next.kind === 'pause'
  const isPrice = isEnd || next.kind === 'method' || (next.kind === 'count' && next.quantity === 1)
  // "衬衣120给她", "十二件全按135" and "四件退288": no goods that end in it.
  if (length < 4 && isBehindPriced(settled, next)) return word
  // "再搭条26062，算八十", too
  const isOfNamed = isLikelyPrice(word.value, priceOfNamed(settled, around) ?? 0)
  if (isAlone && (isOfNamed || isLikelyAmount(word.value, page))) {
    if (isPrice) return word
    // "280拿走", and "280两件": the price, unless goods end in it.
    const isNumber = known.products.some(({ number }) => number.endsWith(digits))
    if (length < 4) return isNumber ? meaning(word, { kind: 'unknown' }) : word
  }
  // Behind goods that are there, a number alone is rather an amount than goods that nobody knows.
  if (isAlone && (isEnd || (isPrice && length < 3)) && isPriced(page))
    return meaning(word, { kind: 'unknown' })
  const product = meaning(word, { kind: 'product', number: digits })
  const unclear = meaning(word, { kind: 'unknown' })
  const isBehindPause = before?.kind === 'pause'
  const counted = isBehindPause ? settled.filter(isSaid).at(-2) : before
  const isOfGoods = BEHIND_GOODS.includes(next?.kind)
  // "两件2001"
  const isNamed = lastClause(settled).some(
    ({ kind }) => kind === 'product' || kind === 'itemNumber',
  )
  if (before?.kind === 'count' && !isNamed && length > 2) return product
  if (counted?.kind === 'count' || counted?.kind === 'yuan') {
    if (next?.kind === 'count' && next.quantity === 1) {
      // "包五十个，48一个"
      const isPriceOfOne =
        length < 3 || isLikelyPrice(word.value, priceOfNamed(settled, around) ?? 0)
      return length > 4 ? product : length > 3 || (isBehindPause && !isPriceOfOne) ? unclear : word
    }
    // "26三条，28两条", where nothing stands there: no goods that end in 28
    const isSize = length < 3 && known.sizes.includes(digits)
    if (isOfGoods) return length > 3 || (isBehindPause && !isSize) ? product : unclear
    return length > 3 && isBehindPause ? unclear : word
  }
  const isChanged =
    before?.kind === 'deed' && before.deed === 'set' && !('customerId' in page.context)
  if (isChanged) return word
  const isTraded = before?.kind === 'deed' && (before.deed === 'sell' || before.deed === 'buy')
  // "30也要一条", where nothing stands there: a size of goods that nobody named.
  if (length < 3 && known.sizes.includes(digits)) return unclear
  return isOfGoods || length > (isTraded ? 3 : 2) ? product : word
}

/** What is named, counted or given back before it may cost as much, unless other goods begin here: "两件305黑色". */
const PRICED: readonly Kind[] = ['product', 'place', 'color', 'size', 'all', 'count']

function isBehindPriced(settled: readonly SpokenWord[], next: SpokenWord | undefined): boolean {
  const clause = lastClause(settled)
  // "白的45灰的40"
  const isBehindSpec = clause.filter(isSaid).at(-1)?.kind === 'color'
  const isNext =
    next &&
    BEHIND_GOODS.includes(next.kind) &&
    next.kind !== 'deed' &&
    !(isBehindSpec && next.kind === 'color')
  const isGivenBack = (word: SpokenWord) => word.kind === 'deed' && word.deed === 'giveBack'
  return !isNext && clause.some((word) => PRICED.includes(word.kind) || isGivenBack(word))
}

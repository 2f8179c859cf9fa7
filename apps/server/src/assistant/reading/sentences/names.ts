/** Goods by their numbers and names: those of the shop, and those that are new to it. */

import { normalizeSpokenDigitSequences, rememberByText } from '@corvane/shared/recognition'
import { groupBy } from '@corvane/shared/records'
import { MOVING, NUMBER, PACKS, PIECES } from '../words/spokenNumbers'
import { KNOWN, readList, readPattern, type WordReader } from '../words/tokens'
import { isCalled, type ShopWords, withoutEnding } from '../words/words'
import { readAs } from './figures'
import type { Word } from './wishes'

export function readGoodsNames(shop: ShopWords, isOnForm: boolean): readonly WordReader<Word>[] {
  const named = isOnForm ? OF_FORM : [readName(shop)]
  return [readNumber(shop), readEnding(shop), readNewNumber(shop), ...named]
}

const COUNTED = new RegExp(`^\\d{1,4}[${PIECES}${PACKS}]`)
/** "26011", "二六零一一", the K305 of K305M, and 2001 for B2001 */
function readNumber({ products }: ShopWords): WordReader<Word> {
  const digitsOf = (number: string) => number.replace(/^[A-Z]+-?(?=\d{4,}$)/, '')
  const alike = groupBy(products, ({ number }) => digitsOf(number))
  const long = products.filter(({ number }) => !/^\d{0,3}$/.test(number))
  const numbered = long.flatMap(({ number }) => {
    const digits = digitsOf(number)
    const said = alike.get(digits)?.[1] ? [number] : [number, digits]
    return said.map((each) => [each, { kind: 'goods', number }] as const)
  })
  const read = readList<Word>(numbered, KNOWN - 1)
  return (text, at) => {
    // "米色L26068", and not the 305 of K305
    if (/[a-kn-rt-z\d]/i.test(text.charAt(at - 1))) return []
    const rest = normalizeSpokenDigitSequences(text.slice(at, at + 30))
    // Recognisers write "261283双" for three pairs of 26128.
    const isWhole = (end: number) =>
      !/\d\d/.test(text.slice(end - 1, end + 1)) || COUNTED.test(text.slice(end))
    return read(rest, 0).filter(({ length }) => isWhole(at + length))
  }
}

/** Behind a number these tell of money: "1500现金付了", "88一件" and "88吧". */
const OF_MONEY =
  '块元一折给卖算收付结现微支转刷打记挂欠还也先已她都全成就吧好了行没扫首交定订押下明后今晚周月改过回'

/**
 * "11款", "11那款" and "011" are 26011, where no other number ends so: "这11款" are eleven, and no amount begins with a
 * nought. Which goods "88黑色M" and "168两件" may be, the user says.
 */
const ENDING = `(?<=^|[，、\\s和跟了的成是${MOVING}${PIECES}])(\\d{2,3})(?:[这那]?款|号(?![付给结送来到发交取拿，]))|(?<!\\d)(0\\d\\d)[款号]?(?!\\d)|(?<=^|[，\\s款品号${MOVING}])(\\d{2,3})(?!到账)(?=\\s*[^\\s\\d.，${OF_MONEY}${PIECES}盒包箱])`
function readEnding({ products, sizes }: ShopWords): WordReader<Word> {
  return readPattern(ENDING, KNOWN - 1, ([, styled = '', padded = styled, plain]) => {
    const said = plain ?? padded
    const isMeant = ({ number }: { readonly number: string }) =>
      plain?.length === 2 ? number === plain : number.endsWith(said)
    const [only, another] = plain && sizes.includes(plain) ? [] : products.filter(isMeant)
    return only && { kind: 'goods', number: another || plain ? said : only.number }
  })
}

/** What goods are called behind a number, be it of the shop or not: "K950牛仔外套", "9103七分裤", and not "三条裤子". */
const GARMENT = `(?:条纹|[两二三四]件(?=套(?!头))|(?![的名色是件条个各每进卖月]|双[^肩层面排]|${NUMBER}[${PIECES}${PACKS}])[\\u4e00-\\u9fff]){0,8}(?:[西套童]装|[裙裤衫衣套鞋靴袜帽包巾服袄袖]子?|T?恤|[皮腰领]带|背心|马甲|[配首]饰|[发手][箍夹绳链]|项链|雨伞)(?!饰)`
/** M10 are ten in M, and the M300 of "黑色M300" and "的M300" is a size and a price: such a number stands at the start. */
const LETTERED =
  '(?!X*[SML]\\d{1,2}(?!\\d))(?:(?![XSML]*[SML]\\d)|(?<=^|[，\\s款品号来进到拿卖]))[a-z]{1,4}-?\\d+(?:-\\d+)*'
/** 1200 alone is money, and so is "1200打过来了". */
const DIGITS = `(?<=^|[，\\s款品号])\\d{4,6}(?!到账)(?=打底|[^\\s\\d.，${OF_MONEY}])`
const NEW_NUMBER = new RegExp(`(?<![a-z\\d])(${LETTERED}|${DIGITS})(${GARMENT})?`, 'i')
function readNewNumber({ products }: ShopWords): WordReader<Word> {
  return readPattern<Word>(NEW_NUMBER, KNOWN - 1, ([, said = '', name]) => {
    const number = said.toUpperCase()
    const known = products.find((product) => product.number === number)
    // "26012白衬衣" comes in white.
    return known && !isCalled(known, name ?? '') ? undefined : { kind: 'goods', number, name }
  })
}

const MEASURE = '[款种件条双顶批个]'
/** On the form of a new product: what leads to its name, how many colours were named, and what a price was. */
const BESIDE = [
  `${NUMBER}(?:种|[个种](?:颜?色|尺?[码寸]))(?=$|[，的])|(?:颜色|尺码)有?${NUMBER}个`,
  `(?<=^|[，厂装饰家])(?:新[来到进上出]的|我们?|店里|[今昨]天|刚刚?|又|新|再|先|要|帮我)*(?:(?:[来到进上出录建加添]|登记|增加|新[建增])了?一?${MEASURE})?(?:[这那]一?${MEASURE})?的?(?:新(?![款品货])的?)?(?:(?:[裤裙鞋帽]子|衣服)?(?:名字)?(?:是|就?叫))?`,
].join('|')
/** "469不好卖，改成459", "卖贵了，还是卖119" */
const UNSOLD = `(?:${NUMBER}[块元]?|[卖定]价?得?)太?(?:不好卖|卖不动|[贵高低]|便宜)了?，(?:还是)?卖?`
/** "香槟色" */
const RARE_COLOR =
  /(?<=^|[，、和跟有是\s的])(?![颜各全每单双两三四不没纯])(?:(?![颜色])[\u4e00-\u9fff]){1,3}色/
/** A long number that stands alone is the one that the new product shall have. */
const LONE_NUMBER = /(?<=^|[，\s款品号成是裙裤衫衣套恤鞋靴袜帽包巾服袄装])\d{4,6}(?=$|[，\s])/
const TITLE = `(?<=^|[，\\s款种件条双顶批个品增名称字叫是的给成])(?![新叫就改这给]|加(?!绒|厚))${GARMENT}`
const OF_FORM: readonly WordReader<Word>[] = [
  readAs(BESIDE, { kind: 'particle' }, KNOWN - 2),
  // "不是M是L"
  readAs(/(?<=不是[^，]+)是/, { kind: 'is' }, KNOWN - 1),
  readAs(UNSOLD, { kind: 'control', field: 'form/retailPrice' }),
  readPattern(RARE_COLOR, 4 * KNOWN + 2, ([value]) => ({ kind: 'color', value })),
  readPattern(LONE_NUMBER, KNOWN - 1, ([number]) => ({ kind: 'goods', number })),
  // More than three known words: 黑白裙子 comes in two colours.
  readPattern(TITLE, 3 * KNOWN + 1, ([name]) => ({ kind: 'goods', name })),
]

/** Ahead of all else the name may be one that nobody knows; it costs less than a single unknown character. */
export const readUnknownName = readPattern<Word>(
  /(?<=^|叫|[款种个品]，?)(?:(?![的色件条个双一二两三四五六这那有没不了是叫我你他她新卖进价到都还来要录吧])[\u4e00-\u9fff]){2,10}(?=，)/,
  9 * KNOWN,
  ([name]) => ({ kind: 'goods', name }),
)

function readName({ products }: ShopWords): WordReader<Word> {
  const isOfShop = rememberByText((name) => products.some((each) => isCalled(each, name)))
  return (text, at) => {
    const said = text.slice(at, at + 12).toUpperCase()
    return [...said].flatMap((_, index) => {
      // "帆布的那个手提包"
      const name = said.slice(0, index + 1).replace(/(?<=..)(?:的|[这那][个件条双款])+(?=.)/, '')
      const isName = /.[\u4e00-\u9fff]$|^[包裙裤鞋帽]$/.test(name)
      const word = { kind: 'goods', name: withoutEnding(name) } as const
      return isName && isOfShop(name) ? [{ word, length: index + 1, cost: KNOWN }] : []
    })
  }
}

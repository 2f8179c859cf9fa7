/** Sizes of trousers as people say them: "二七两条" and "二十八的", written as digits. */

import { isExchange, isStocktake, isTransfer, type Page } from '../page'
import { linesOf } from '../plans/lines'
import { pilesOf } from '../plans/piles'
import { isLikelyPrice } from '../settled/knownAmount'
import { END } from '../words/amounts'
import { NUMBER, readNumber, UNIT } from '../words/spokenNumbers'

const DIGITS = '零一二两三四五六七八九十百千万点第\\d'
const MONEY = '[块元折毛角分%]'
const WAIST = '(?:二十[五六七八九]|三十[一二三四五六]?)'

/** "二七两条" and "二八二九各一条"; but "三五条" are some. */
const SHORT = new RegExp(
  `(?<![${DIGITS}])(?:二[五六七八九]|三[一二三四五六])+(?:三十)?(?!${UNIT}|${MONEY}|[${DIGITS}](?!${UNIT}))`,
  'g',
)
/** "二十七、二十八、二十九各一条" */
const LISTED = new RegExp(`${WAIST}码?(?:[、和跟到至]${WAIST}码?)+(?!${UNIT}|${MONEY})`, 'g')
/** "二十八码三条", "二十九那条", "二十六两条" and "码不对，二十九" */
const NAMED = new RegExp(
  `(?<![${DIGITS}])${WAIST}(?=[码号]|没|的?[太偏有点]*[大小紧松长短]了|的?那${UNIT}|[也各]${NUMBER}${UNIT}|两${UNIT}|[，,]${NUMBER}${UNIT}|(?<=二十.)${NUMBER}${UNIT})|(?<=[大小紧松长短]了[，,](?:给[她他]?|[换拿要]成?))${WAIST}(?=的?${END})|(?<=码[^。]*(?:不是|[，,]))${WAIST}(?=${END})`,
  'g',
)
/** "二十九的看错了，其实是三十" and "二十八给两条"; but "27是三十" tells how many. */
const UNPRICED = new RegExp(
  `(?<![${DIGITS}])${WAIST}(?!${END}|${UNIT}|${MONEY}|[${DIGITS}])|(?<=(?:其实|应该|不)是|[换改]成?)${WAIST}(?=${END})`,
  'g',
)
/** "雾蓝来了五条，全是二十八", of trousers that cost three times as much; but "抹掉三十" is an amount. */
const TOO_CHEAP = new RegExp(
  `(?<![${DIGITS}]|[共量数收付卖价按宜减惠抹掉补退找让少扣降涨贵算给件条个双套])${WAIST}(?!${UNIT}|${MONEY}|[${DIGITS}])`,
  'g',
)
/** "退藏青二十九，换二十八", of trousers that were only named */
const EXCHANGED = new RegExp(
  `(?<=[色红黑白蓝绿黄灰紫粉棕杏青米其糖换拿要是]的?)${WAIST}(?!${UNIT}|[块元折百千多])`,
  'g',
)

export function writeWaists(text: string, page: Page): string {
  const said = text
    .replace(SHORT, writeShort)
    .replace(LISTED, (all) => all.replace(/[一二三四五六七八九十]+/g, write))
    .replace(NAMED, write)
  const bare = findBare(text, page)
  return bare ? said.replace(bare, write) : said
}

const write = (said: string): string => String(readNumber(said))

function writeShort(said: string): string {
  const waists = said.match(/../g) ?? []
  return waists
    .map(([tens, ones]) => readNumber(`${tens}十${ones}`.replace('十十', '十')))
    .join('、')
}

/** What else is a size, where sizes are figures */
function findBare(text: string, page: Page): RegExp | undefined {
  if (!pilesOf(page).some(({ size = '' }) => /^\d\d$/.test(size))) {
    return isExchange(page) && /裤|\d{4}/.test(text) ? EXCHANGED : undefined
  }
  if (isStocktake(page) || isTransfer(page)) return UNPRICED
  const isDear = linesOf(page).every(
    ({ unitPrice = 0 }) => !isLikelyPrice(36, unitPrice) && unitPrice > 36,
  )
  return isDear ? TOO_CHEAP : undefined
}

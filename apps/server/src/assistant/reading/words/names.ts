/** Goods, people and shops by their names: those of the business, and those that can be nothing else. */

import { PATTERNS } from './specs'
import { NUMBER } from './spokenNumbers'
import { type Candidate, KNOWN, readList, readPattern, type WordReader } from './tokens'
import type { ScreenWord } from './vocabulary'
import { isCalled, type ShopWords } from './words'

/** Other words in front of a garment are no part of its name: 送货外套 is asked about. */
const DESCRIPTIONS = `牛仔 针织 雪纺 棉麻 真丝 羊毛 羊绒 纯棉 灯芯绒 冰丝 蕾丝 皮 毛呢 加绒 加厚 薄款 厚款 短款 长款 宽松 修身 高腰 碎花 条纹 格子 格纹
   波点 印花 连帽 圆领 翻领 高领 V领 无袖 短袖 长袖 中长款 儿童 男 女 男士 女士`
const GARMENTS = `连衣裙 百褶裙 半身裙 短裙 长裙 吊带裙 背心裙 A字裙 包臀裙 裙子 套裙 裙 T恤 短袖 长袖 衬衫 衬衣 毛衣 针织衫 卫衣 打底衫 套头衫 开衫
   吊带 背心 马甲 外套 西装 风衣 大衣 羽绒服 棉服 棉衣 夹克 皮衣 冲锋衣 防晒衣 睡衣 内衣 阔腿裤 直筒裤 休闲裤 西裤 打底裤 运动裤
   短裤 长裤 裤子 裤 上衣 衣服 套装 袜子 丝袜 袜 帽子 围巾 丝巾 手套 腰带 皮带 鞋子 鞋 靴子 手提包 托特包 包包 包(?![起好装邮括]) 旗袍`
const anyOf = (words: string) => `(?:${words.trim().split(/\s+/).join('|')})`
const GARMENT = new RegExp(`${anyOf(DESCRIPTIONS)}*${anyOf(GARMENTS)}`, 'i')

const TITLE = '(?:[姐哥总姨叔嫂婶]|老板娘?|女士|先生|老师|经理)'
/** Without those that begin a product's name: 小熊, 小白鞋, 小高领. */
const SURNAME =
  '[王李张刘陈杨赵周吴徐孙胡朱林何郭罗梁宋郑谢韩唐冯董曹袁邓许傅沈曾彭吕苏卢蒋蔡贾丁魏薛余潘杜戴钟汪姜范姚谭廖邹陆郝崔邱秦侯邵孟钱汤尹黎贺赖龚]'
const TITLED = new RegExp(`(?:${SURNAME}|[小大老阿][\\u4e00-\\u9fff])${TITLE}`)
/** Who is called 黄老板 wants nothing in yellow. */
const COLOURFUL = new RegExp(`[黄白蓝金米]${TITLE}`)
const LONGER_TITLED = new RegExp(`[\\u4e00-\\u9fff]{2}${TITLE}`)
const FULL_NAME = new RegExp(
  `(?<![上下本每](?=周))(?!谢谢|周[一二三四五六日末]|唐装|钱[包先已从都也就还给付退收转下不没打汇交结她他我])${SURNAME}(?!${TITLE}|[一二两三四五六七八九][百千]|[百千的了])[\\u4e00-\\u9fff]`,
)
const NICKNAME = new RegExp(`[老小]${SURNAME}`)
const SHOP = /(?:(?![调到往给从去发送])[\u4e00-\u9fff]){1,4}店/

/** A colour elsewhere, but not of goods that are called so: "茶歇裙，碎花的" */
function readPatterned({ products, colors }: ShopWords): WordReader<ScreenWord> {
  const names = PATTERNS.filter((name) => {
    return !colors.includes(name) && products.some((product) => product.name.includes(name))
  })
  return readList<ScreenWord>(
    names.map((name) => [name, { kind: 'product', name }] as const),
    KNOWN - 1,
  )
}

/** More than any known word costs, and less than a word that nobody knows. */
const GUESS = 4 * KNOWN
const LONGER_GUESS = 6 * KNOWN

const partner = (name: string) => ({ kind: 'partner', name }) as const
const known = (kind: 'partner' | 'shop') => (name: string) =>
  [name, { kind, name, isKnown: true }] as const

/** Any two neighbouring characters of a name and more: 碎花连衣裙 and 连衣裙 are parts of one, and the longest that fits holds. */
export function readPartsOfNames<Word>(
  allNames: readonly string[],
  meaning: (name: string) => Word,
  cost = KNOWN,
): WordReader<Word> {
  const names = allNames.join('\n').toUpperCase()
  return (text, at) => {
    const found: Candidate<Word>[] = []
    for (let end = at + 2; end <= text.length; end += 1) {
      const name = text.slice(at, end).toUpperCase()
      if (/\s/.test(name) || !names.includes(name)) break
      const isName = /[\u4e00-\u9fff]/.test(name)
      if (isName) found.push({ word: meaning(name), length: name.length, cost })
    }
    return found
  }
}

/** Of letters and digits: what looks like a count or a size may be a number of the shop. */
function readNumbers({ products }: ShopWords): WordReader<ScreenWord> {
  const numbers = new Set(products.map(({ number }) => number))
  return (text, at) => {
    if (/[a-z\d]/i.test(text.charAt(at - 1))) return []
    const [code = ''] = /^[a-z\d-]+/i.exec(text.slice(at)) ?? []
    const lengths = Array.from({ length: code.length }, (_, index) => index + 1)
    return lengths.flatMap((length) => {
      const number = code.slice(0, length).toUpperCase()
      const isKnown = length > 2 && !/^\d+$/.test(number) && numbers.has(number)
      return isKnown ? [{ word: { kind: 'product', number }, length, cost: KNOWN }] : []
    })
  }
}

const AXIS = '(?:颜色|色|尺码|码)'
/** "三个色" and "一码一件"; but 换一个颜色 is another. */
const readEvery = readPattern<ScreenWord>(
  new RegExp(
    `(?<![换大小])(?:(?:[两二三四五六七八九]|(?<!\\d)\\d)(?:[个种]${AXIS}|色(?=[都也各每SML]))|(?<![十百])一个?${AXIS}(?=[来拿要发进]?${NUMBER}))`,
  ),
  KNOWN - 1,
  () => ({ kind: 'each' }),
)
/** "M和L对半" */
const readShares = readPattern<ScreenWord>(
  /平均分?(?!每)|均分|平分|对半分?|一半一半/,
  KNOWN - 1,
  () => ({
    kind: 'each',
  }),
)

const LONGEST_SHORTENED = 8

/** "帆布包", where there are only 帆布手提包 */
function readShortenedNames({ products }: ShopWords): WordReader<ScreenWord> {
  const names = [...new Set(products.map(({ name }) => name.toUpperCase()))]
  const joined = names.join('\n')
  return (text, at) => {
    const said = /^[\u4e00-\u9fff]{2}[a-z\u4e00-\u9fff]*/i.exec(text.slice(at))?.[0] ?? ''
    const start = said.slice(0, 2)
    if (said.length < 3 || !joined.includes(start)) return []
    const alike = names.filter((name) => name.includes(start))
    const found: Candidate<ScreenWord>[] = []
    for (let length = 3; length <= Math.min(said.length, LONGEST_SHORTENED); length += 1) {
      const name = said.slice(0, length)
      const isMeant = alike.some(
        (each) => !each.includes(name.toUpperCase()) && isCalled(each, name),
      )
      if (isMeant) found.push({ word: { kind: 'product', name }, length, cost: KNOWN })
    }
    return found
  }
}

export function readNames(words: ShopWords): readonly WordReader<ScreenWord>[] {
  const partners = [...words.customers, ...words.suppliers]
  // 王霞别 is no new name where 王霞 is known, and 货东街分店 none where 东街分店 is.
  const isLonger = (name: string) => partners.some((each) => name !== each && name.startsWith(each))
  const isLongerShop = (name: string) =>
    words.shops.some((each) => name !== each && name.endsWith(each))
  return [
    readList<ScreenWord>([
      ['散客', partner('散客')],
      ['散户', partner('散客')],
      ['本店', { kind: 'shop', name: '本店' }],
      ['另一个店', { kind: 'shop', name: '另一个店' }],
      ...partners.map(known('partner')),
      ...words.shops.map(known('shop')),
      ...words.categories.map((name) => [name, { kind: 'product', name }] as const),
    ]),
    readPartsOfNames(
      words.products.map(({ name }) => name),
      (name) => ({ kind: 'product', name }),
    ),
    readPatterned(words),
    readShortenedNames(words),
    readNumbers(words),
    readEvery,
    readShares,
    readPattern(GARMENT, KNOWN, ([name]) => ({ kind: 'product', name, isGarment: true })),
    readPattern(COLOURFUL, KNOWN, ([name]) => partner(name)),
    readPattern(TITLED, GUESS, ([name]) => partner(name)),
    readPattern(LONGER_TITLED, LONGER_GUESS, ([name]) => partner(name)),
    readPattern(NICKNAME, GUESS, ([name]) => partner(name)),
    readPattern(FULL_NAME, GUESS, ([name]) => partner(name)),
    readPattern(new RegExp(`${FULL_NAME.source}[\\u4e00-\\u9fff]`), LONGER_GUESS, ([name]) =>
      isLonger(name) ? undefined : partner(name),
    ),
    readPattern(SHOP, LONGER_GUESS, ([name]) =>
      isLongerShop(name) ? undefined : { kind: 'shop', name },
    ),
  ]
}

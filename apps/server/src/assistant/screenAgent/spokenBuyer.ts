import { isGarment, readSpokenGoods } from './spokenGoods'
import { FIGURE, NUMBER, ON_CREDIT, UNIT } from './spokenNumbers'

export const ONE_BUYER = '一张单只能开给一位客户，请分开说'

const TO_WHOM = /^(?:客户|顾客|卖给|给)是?\s*/
/** "客户不对" names nobody, and neither does "客户先付一百". */
export const NOBODY =
  /^(?:[先已][付欠收给拿来]|拿|说|欠|要|也|还|不对|不是|错了?|谁|哪|换(?:一?个|人)|没有|不要)/
/** Ahead of goods. */
export const VERB = /^(?:开一?单|再?加|再?来|添加|要|拿|卖了?)/
const COUNT = `${NUMBER}${UNIT}`
const TAKES = '(?:开单?|[要来拿买][了走]?)?'
const AHEAD_OF_ITEM_NUMBER = new RegExp(
  `^([\\u4e00-\\u9fff]{2,}?)${TAKES}\\s*(?=(?:${COUNT})?[a-z]{0,4}-?\\d{3})(.*)$`,
  'i',
)
const TITLE = '(?:[姐哥总姨叔嫂婶]|老板|女士|先生|老师)'
/** Without those that begin a product's name: 小熊, 小白鞋, 小高领. */
const SURNAME =
  '[王李张刘陈杨赵周吴徐孙胡朱林何郭罗梁宋郑谢韩唐冯董曹袁邓许傅沈曾彭吕苏卢蒋蔡贾丁魏薛余潘杜戴钟汪姜范姚谭廖邹陆郝崔邱秦侯邵孟钱汤尹黎贺赖龚]'
const PERSON = `(?:[\\u4e00-\\u9fff]{1,3}?${TITLE}|[老小]${SURNAME})`
/** "张姐外套两件": of other names nobody knows where they end. */
const TITLED = new RegExp(`^(${PERSON})${TAKES}(.*)$`)
/** 谢谢, 周末, 许多 and 唐装 are nobody. */
const FULL_NAME = `(?!谢谢|周[一二三四五六日末]|许多|余下|唐装|钱包)${SURNAME}[\\u4e00-\\u9fff]{1,2}`
const IS_PERSON = new RegExp(`^(?:${PERSON}|${FULL_NAME}|1\\d{10})$`)
const BEHIND_GOODS = new RegExp(`^(.*${COUNT}.*?)卖?给([\\u4e00-\\u9fff]{2,5})$`)
/** "老王付五百" */
const PAID = new RegExp(`^[先已]?付了?${FIGURE}(?:块钱?|元)?$`)
const IS_COUNT = new RegExp(`^${COUNT}$`)
const PHONE = /^[\u4e00-\u9fff]*\s*(1\d{10})\s*(.*)$/
/** 另外2001 is one more thing. */
const NO_BUYER =
  /[删改换退折每各款码货的赊欠]|[和跟](?:[老小]|.{1,3}[姐哥总姨叔嫂婶]$)|便宜|备注|新建|新增|另外|还有|[总一]共|今天|现在|库存/

/** A name stands before the goods: "客户王五", "给王五 百褶裙", "王五T1003". */
export function readBuyer(wish: string): {
  readonly name?: string | undefined
  readonly rest: string
} {
  const [, sold, to] = BEHIND_GOODS.exec(wish) ?? []
  if (sold && to) return { name: to, rest: sold }
  const said = wish.replace(TO_WHOM, '')
  if (said !== wish && NOBODY.test(said)) return { rest: said }
  const [isPhone, phone, behind = ''] = PHONE.exec(said) ?? []
  if (isPhone) return { name: phone, rest: behind }
  const [, name = '', goods = ''] = AHEAD_OF_ITEM_NUMBER.exec(said) ?? []
  if (isBuyer(name)) return { name, rest: goods }
  const [, titled = '', wanted = ''] = TITLED.exec(said) ?? []
  const isAlone = wanted.replace(VERB, '') === '' || ON_CREDIT.test(wanted) || PAID.test(wanted)
  if (titled && (isAlone || readSpokenGoods(wanted)?.unit)) return { name: titled, rest: wanted }
  const [first = '', ...others] = said.split(/\s+/)
  const rest = others.join(' ')
  if (said !== wish) return { name: first, rest }
  return isBuyer(first) && isName(readSpokenGoods(rest)?.productName)
    ? { name: first, rest }
    : { rest: wish }
}

/** "王姐", "王五" and phone numbers need no goods behind them to be buyers. */
export function isPerson(word: string): boolean {
  return IS_PERSON.test(word)
}

/** 外套2001 is a jacket. */
export function isBuyer(word: string): boolean {
  return isName(word) && !isGarment(word) && !NO_BUYER.test(word)
}

/** Neither "再来" nor "两件" nor "红色". */
function isName(word = ''): boolean {
  return (
    /^[\u4e00-\u9fff]{2,}$/.test(word) &&
    !VERB.test(word) &&
    !IS_COUNT.test(word) &&
    !word.endsWith('色')
  )
}

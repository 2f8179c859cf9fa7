/** Wishes about pieces that stand there, in the words of a plain change: "鹅黄留一件，另一件拿豆绿" is "一件换成豆绿". */

import { isExchange, isStocktake, type Page } from './page'
import { countPieces } from './plans/held'
import { findProduct, linesOf, readLabel } from './plans/lines'
import { NUMBER, readNumber, UNIT } from './spokenNumbers'

type Rephrase = (text: string, page: Page, before: string) => string | undefined

const COUNT = `(${NUMBER})(${UNIT})`
const PAUSE = '[，,。]'
const BECOMING = '都?(?:[换改变](?:成|为)?|要|拿|来)'
const OTHERS = '(?:另外?|剩下?的?|其[他它余]的?)'

/** "灰色两条就够", then "另外两条换鹅黄M": those two have gone already. */
const OTHER_PIECES = new RegExp(`^${OTHERS}${COUNT}${BECOMING}([^，,。]+?)的?吧?(?=$|${PAUSE})`)
const FEWER = new RegExp(
  `[只就]留?[要留拿来]?${NUMBER}${UNIT}|${NUMBER}${UNIT}就?(?:[够行好]|可以)了?`,
)
const takeOthers: Rephrase = (text, _page, before) =>
  FEWER.test(before) ? text.replace(OTHER_PIECES, '再加$3$1$2') : undefined

/** "鹅黄留一件，另一件拿豆绿S", of two */
const KEPT = new RegExp(
  `^[^，,。\\d]{0,6}?留${COUNT}${PAUSE}${OTHERS}${COUNT}${BECOMING}([^，,。]+)$`,
)
const swapOthers: Rephrase = (text, page) => {
  const [, kept, , moved, unit, other] = KEPT.exec(text) ?? []
  const pieces = (readNumber(kept) ?? 0) + (readNumber(moved) ?? 0)
  return other && countPieces(linesOf(page)) === pieces ? `${moved}${unit}换成${other}` : undefined
}

/** "28的留着，加一条白色29" */
const STAYING = new RegExp(`^[^，,。]{1,6}(?:留着|不动|不变)${PAUSE}(?=[再又还]?[加添])`)
const addBeside: Rephrase = (text) => text.replace(STAYING, '')

/** "米色少发一条，按七条记": the second says how many there are. */
const RECKONED = new RegExp(
  `[多少缺漏][发来送到给装扫录数]?了?${NUMBER}${UNIT}${PAUSE}(?:[就按算记共是]|一共)+${COUNT}[记算]?$`,
)
const countInstead: Rephrase = (text) => text.replace(RECKONED, '一共$1$2')

/** "裙子要M的", of one that stands there in L, and "衬衣全都要L的" */
const SIZED = /^([^，,。\d]{2,6}?)(全都|全部?|都)?要((?:\dX|X*)[SML]|\d\d)(?:[码号]的?|的)?$/i
const changeSize: Rephrase = (text, page) => {
  const [, name, all = '', size] = SIZED.exec(text) ?? []
  const [line, another] = name ? findProduct({ kind: 'product', name }, page) : []
  const isClear = line && !another && (all !== '' || line.quantity === 1)
  return isClear ? `${name}${all && '都'}换${size}` : undefined
}

/** "两件都要L的", where two stand there, and "两件都要": no others */
const ALL_PIECES = new RegExp(`^${COUNT}[全都]+(?:要了?吧?(?=$|${PAUSE})|(?=[要换]))`)
const nameAll: Rephrase = (text, page) => {
  const [said, count, unit] = ALL_PIECES.exec(text) ?? []
  if (!said || readNumber(count) !== countPieces(linesOf(page))) return undefined
  return text.replace(said, said.includes('要') ? `一共${count}${unit}` : '都')
}

/** "三条裙子只留背心裙": the other skirts go. */
const ONLY = new RegExp(`^(?:${COUNT}([^，,。]+?))?(?:里[头面]?)?[只就]留([^，,。\\d]{2,6})$`)
const keepOne: Rephrase = (text, page) => {
  const [, count, , kind = '', name] = ONLY.exec(text) ?? []
  const [line, another] = name ? findProduct({ kind: 'product', name }, page) : []
  const lines = kind ? findProduct({ kind: 'product', name: kind }, page) : linesOf(page)
  const isOfAll = count === undefined || countPieces(lines) === readNumber(count)
  const gone = lines.flatMap((each) => (each === line ? [] : readLabel(each).number))
  if (!line || another || !isOfAll || gone.length === 0 || gone.includes('')) return undefined
  return gone.map((number) => `${number}不要了`).join('，')
}

const REPHRASES = [takeOthers, swapOthers, addBeside, countInstead, changeSize, nameAll, keepOne]

export function rephrase(text: string, page: Page, before = ''): string {
  if (isExchange(page) || isStocktake(page)) return text
  return REPHRASES.reduce((said, change) => change(said, page, before) ?? said, text)
}

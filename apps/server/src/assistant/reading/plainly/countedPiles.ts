/** What is said of those that a stocktake has counted, by how many there are of each */

import { readLine } from '../plans/counted'
import { findPiles, pilesOf } from '../plans/piles'
import { withoutKind } from '../words/corrections'
import { NUMBER, readNumber, UNIT } from '../words/spokenNumbers'
import { COUNT, PAUSE, type Rephrase } from './plainer'

/**
 * Turns remarks about piles already counted in a stocktake into sentences that give a pile and its
 * number outright. Each Rephrase matches its own pattern, finds the piles on the page and works
 * out the figure from their quantities. It returns undefined when the pattern fails or when the
 * piles leave more than one reading open. The functions share no state and do not call each other;
 * COUNTED_PILES only sets their order.
 */
export const SIZE = '(?:(?:\\dX|X*)[SML]|\\d\\d)码?'
/** A colour, a size or both */
export const SPEC =
  '(?:[^，,。\\d有是]{0,4}(?:[红黑白蓝绿黄灰紫粉棕杏青米咖橙糖其]色?|(?:X*|\\dX)[SML]码?|\\d\\d码?))'

/** "这两条是黑的", "粉的那条是雾蓝" and "27那条也是28" */
const THOSE = new RegExp(
  `^([^，,。]{1,6}?)??的?[这那](${NUMBER})?${UNIT}(?:其实|应该|都|全|也)*是(${SPEC}的?)$`,
  'i',
)
/**
 * 这两条是黑的 fits only if exactly one pile holds two pieces, and then says that two in it are black.
 * Without a number one piece is meant, so 粉的那条是雾蓝 needs a pile of one.
 */
const moveThose: Rephrase = (text, page) => {
  const [, name, count, other] = THOSE.exec(text) ?? []
  if (!other) return undefined
  const piles = name ? findPiles(name, pilesOf(page), page) : pilesOf(page)
  const [pile, another] = count
    ? piles.filter(({ quantity }) => quantity === readNumber(count))
    : piles
  const isWhole = pile?.quantity === (readNumber(count) ?? 1)
  return isWhole && !another ? `${pile.called}里有${pile.quantity}件是${other}` : undefined
}

/** "数漏了，五件", of three: nobody has missed five of them. */
const MISSED = new RegExp(`^[看数点扫]?漏[看数点扫]?了?[，,](?=(${NUMBER})${UNIT}$)`)
const countMissed: Rephrase = (text, page) => {
  const [pile, another] = pilesOf(page)
  // Three counted and 数漏了，五件 gives 是五件. A number no greater than the pile may be the missed pieces
  // themselves, so it is not taken as the new total.
  const count = readNumber(MISSED.exec(text)?.[1]) ?? 0
  return pile && !another && count > pile.quantity ? text.replace(MISSED, '是') : undefined
}

/** "两个码都是三条", where two were counted */
const ALL_OF_THEM = new RegExp(`^([两三四五])个?(?:尺?码|颜?色|款)[都各全]+[是有]?(${COUNT})$`)
/**
 * The number of colours or sizes named must equal the number of piles, or it would be unclear
 * which of them are meant.
 */
const countAll: Rephrase = (text, page) => {
  const [, all, count] = ALL_OF_THEM.exec(text) ?? []
  const piles = pilesOf(page)
  return piles.length === readNumber(all)
    ? piles.map(({ called }) => `${called}是${count}`).join('，')
    : undefined
}

/** "墨绿XL跟L一样多", and "米色L比黑色少一条": the colour or size that isn't told twice is the same. */
const COMPARED = new RegExp(
  `^([^，,。\\d]{0,4}?)((?:${SIZE}(?:[、和]${SIZE})*)?)的?(?:[两三四五]个尺?码|数量?|也|都)*[跟和同与比]([^，,。\\d]{0,4}?)(${SIZE})?的?(?:数量?|完全|都|还|要)*(?:(?:一样|相同|一致)多?|([多少])了?(${NUMBER})${UNIT})$`,
  'i',
)
const compare: Rephrase = (text, page) => {
  const [, color = '', sizes = '', other, size, sign, number] = COMPARED.exec(text) ?? []
  const isSame = (name: string, own: string) => withoutKind(name) === withoutKind(own)
  // Finds the pile that is compared with; what its side leaves out is taken from the other side.
  // 墨绿XL跟L一样多 looks for 墨绿 in L, and 米色L比黑色少一条 for 黑色 in L. An unnamed colour is an empty string
  // and an unnamed size undefined, hence || for one and ?? for the other.
  const alike = pilesOf(page).filter((each) => {
    const isOfColor = !(other || color) || isSame(other || color, each.color)
    return isOfColor && (!(size ?? sizes) || isSame(size ?? sizes, each.size))
  })
  // "藏青跟米色一样": in each size that was counted
  const [first] = alike
  if (
    first &&
    !sizes &&
    !sign &&
    color &&
    other &&
    alike.every(({ line }) => line === first.line)
  ) {
    const counts = alike.map(
      ({ size: own, quantity }) => `${first.number}${color}${own}是${quantity}件`,
    )
    return counts.join('，')
  }
  const [pile, another] = alike
  // 少 counts downwards: with four black ones in L, 米色L比黑色少一条 gives 4 - 1 = 3. A result below zero
  // is refused further down.
  const step = (readNumber(number) ?? 0) * (sign === '少' ? -1 : 1)
  return sizes && pile && !another && pile.quantity + step >= 0
    ? `${pile.number}${color || pile.color}${sizes}都是${pile.quantity + step}件`
    : undefined
}

/** "S五件，M四件，剩下是L", of twelve that were counted together */
const REST = new RegExp(`(?<=${COUNT}${PAUSE})(?:剩下?|其余|余下)的?[都全就]*是?(${SPEC})的?$`, 'i')
const countRest: Rephrase = (text, page) => {
  const [said, spec] = REST.exec(text) ?? []
  const [pile, another] = pilesOf(page)
  const told = [...text.matchAll(new RegExp(`(${NUMBER})${UNIT}`, 'g'))]
  // Twelve in the one pile less S五件 and M四件 leaves 3, so 剩下是L becomes L3件. If nothing is left, or
  // there is no pile to subtract from, the sentence is not restated.
  const left = told.reduce((all, [, count]) => all - (readNumber(count) ?? 0), pile?.quantity ?? 0)
  return said && !another && left > 0 ? text.replace(said, `${spec}${left}件`) : undefined
}

/** "灰色其他码都没有": those in which none were counted yet */
const OTHER_SIZES =
  /^([^，,。\d]{1,4}?)的?(?:其[他它余]|剩下?|余下|别)的?(?:尺码|码数?|号)(?=[都全也就各是没一])/
const nameOthers: Rephrase = (text, page) => {
  const [said, color = ''] = OTHER_SIZES.exec(text) ?? []
  const [first, ...more] = said ? findPiles(color, pilesOf(page), page) : []
  if (!said || !first || more.some(({ line }) => line !== first.line)) return undefined
  const told = [first, ...more].map(({ size }) => size)
  // With S, M, L and XL in grey and piles for M and L, 其他码 comes to S、XL. The rest of the
  // sentence, such as 都没有, stays behind them.
  const sizes = (readLine(first.line, page)?.cells ?? [])
    .filter((cell) => cell.axis1Value === first.color && !told.includes(cell.axis2Value))
    .map((cell) => cell.axis2Value)
  return sizes.length > 0
    ? text.replace(said, `${first.number}${first.color}${sizes.join('、')}`)
    : undefined
}

export const COUNTED_PILES: readonly Rephrase[] = [
  moveThose,
  countMissed,
  countAll,
  compare,
  countRest,
  nameOthers,
]

/** "9003牛仔裤，雾蓝和墨绿，27到29码", of the one new product of a form */

import { DRAFT_REF } from '@corvane/shared/ai'
import type { ChangeWish, GoodsWish, GoodsWord } from '../wishes'
import { configure, countCells } from './configure'
import { countGoods } from './countGoods'
import { cellsOf, countAll, isIn, readLabel, specsInCommon } from './lines'
import { ASK_FOR_PIECES } from './prices'
import { type Answer, isDoubt, type Screen, setValue, textOf } from './screen'

/** Of each colour and size, "各五件" */
export function stockEach(quantity: unknown): Answer {
  return [configure({ lineRef: DRAFT_REF }, { openingStockPlan: { kind: 'set_all', quantity } })]
}

/** "白色不要了", "白色改成米白"; whoever says "白色M不要了" takes neither from the others. */
export function changeForm({ change, specs }: ChangeWish, screen: Screen): Answer {
  // "不对，是衬衫"
  if (change.kind === 'match') return nameProduct(change.goods, screen)
  if (change.kind === 'set' && change.isEach) return stockEach(change.count.quantity)
  // Colours and sizes go into one list, so "白色M" gives two names and ends in the question below,
  // as does any change but a swap or a removal.
  const [name, another] = specs.flatMap(({ colors, sizes }) => [...colors, ...sizes])
  // With no colour in the first spec the name is a size, and a new name is read from the same
  // axis.
  const axis = specs[0]?.colors[0] ? 'axis1' : 'axis2'
  const axisChange =
    change.kind === 'swap'
      ? { op: 'rename', axis, from: name, to: cellsOf([change.to])[0]?.[`${axis}Value`] }
      : { op: 'remove', axis, valueName: name }
  return name && !another && /swap|remove/.test(change.kind)
    ? [configure({ lineRef: DRAFT_REF }, { axisChanges: [axisChange] })]
    : { question: '请说是哪个颜色或尺码' }
}

function nameProduct(goods: GoodsWord, { lines }: Screen) {
  const [known] = lines.map(readLabel)
  // What wasn't said stays as it stands: where the line reads 9003 and 牛仔裤, "是衬衫" gives 9003衬衫.
  const { number = known?.number ?? '', name = known?.name ?? '' } = goods
  return [setValue('form/productCode', number + name)]
}

export function fillForm(wish: GoodsWish, screen: Screen): Answer {
  const [line] = screen.lines
  const there = line?.cells ?? []
  // "黑色M、L", and then "M两件"
  const before = line && specsInCommon(line, wish)
  const goods = countGoods({ ...wish, before }, undefined, undefined, screen)
  if (isDoubt(goods)) return goods
  // A zero that was said stays in; only cells without a count drop out.
  const stocked = goods.cells.filter(({ quantity }) => quantity !== undefined)
  // "M再加一件"
  const counted = there.filter((cell) => stocked.some((said) => isIn(cell, said)))
  // 再 or 又 leaves open whether the count is what comes on top or all there is, but only where the
  // cells meant hold pieces already.
  if (countAll(counted) > 0 && /[再又]/.test(textOf(screen))) return ASK_FOR_PIECES
  const openingStockPlan = stocked.length > 0 ? countCells(stocked) : undefined
  const called = wish.of?.kind === 'goods' ? nameProduct(wish.of, screen) : []
  // Only names that don't stand there yet are added: with M and L there, "L、XL" adds XL alone.
  const axisChanges = (['axis1', 'axis2'] as const).flatMap((axis) => {
    const known = there.map((cell) => cell[`${axis}Value`])
    const names = new Set(goods.cells.flatMap((cell) => cell[`${axis}Value`] ?? []))
    const added = [...names].filter((name) => !known.includes(name))
    return added.map((valueName) => ({ op: 'add', axis, valueName }))
  })
  const added = axisChanges[0] && { axisChanges }
  const plan = { targetMode: 'multi', ...added, openingStockPlan }
  // A plan by cells needs colours or sizes, new ones or those that stand there.
  if (added || (there[0] && openingStockPlan))
    return [...called, configure({ lineRef: DRAFT_REF }, plan)]
  // Without any, "五件" goes into the one stock field as 5; a zero or no count writes nothing there.
  const quantity = goods.cells[0]?.quantity
  return quantity ? [...called, setValue('form/openingStock', quantity)] : called
}

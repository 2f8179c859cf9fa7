/** "9003牛仔裤，雾蓝和墨绿，27到29码", of the one new product of a form */

import { DRAFT_REF } from '@corvane/shared/ai'
import { type GoodsWish, pricesOf } from '../wishes'
import { configure, countCells } from './configure'
import { countGoods } from './countGoods'
import { readLabel } from './lines'
import { type Answer, isDoubt, type Screen, setValue } from './screen'

/** Of each colour and size, "各五件" */
export function stockEach(quantity: unknown): Answer {
  return [configure({ lineRef: DRAFT_REF }, { openingStockPlan: { kind: 'set_all', quantity } })]
}

export function fillForm(wish: GoodsWish, screen: Screen): Answer {
  // "六十八块进的"
  const [price, more] = pricesOf(wish)
  if (more || wish.percent || (price && price.role !== 'cost')) {
    return { question: '价格请说“进价”或“售价”' }
  }
  const goods = countGoods({ ...wish, before: undefined }, undefined, undefined, screen)
  if (isDoubt(goods)) return goods
  // "加一个藏青" is a colour more, and no piece.
  const isNamed = wish.deed !== undefined && goods.unit === '个'
  const stocked = isNamed ? [] : goods.cells.filter(({ quantity }) => quantity !== undefined)
  const openingStockPlan = stocked.length > 0 ? countCells(stocked) : undefined
  const [known] = screen.lines.map(readLabel)
  const { number = known?.number, name = known?.name } = wish.of?.kind === 'goods' ? wish.of : {}
  const set = (field: string, value: string | number | undefined) =>
    value ? [setValue(`form/${field}`, value)] : []
  const axisChanges = (['axis1', 'axis2'] as const).flatMap((axis) => {
    const names = new Set(goods.cells.flatMap((cell) => cell[`${axis}Value`] ?? []))
    return [...names].map((valueName) => ({ op: 'add', axis, valueName }))
  })
  return [
    ...set('productCode', wish.of && `${number ?? ''}${name ?? ''}`),
    ...set('openingStock', axisChanges.length > 0 ? undefined : goods.cells[0]?.quantity),
    ...set('costPrice', price?.yuan),
    ...(axisChanges.length > 0
      ? [configure({ lineRef: DRAFT_REF }, { targetMode: 'multi', axisChanges, openingStockPlan })]
      : []),
  ]
}

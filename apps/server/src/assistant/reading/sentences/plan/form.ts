/** "9003牛仔裤，雾蓝和墨绿，27到29码", of the one new product of a form */

import { DRAFT_REF } from '@corvane/shared/ai'
import type { GoodsWish } from '../wishes'
import { configure } from './configure'
import { countGoods, countsOf, hasPrices } from './countGoods'
import { type Answer, isDoubt, type Screen } from './screen'

export function fillForm(wish: GoodsWish, screen: Screen): Answer {
  const goods = countGoods({ ...wish, before: undefined }, undefined, undefined, screen)
  if (isDoubt(goods)) return goods
  // "加一个藏青"
  const isCounted = countsOf(goods).some((count) => (count ?? 1) !== 1)
  if (isCounted || hasPrices(goods) || wish.percent) {
    return { question: '这里只填款号、颜色和尺码，价格请说“进价”或“售价”' }
  }
  const named = wish.of?.kind === 'goods' ? wish.of : undefined
  const code = `${named?.number ?? ''}${named?.name ?? ''}`
  const axisChanges = (['axis1', 'axis2'] as const).flatMap((axis) => {
    const names = new Set(goods.cells.flatMap((cell) => cell[`${axis}Value`] ?? []))
    return [...names].map((valueName) => ({ op: 'add', axis, valueName }))
  })
  return [
    ...(code ? [{ op: 'setValue', targetRef: 'form/productCode', value: code } as const] : []),
    ...(axisChanges.length > 0
      ? [configure({ lineRef: DRAFT_REF }, { targetMode: 'multi', axisChanges })]
      : []),
  ]
}

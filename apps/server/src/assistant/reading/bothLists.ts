/** "一共两条，都这么换" and "27的都改成28": said on an exchange of what came back and of what is taken for it. */

import { isExchange, type Page, showList } from './page'
import { pilesOf } from './plans/piles'
import { NUMBER, UNIT } from './spokenNumbers'

const COUNT = `${NUMBER}${UNIT}`
const SO_MANY = new RegExp(
  `^(?:[总一]?共|合计|有|是)*(${COUNT})[，,]?(?:也|全|都)+[这那]么?样?(?:换|退换)的?$`,
)
/** "27换28", then "一共两条" */
const IN_ALL = new RegExp(`^[总一]共(${COUNT})$`)
const OTHER_SIZE = /^((?:X*|\dX)[SML]|\d\d)码?的?(?:也|全|都)+改成?((?:X*|\dX)[SML]|\d\d)码?的?$/i
const LISTS = [
  ['退', 'salesExchangeReturn'],
  ['拿', 'salesExchangeOut'],
] as const

export function tellBothLists(text: string, page: Page, before = ''): string {
  if (!isExchange(page)) return text
  const lists = LISTS.map(([verb, list]) => ({ verb, piles: pilesOf(showList(page, list)) }))
  const [first, second] = lists.map(({ piles: [pile, another] }) => (another ? 0 : pile?.quantity))
  const isSwap = first && first === second && before.includes('换')
  const [, count] = SO_MANY.exec(text) ?? ((isSwap && IN_ALL.exec(text)) || [])
  if (count) {
    const told = lists.map(({ verb, piles: [pile, another] }) => {
      return pile && !another ? `${verb}的${pile.called}一共${count}` : ''
    })
    // Of several colours and sizes nobody knows how many of each.
    return told.every(Boolean) ? told.join('，') : '都这么换'
  }
  const [, size, other] = OTHER_SIZE.exec(text) ?? []
  const changes = lists.map(({ verb, piles }) =>
    piles
      .filter((pile) => pile.size === size?.toUpperCase())
      .map((pile) => `${verb}的${pile.called}改成${other}`),
  )
  return changes.every(({ length }) => length > 0) ? changes.flat().join('，') : text
}

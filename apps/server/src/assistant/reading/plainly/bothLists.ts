/** "一共两条，都这么换" and "27的都改成28": said on an exchange of what came back and of what is taken for it. */

import { isExchange, type Page, showList } from '../page'
import { type Pile, pilesOf } from '../plans/piles'
import { NUMBER, UNIT } from '../words/spokenNumbers'

const COUNT = `${NUMBER}${UNIT}`
const SO_MANY = new RegExp(
  `^(?:[总一]?共|合计|有|是)*(${COUNT})[，,]?(?:也|全|都)+[这那]么?样?(?:换|退换)的?$`,
)
/** "两边都改成一件", and "退两件换两件" */
const EACH = new RegExp(
  `^(?:(?:两[边头]|退的[和跟]?[换拿]的)(?:全|都|也|各|改成?|是|成)*(${NUMBER})${UNIT}?|退(${NUMBER})${UNIT}[，,]?换\\2${UNIT})$`,
)
/** "27换28", then "一共两条" */
const IN_ALL = new RegExp(`^[总一]共(${COUNT})$`)
const OTHER_SIZE = /^((?:X*|\dX)[SML]|\d\d)码?的?(?:也|全|都)+改成?((?:X*|\dX)[SML]|\d\d)码?的?$/i
const LISTS = [
  ['退', 'salesExchangeReturn'],
  ['拿', 'salesExchangeOut'],
] as const

interface List {
  readonly verb: string
  readonly piles: readonly Pile[]
}

const REALLY =
  /^(退|[拿送带]回来?|[拿换带挑]走?)(?:回来?|了)*的(?:那[件条个双套])?(?:其实|应该)*是([^，,。\d]{1,6}?)的?$/

/** "退的是卡其，拿的是雾蓝", of one piece that came back and one that is taken */
function sayWhatTheyAre(text: string, lists: readonly List[]): string | undefined {
  const [[back, other], [out, another]] = [lists[0]?.piles ?? [], lists[1]?.piles ?? []]
  if (!back || !out || other || another || back.number !== out.number) return undefined
  const told = text.split(/[，,]/).map((clause) => REALLY.exec(clause))
  if (told.length !== 2 || !told.every(Boolean)) return undefined
  return told
    .map((found) => {
      const [, way = '', spec = ''] = found ?? []
      const isBack = /退|回/.test(way)
      return `${isBack ? '退' : '拿'}的${(isBack ? back : out).called}改成${spec}`
    })
    .join('，')
}

export function tellBothLists(said: string, page: Page, before = ''): string {
  if (!isExchange(page)) return said
  // "给她的西装是豆绿"
  const text = said.replace(/^给[她他您]的(?=[^，,]*是)/, '拿的')
  const lists = LISTS.map(([verb, list]) => ({ verb, piles: pilesOf(showList(page, list)) }))
  const [first, second] = lists.map(({ piles: [pile, another] }) => (another ? 0 : pile?.quantity))
  const isSwap = first && first === second && before.includes('换')
  const [, inBoth, alike] = EACH.exec(text) ?? []
  const each = inBoth ?? alike
  const [, count] =
    (each && [text, `${each}件`]) || SO_MANY.exec(text) || (isSwap && IN_ALL.exec(text)) || []
  if (count) {
    const told = lists.map(({ verb, piles: [pile, another] }) => {
      return pile && !another ? `${verb}的${pile.called}一共${count}` : ''
    })
    // Of several colours and sizes nobody knows how many of each.
    return told.every(Boolean) ? told.join('，') : '都这么换'
  }
  const swapped = sayWhatTheyAre(text, lists)
  if (swapped) return swapped
  const [, size, other] = OTHER_SIZE.exec(text) ?? []
  const changes = lists.map(({ verb, piles }) =>
    piles
      .filter((pile) => pile.size === size?.toUpperCase())
      .map((pile) => `${verb}的${pile.called}改成${other}`),
  )
  return changes.every(({ length }) => length > 0) ? changes.flat().join('，') : text
}

/** "一共两条，都这么换" and "27的都改成28": said on an exchange of what came back and of what is taken for it. */

import { isExchange, type Page, showList } from '../page'
import { type Pile, pilesOf } from '../plans/piles'
import { NUMBER, PIECES, UNIT } from '../words/spokenNumbers'
import { OTHER_SPEC } from './otherPieces'

/**
 * Restates a sentence about both sides of an exchange as clauses that name the list and the pile
 * they mean. tellBothLists first tries one count for both lists, then a new colour or size for
 * each side through sayWhatTheyAre, then one size changed in all piles that have it. The first two
 * can name a pile only where each list holds exactly one. If nothing fits, the text goes back, at
 * most with its opening 给她的 turned into 拿的; on other pages it is returned untouched.
 */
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
/**
 * The returned goods must stay first: sayWhatTheyAre takes the lists by position.
 */
const LISTS = [
  ['退', 'salesExchangeReturn'],
  ['拿', 'salesExchangeOut'],
] as const

interface List {
  readonly verb: string
  readonly piles: readonly Pile[]
}

/** "看错了，退的是XL，换的是2XL", and "说反了，退M换L" */
const SLIP =
  /^(?:[哎哦啊呀诶，,]|不对|不是|不好意思|(?:我|刚才)*[弄搞说扫看记拿打写放][错反颠倒]+了?|错了|反了)+[，,]/
/**
 * No group is written out here; $1 and $2 in the replacement rely on the capturing group that
 * OTHER_SPEC brings along, as does `both` from BOTH_ARE.
 */
const IN_SHORT = new RegExp(`^退(?!的|回)${OTHER_SPEC}[，,]?[换拿](?![的走])${OTHER_SPEC}$`, 'i')
/** "退的和换的都是豆绿，不是灰的", and "颜色都错了，应该是焦糖" */
const BOTH_ARE = new RegExp(
  `^(?:退的?[和跟、]?[换拿]走?的|两[${PIECES}边头]|颜?色|尺?码)(?:全|都)(?:[^，,是]{0,2}错了[，,]|不是[^，,]+[，,]|其实|应该)*是${OTHER_SPEC}(?:[，,](?:不是[^，,]+|[^，,]{0,4}错了))?$`,
  'i',
)
const REALLY =
  /^(退|[拿送带]回来?|[拿换带挑]走?)(?:回来?|出去?|了)*的(?:那[件条个双套])?(?:其实|应该|才|就)*是(\d?[^，,。\d]{1,6}?|\d\d码?)的?$/i

/** "退的是卡其，拿的是雾蓝", of one piece that came back and one that is taken */
function sayWhatTheyAre(text: string, lists: readonly List[]): string | undefined {
  const [[back, other], [out, another]] = [lists[0]?.piles ?? [], lists[1]?.piles ?? []]
  // With a second pile in either list it would be open which one is meant, so nothing is restated
  // then, nor where the two numbers differ.
  if (!back || !out || other || another || back.number !== out.number) return undefined
  const [, both] = BOTH_ARE.exec(text) ?? []
  if (both) return `退的${back.called}改成${both}，拿的${out.called}改成${both}`
  const plain = text.replace(SLIP, '')
  // The short form is spelled out only behind a slip: 说反了，退M换L becomes 退的是M，拿的是L, while a bare
  // 退M换L stays as it is.
  const said = plain === text ? text : plain.replace(IN_SHORT, '退的是$1，拿的是$2')
  const told = said.split(/[，,]/).map((clause) => REALLY.exec(clause))
  if (told.length !== 2 || !told.every(Boolean)) return undefined
  return told
    .map((found) => {
      const [, way = '', spec = ''] = found ?? []
      // 拿回来的 is what came back although it begins with 拿, so 回 decides as well as 退.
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
  // A list with several piles gives 0 and an empty one undefined. Both make isSwap false, so a
  // bare 一共两条 is taken up only for one pile against one of equal quantity, and only if `before`
  // speaks of 换.
  const [first, second] = lists.map(({ piles: [pile, another] }) => (another ? 0 : pile?.quantity))
  const isSwap = first && first === second && before.includes('换')
  const [, inBoth, alike] = EACH.exec(text) ?? []
  const each = inBoth ?? alike
  // The made-up pair has the shape of an exec result, with the count at index 1. From 退两件换两件 it
  // gets 两, which becomes 两件.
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
  // The pattern ignores case but pile sizes are compared exactly, hence the upper case. Both lists
  // must hold the size, or the sentence stays as it was.
  const changes = lists.map(({ verb, piles }) =>
    piles
      .filter((pile) => pile.size === size?.toUpperCase())
      .map((pile) => `${verb}的${pile.called}改成${other}`),
  )
  return changes.every(({ length }) => length > 0) ? changes.flat().join('，') : text
}

import type { ProductWords } from '../../words/words'
import type { Goods } from '../wishes'
import { type Line, nameLine } from './lines'
import { type Doubt, type Screen, say } from './screen'

/** More are no choice that anybody reads. */
const MOST_CHOICES = 8

/** With each colour and size that stands there, behind the name of the goods. */
export function askWhichCell(
  line: Line,
  { of, from }: { readonly of?: Goods | undefined; readonly from: number },
  screen: Screen,
): Doubt {
  const { cells = [] } = line
  const choices = cells.map(({ axis1Value = '', axis2Value = '' }) =>
    say(screen, `${axis1Value}${axis2Value}`, of?.to ?? from),
  )
  return {
    question: `${nameLine(line)}有多个规格，请说颜色和尺码`,
    choices: cells.length > MOST_CHOICES ? [] : choices,
  }
}

/** With each of the goods that may be meant in the place of the name that was said, or ahead of what was said without one. */
export function askWhich(
  meant: readonly (Line | ProductWords)[],
  wish: { readonly of?: Goods | undefined; readonly from: number },
  { text }: Screen,
): Doubt {
  const { from, to } = wish.of ?? { from: wish.from, to: wish.from }
  const names = meant.map((each) => ('lineRef' in each ? nameLine(each) : each.number + each.name))
  const choices = names.map((name) => text.slice(0, from) + name + text.slice(to))
  return { question: '说的是哪款商品？', choices: names.length > MOST_CHOICES ? [] : choices }
}

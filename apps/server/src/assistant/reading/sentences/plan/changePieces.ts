/** A gift, and what is off a flawed piece, is only of what stands there: more of these goods costs what it costs. */

import type { ChangeWish } from '../wishes'
import { changeLine } from './changeLine'
import { countHeld, heldCells, specsOf } from './lines'
import type { Answer, Doubt, Line, Screen } from './screen'
import { hasFlaw } from './screen'

export function changePieces(
  line: Line,
  wish: Parameters<typeof changeLine>[1],
  screen: Screen,
): Answer {
  const { change, specs, isAll } = wish
  const isFlawed = change.kind === 'price' && hasFlaw(screen)
  if (isFlawed && !isAll && !screen.isBought && (countHeld(line, specs) ?? 1) > 1)
    return askIfEach(wish)
  const isOwn = isFlawed || (change.kind === 'price' && change.value === 0)
  const own = isOwn && !specs[0] ? heldCells(line, []).flatMap(specsOf) : specs
  return changeLine(line, { ...wish, specs: own }, screen)
}

export function askIfEach({ from, isOne }: Pick<ChangeWish, 'from' | 'isOne'>): Doubt {
  return { question: '每件都便宜？', words: ['都'], from, to: from + (isOne ? 2 : 0) }
}

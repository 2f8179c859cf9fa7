/** "要L", "是灰的" and "客人穿2XL", of the only goods that stand there: they are to be others, and no second piece comes in. */

import { isSameSpecValue, isUnsplitAttributeName } from '@corvane/shared/recognition'
import { isExchange, isForm, isStocktake } from '../page'
import type { SpokenWord } from '../words/vocabulary'
import { clauseBefore, clauseBehind, isDeed, isSaid, type State } from './state'

/** Undefined where something else is said as well, or more stands there. */
export function readOnlyLine(
  state: State,
  values: readonly string[],
): 'becomesOther' | 'unclear' | undefined {
  const { page, words, goods } = state
  const [line, another] = page.context.productLines ?? []
  const [cell, other] = line?.cells ?? []
  if (!line || !cell || another || other || goods || state.isSwapping) return undefined
  if (isExchange(page) || isStocktake(page) || isForm(page)) return undefined
  const isOpen = isUnsplitAttributeName(cell.axis1Value) || isUnsplitAttributeName(cell.axis2Value)
  const around = [...clauseBefore(state), ...clauseBehind(state)]
  const isCounted = words.some(({ kind }) => kind === 'count' || kind === 'product')
  // "那就M", of what is M
  const isSame = values.every((value) => {
    return (
      isSameSpecValue(value, cell.axis1Value, 'color') ||
      isSameSpecValue(value, cell.axis2Value, 'size')
    )
  })
  if (isOpen || isSame || isCounted || !around.every(isLight)) return undefined
  const said = around.map(({ text }) => text).join('')
  // Of several pieces that aren't called wrong, nobody knows how many.
  return /是/.test(said) || (line.quantity === 1 && /[穿要]/.test(said))
    ? 'becomesOther'
    : 'unclear'
}

function isLight(word: SpokenWord): boolean {
  if (word.kind === 'filler') return word.says === undefined || word.says === 'inAll'
  return (
    !isSaid(word) ||
    word.kind === 'cue' ||
    word.kind === 'rest' ||
    (isDeed(word, 'add') && word.text === '要')
  )
}

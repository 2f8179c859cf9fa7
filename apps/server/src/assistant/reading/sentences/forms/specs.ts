import type { Cursor } from '../cursor'
import type { Axis, Specs } from '../wishes'

/** Whether these goods come in a size that is a number. */
export type IsSize = (digits: string) => boolean

interface Pair {
  first: Axis
  colors: string[]
  sizes: string[]
}

/** "黑色M、灰色L" are two pairs, "黑色灰色M" is one: the axis that was said first begins the next. */
export function readSpecs(c: Cursor, isSize: IsSize): readonly Specs[] {
  const pairs: Pair[] = []
  let last: Axis | undefined
  for (;;) {
    const said = c.attempt(() => {
      if (last) c.take('and')
      return readSpec(c, isSize)
    })
    if (!said) return pairs
    const pair = pairs.at(-1)
    if (pair && (said.axis === last || said.axis !== pair.first))
      pair[said.axis].push(...said.values)
    else pairs.push({ first: said.axis, colors: [], sizes: [], [said.axis]: [...said.values] })
    last = said.axis
  }
}

function readSpec(c: Cursor, isSize: IsSize) {
  const color = c.take('color')
  if (color) return { axis: 'colors', values: [color.value] } as const
  const size = c.take('size')
  if (size) return { axis: 'sizes', values: size.values } as const
  const { digits } = c.take('number', (word) => isSize(word.digits ?? '')) ?? {}
  return digits ? ({ axis: 'sizes', values: [digits] } as const) : undefined
}

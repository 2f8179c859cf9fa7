/** Which colours and sizes of a line are meant where less was said, by what the line holds and what was spoken of last. */

import type { GoodsBefore } from '../before'
import { cellsOf } from '../cells'
import type { Group, Specs } from '../parts'
import { countHeld, heldCells, specsOf } from './held'
import { isOfLine, type ProductLine } from './lines'

export function nameSpecs(
  groups: readonly Group[],
  line: ProductLine,
  before: GoodsBefore | undefined,
): Group[] {
  const spoken = before && isOfLine(before, line) ? before.specs : []
  const [only, another] = spoken.length > 0 ? spoken : heldCells(line, []).map(specsOf)
  let last = another ? undefined : only
  return groups.flatMap((group) => {
    const named = nameGroup(group, line, last)
    last = named.at(-1)?.specs.at(-1) ?? last
    return named
  })
}

function nameGroup(group: Group, line: ProductLine, last: Specs | undefined): readonly Group[] {
  const { specs, count, isEach, says, deed, prices } = group
  const named = specs.map((each) => nameSpec(each, line, last, says === 'alike'))
  const isBare = !count && Object.keys(prices).length === 0
  if (isBare && says === 'alike') return copyCells(group, named, line)
  if (isBare && deed === 'set' && last && !group.to) return swapCells(group, specs, line, last)
  if (isEach && count) {
    // "各两件" may be more of one colour and all there are of another.
    const cells = specs.length > 0 ? cellsOf(named) : deed === 'set' ? [] : heldCells(line, [])
    if (cells.length > 1) return cells.map((cell) => ({ ...group, specs: [specsOf(cell)] }))
  }
  if (specs.length > 0) return [{ ...group, specs: named }]
  return [last && isOfLast(group, line, last) ? { ...group, specs: [last] } : group]
}

/** "再来一件"; but in "三件一共两百" all three may be meant, whatever their colours. */
function isOfLast({ count, deed, says }: Group, line: ProductLine, last: Specs): boolean {
  if (deed === 'remove') return true
  if (!count) return false
  const isWhole = count.quantity === line.quantity && count.quantity !== countHeld(line, [last])
  return !isWhole || (deed !== 'add' && deed !== 'set') || says === 'alike'
}

/** "黑色改成三件" is said of the size in which there are black ones, and "L五件" of the colour before. */
function nameSpec(
  spec: Specs,
  line: ProductLine,
  last: Specs | undefined,
  isAlike: boolean,
): Specs {
  if (cellsOf([spec]).length > 1) return spec
  const [cell, another] = heldCells(line, [spec])
  if (cell) return another ? spec : specsOf(cell)
  return last ? fill(spec, last, isAlike) : spec
}

function fill({ colors, sizes, first }: Specs, last: Specs, isAlike: boolean): Specs {
  return {
    first,
    colors: colors.length > 0 ? colors : last.colors,
    sizes: sizes.length > 0 || !isAlike ? sizes : last.sizes,
  }
}

/** "灰色也一样": as many as there are of the other colour, size by size. */
function copyCells(group: Group, named: readonly Specs[], line: ProductLine): readonly Group[] {
  const cells = heldCells(line, [])
  const isOneColor = new Set(cells.map(({ axis1Value }) => axis1Value)).size === 1
  const [{ colors, sizes }] = [...group.specs, { colors: [], sizes: [] }]
  const isOtherColor = colors.length === 1 && sizes.length === 0 && isOneColor
  if (!isOtherColor) return [{ ...group, specs: [...named] }]
  return cells.map(({ axis2Value, quantity }) => ({
    ...group,
    specs: [{ first: 'colors', colors, sizes: [axis2Value] }],
    count: { quantity, unit: '件' },
  }))
}

/** "换成L": as many in the other size, at the same price. */
function swapCells(
  group: Group,
  said: readonly Specs[],
  line: ProductLine,
  last: Specs,
): readonly Group[] {
  const [spec, another] = said
  const moved = countHeld(line, [last]) ?? 0
  if (!spec || another || cellsOf([spec]).length > 1 || moved === 0) return [group]
  const other = fill(spec, last, true)
  const quantity = moved + (countHeld(line, [other]) ?? 0)
  const isOnly = moved === line.quantity && line.unitPrice !== undefined
  const price = { kind: 'set', value: line.unitPrice ?? 0 } as const
  return [
    { ...group, specs: [last], count: { quantity: 0, unit: '件' } },
    {
      ...group,
      specs: [other],
      count: { quantity, unit: '件' },
      prices: isOnly ? { price } : {},
    },
  ]
}

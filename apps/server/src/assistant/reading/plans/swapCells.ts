/** "换成L", and "一件换成酒红的": as many pieces in another colour or size, at the same price. */

import { calculateAdjustedUnitPrice } from '@corvane/shared/catalog'
import { cellsOf } from '../cells'
import type { Group, Specs } from '../parts/parts'
import type { CellName } from '../pieces'
import { countHeld, heldCells, specsOf } from './held'
import type { ProductLine } from './lines'

interface Swap {
  readonly line: ProductLine
  /** Those that are given back. */
  readonly last: Specs
  readonly moved: number | undefined
}

/** The group as it is where nobody knows what is swapped. */
export function swapCells(group: Group, { line, last, moved = 0 }: Swap): Group[] {
  const [spec, another] = group.specs
  const held = countHeld(line, [last]) ?? 0
  if (!spec || another || cellsOf([spec]).length > 1 || moved === 0 || moved > held) return [group]
  const other = {
    ...spec,
    colors: spec.colors.length > 0 ? spec.colors : last.colors,
    sizes: spec.sizes.length > 0 ? spec.sizes : last.sizes,
  }
  // "换成M", of what is M already
  const isSame = heldCells(line, [other]).some((cell) => heldCells(line, [last]).includes(cell))
  if (isSame) return [{ ...group, specs: [last], count: { quantity: held, unit: '件' } }]
  const { unitPrice } = line
  const isOnly = heldCells(line, []).length === 1 && unitPrice !== undefined
  const count = (quantity: number) => ({ quantity, unit: '件' })
  return [
    // "一件换成墨绿，贵七块": those that stay cost what they did.
    {
      ...group,
      specs: [last],
      count: count(held - moved),
      prices:
        isPriced(group) && unitPrice !== undefined
          ? { price: { kind: 'set', value: unitPrice } }
          : {},
    },
    {
      ...group,
      specs: [other],
      count: count((countHeld(line, [other]) ?? 0) + moved),
      prices: isOnly || isPriced(group) ? priceAgain(group, unitPrice) : {},
    },
  ]
}

/** "改成2XL，两件", of the only one there: nothing stays in L. Of five, nobody knows what becomes of the others. */
export function replaceOnly(
  group: Group | undefined,
  line: ProductLine,
  last: Specs,
): Group[] | undefined {
  if (group?.deed !== 'set' || !group.count || group.to || group.isEach) return undefined
  const { count, ...swapped } = group
  const held = countHeld(line, [last]) ?? 0
  const isOther = cellsOf(group.specs).length === 1 && countHeld(line, group.specs) === 0
  if (!isOther || heldCells(line, []).length !== 1 || held === 0) return undefined
  if (count.quantity < held) return [swapped]
  const [gone, taken] = swapCells(swapped, { line, last, moved: held })
  return gone && taken && [gone, { ...taken, count }]
}

/** "衬衫都改L": each of them, whatever its colour. */
export function swapAll({ isEach: _isEach, ...group }: Group, line: ProductLine): Group[] {
  const [spec, another] = group.specs
  if (!spec || another || cellsOf([spec]).length > 1) return [group]
  const totals = new Map<string, Required<CellName> & { quantity: number }>()
  const add = ({ axis1Value, axis2Value }: Required<CellName>, quantity: number) => {
    const [same] = heldCells(line, [specsOf({ axis1Value, axis2Value })])
    const name = {
      axis1Value: same?.axis1Value ?? axis1Value,
      axis2Value: same?.axis2Value ?? axis2Value,
    }
    const key = JSON.stringify(name)
    totals.set(key, { ...name, quantity: quantity + (totals.get(key)?.quantity ?? 0) })
  }
  for (const cell of heldCells(line, [])) {
    const {
      colors: [axis1Value = cell.axis1Value],
      sizes: [axis2Value = cell.axis2Value],
    } = spec
    add(cell, 0)
    add({ axis1Value, axis2Value }, cell.quantity)
  }
  const { unitPrice: value } = line
  return [...totals.values()].map(({ quantity, ...name }) => ({
    ...group,
    specs: [specsOf(name)],
    count: { quantity, unit: '件' },
    prices: quantity === 0 ? {} : priceAgain(group, value),
  }))
}

function isPriced({ prices }: Group): boolean {
  return prices.price !== undefined
}

/** "换成M，打九折": what was taken off is taken off the price at which the others stand there. */
function priceAgain({ prices }: Group, before: number | undefined): Group['prices'] {
  const { price } = prices
  const isChange = price?.kind === 'delta' || price?.kind === 'percent'
  if (price && !isChange) return prices
  const value =
    before !== undefined && isChange
      ? calculateAdjustedUnitPrice(before, price.kind, price.value)
      : before
  return value === undefined ? prices : { ...prices, price: { kind: 'set', value } }
}

/** "S六件，M三件", where three stand in S and six in M: they were mixed up, and no more came in. */
export function exchangeCounts(groups: readonly Group[], line: ProductLine): readonly Group[] {
  const sorted = (counts: readonly (number | undefined)[]) => [...counts].sort().join()
  const said = groups.map(({ count }) => count?.quantity)
  const held = groups.map(({ specs }) => countHeld(line, specs))
  const isBare = groups.every(
    ({ specs, deed, says }) => specs.length > 0 && deed === 'add' && !says,
  )
  const isMixedUp =
    groups.length > 1 && sorted(said) === sorted(held) && said.join() !== held.join()
  return isBare && isMixedUp ? groups.map((group) => ({ ...group, says: 'inAll' })) : groups
}

/** "灰色也一样": in the sizes, and as many of each, as there are of the other colour. */

import type { Group, Specs } from '../parts/parts'
import { heldCells, specsOf } from './held'
import type { ProductLine } from './lines'

type HeldCell = ReturnType<typeof heldCells>[number]

/** Those that were named as a model; else all. */
export function likeSpecs({ like, specs }: Group): readonly Specs[] {
  if (!like) return []
  const isSize = /^(?:\d*X*[SML]|\d+|均)码?$/i.test(like)
  const colors = specs.flatMap((spec) => spec.colors)
  return [{ first: 'colors', colors: isSize ? colors : [like], sizes: isSize ? [like] : [] }]
}

export function copyCells(group: Group, line: ProductLine): readonly Group[] | undefined {
  const [spec, another] = group.specs
  const cells = heldCells(line, likeSpecs(group))
  if (!spec || another || heldCells(line, [spec]).length > 0) return undefined
  const { colors, sizes } = spec
  const countAs = (name: Specs, { quantity }: HeldCell): Group => {
    return { ...group, specs: [name], count: group.count ?? { quantity, unit: '件' } }
  }
  const isSeveral = group.says === 'alike' && !group.count
  if (sizes.length === 0 && (colors.length === 1 || isSeveral)) {
    const model = findModel(cells, 'axis1Value')
    return (
      model &&
      colors.flatMap((axis1Value) => {
        return model.map((cell) => countAs(specsOf({ ...cell, axis1Value }), cell))
      })
    )
  }
  // "L码也一样", where two colours stand in M
  const model = colors.length === 0 && isSeveral ? findModel(cells, 'axis2Value') : undefined
  return model && model.length > 1
    ? sizes.flatMap((axis2Value) => {
        return model.map((cell) => countAs(specsOf({ ...cell, axis2Value }), cell))
      })
    : undefined
}

/** Those of one colour, where there are as many of every other; nobody knows which of unlike ones is meant. */
function findModel(
  cells: readonly HeldCell[],
  axis: 'axis1Value' | 'axis2Value',
): readonly HeldCell[] | undefined {
  const other = axis === 'axis1Value' ? 'axis2Value' : 'axis1Value'
  const models = [...new Set(cells.map((cell) => cell[axis]))].map((value) => {
    return cells.filter((cell) => cell[axis] === value)
  })
  const tell = (model: readonly HeldCell[]) =>
    model
      .map((cell) => `${cell[other]} ${cell.quantity}`)
      .sort()
      .join()
  return new Set(models.map(tell)).size === 1 ? models[0] : undefined
}

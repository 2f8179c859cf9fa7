/** Adds, removes and renames the colours and sizes of a matrix, keeping its cells complete. */

import {
  findNamedAttribute,
  isSkipSkuAttributeName,
  SKIP_SKU_ATTRIBUTE_NAMES,
} from '../codes/codes'
import { temporaryAttributeId } from '../codes/ids'
import {
  buildSkuAllocationKey,
  canMutateMatrixCatalogEntry,
  type MatrixSkuState,
  reconcileMatrixSkuCatalog,
  type SkuAllocation,
  type SkuCatalogColor,
} from './skuState'

/** Colours are "axis1", sizes "axis2": a tenant may call them something else. */
export type SpecCommandAxis = 'axis1' | 'axis2'

/**
 * Serves both axes: colours carry no order, and withSpecValues gives a size without one the order
 * 0.
 */
export interface SpecAxisValue extends SkuCatalogColor {
  readonly sortOrder?: number | undefined
}

/**
 * An added value brings its own id, while removals and renames name their target, so those two
 * depend on names being unique on their axis.
 */
export type SpecAxisChange =
  | { readonly op: 'add'; readonly axis: SpecCommandAxis; readonly value: SpecAxisValue }
  | { readonly op: 'remove'; readonly axis: SpecCommandAxis; readonly valueName: string }
  | {
      readonly op: 'rename'
      readonly axis: SpecCommandAxis
      readonly from: string
      readonly to: string
    }

/** The tenant's own records for "not split by colour" and "not split by size", and all that it has. */
export type SpecAxisFillers = { readonly [axis in SpecCommandAxis]?: SpecAxisValue | undefined } & {
  readonly known?: { readonly [axis in SpecCommandAxis]: readonly SpecAxisValue[] } | undefined
}

/**
 * A refused change comes back as one of these strings in place of a matrix, so callers must tell
 * the two apart before using the result.
 */
export type SpecAxisChangeError =
  'empty_value_name' | 'duplicate_value' | 'value_not_found' | 'locked_value'

/**
 * Used when the tenant has no record of its own for an unsplit axis; the name then doubles as the
 * id.
 */
const BUILT_IN_FILLERS: Readonly<Record<SpecCommandAxis, SpecAxisValue>> = {
  axis1: { id: SKIP_SKU_ATTRIBUTE_NAMES.COLOR, name: SKIP_SKU_ATTRIBUTE_NAMES.COLOR },
  axis2: { id: SKIP_SKU_ATTRIBUTE_NAMES.SIZE, name: SKIP_SKU_ATTRIBUTE_NAMES.SIZE, sortOrder: 0 },
}

/**
 * Returns a new matrix and leaves the given one untouched. Removal and renaming share the lookup
 * and the lock check here, so removeValue and renameValue rely on getting a value that is on the
 * axis and free to change.
 */
export function applySpecAxisChange(
  matrix: MatrixSkuState,
  change: SpecAxisChange,
  fillers: SpecAxisFillers,
): MatrixSkuState | SpecAxisChangeError {
  if (change.op === 'add') return addValue(matrix, change.axis, change.value, fillers)
  const name = change.op === 'remove' ? change.valueName : change.from
  const value = specValuesOf(matrix, change.axis).find((entry) => isSameSpecName(entry.name, name))
  if (!value) return 'value_not_found'
  if (isSpecValueLocked(matrix, change.axis, value)) return 'locked_value'
  return change.op === 'remove'
    ? removeValue(matrix, change.axis, value, fillers)
    : renameValue(matrix, change.axis, value, change.to, fillers)
}

export function isSameSpecName(a: string, b: string): boolean {
  return specNameKey(a) === specNameKey(b)
}

export function specValuesOf(
  { catalog }: MatrixSkuState,
  axis: SpecCommandAxis,
): readonly SpecAxisValue[] {
  return axis === 'axis1' ? catalog.colors : catalog.sizes
}

/**
 * Swaps the catalogue values only. The cells still follow the old values afterwards, so each path
 * that changes the ids or names on an axis must end in reconcileMatrixSkuCatalog.
 */
export function withSpecValues(
  matrix: MatrixSkuState,
  axis: SpecCommandAxis,
  values: readonly SpecAxisValue[],
): MatrixSkuState {
  const changed =
    axis === 'axis1'
      ? { colors: values }
      : { sizes: values.map((value) => ({ ...value, sortOrder: value.sortOrder ?? 0 })) }
  return { ...matrix, catalog: { ...matrix.catalog, ...changed } }
}

/**
 * It becomes the tenant's value of that name, or one that the catalogue doesn't have yet: under its old id the old
 * colour would be sold. Nothing when the line has that value already, whatever it calls it.
 */
export function renameSpecValue(
  matrix: MatrixSkuState,
  axis: SpecCommandAxis,
  { id, name }: SpecAxisValue,
  { known }: SpecAxisFillers,
): MatrixSkuState | undefined {
  const values = specValuesOf(matrix, axis)
  if (values.some((value) => value.id === id && value.name === name)) return matrix
  // A known record of the tenant wins; without one the id is made from the new name.
  const newId = findNamedAttribute(known?.[axis] ?? [], name)?.id ?? temporaryAttributeId(name)
  // Two values with one id would build the same cell keys, so the rename is given up when another
  // value on the axis has the new id.
  if (newId !== id && values.some((value) => value.id === newId)) return undefined
  // The replaced id is what lets the reconciliation find the old cells. If colour a becomes b, the
  // key for b and M finds nothing at first, and the cell of a and M is taken over with its
  // quantity instead of starting at 0.
  const renamed = { id: newId, name, ...(newId !== id && { replacedId: id }) }
  return reconcileMatrixSkuCatalog(
    withSpecValues(
      matrix,
      axis,
      values.map((value) => (value.id === id ? { ...value, ...renamed } : value)),
    ),
  )
}

/**
 * Locks go by id, so a different spelling of the name doesn't lift them. The answer is the same
 * for renaming and deleting, which is why one operation stands for both here.
 */
export function isSpecValueLocked(
  { catalog }: MatrixSkuState,
  axis: SpecCommandAxis,
  { id }: Pick<SpecAxisValue, 'id'>,
): boolean {
  const lockedIds = axis === 'axis1' ? catalog.lockedColorIds : catalog.lockedSizeIds
  return !canMutateMatrixCatalogEntry(lockedIds, id, 'delete')
}

function addValue(
  matrix: MatrixSkuState,
  axis: SpecCommandAxis,
  value: SpecAxisValue,
  fillers: SpecAxisFillers,
): MatrixSkuState | SpecAxisChangeError {
  const added = { ...value, name: value.name.trim() }
  if (!added.name) return 'empty_value_name'
  const values = specValuesOf(matrix, axis)
  // The catalogue may call by now what the line has by another name: a second one with its id would share its cells.
  const isTaken = values.some(({ id, name }) => id === added.id || isSameSpecName(name, added.name))
  if (isTaken) return 'duplicate_value'

  // An empty axis also passes the "every" test below, so the first value is checked as well before
  // its cells are handed on.
  const [placeholder] = values
  const isUnsplit = values.every((entry) => isPlaceholder(matrix, axis, entry))
  // The first real value inherits what was entered while the axis was unsplit: with 5 pieces on
  // 不分色/M, adding 黑 gives 黑/M 5 pieces.
  if (placeholder && isUnsplit && !isSkipSkuAttributeName(added.name)) {
    return complete(replaceAxis(matrix, axis, placeholder, added), fillers)
  }
  // Beside other values an unsplit entry goes only if its cells hold nothing, because the
  // reconciliation drops the cells of values that left the catalogue, quantities included.
  const kept = values.filter(
    (entry) => !isPlaceholder(matrix, axis, entry) || holdsData(matrix, axis, entry),
  )
  return complete(withSpecValues(matrix, axis, [...kept, added]), fillers)
}

function removeValue(
  matrix: MatrixSkuState,
  axis: SpecCommandAxis,
  value: SpecAxisValue,
  fillers: SpecAxisFillers,
): MatrixSkuState {
  // Compared by reference, which works because the value was taken from this same array.
  const others = specValuesOf(matrix, axis).filter((entry) => entry !== value)
  if (others.length > 0) return complete(withSpecValues(matrix, axis, others), fillers)

  const otherAxis = axis === 'axis1' ? 'axis2' : 'axis1'
  const isLastSplit = specValuesOf(matrix, otherAxis).every((entry) =>
    isPlaceholder(matrix, otherAxis, entry),
  )
  // With no real value left on either axis there is nothing to split by, so both axes and all
  // cells are emptied; the lists of locked ids stay.
  if (isLastSplit) {
    return { ...matrix, catalog: { ...matrix.catalog, colors: [], sizes: [] }, allocations: {} }
  }
  // The other axis is still split, so its quantities survive: removing the only colour 黑 with M 2
  // and L 3 leaves the filler with M 2 and L 3.
  return reconcileMatrixSkuCatalog(replaceAxis(matrix, axis, value, fillerOf(axis, fillers)))
}

function renameValue(
  matrix: MatrixSkuState,
  axis: SpecCommandAxis,
  value: SpecAxisValue,
  newName: string,
  fillers: SpecAxisFillers,
): MatrixSkuState | SpecAxisChangeError {
  const name = newName.trim()
  if (!name) return 'empty_value_name'
  // The value itself is left out, so a change of case alone, such as m to M, is no duplicate.
  const others = specValuesOf(matrix, axis).filter((entry) => entry !== value)
  if (others.some((entry) => isSameSpecName(entry.name, name))) return 'duplicate_value'
  // The names may differ and the ids still clash, when the tenant's record for the new name is on
  // the line under another name; that counts as a duplicate too.
  return renameSpecValue(matrix, axis, { id: value.id, name }, fillers) ?? 'duplicate_value'
}

/** A matrix never has colours without sizes, nor sizes without colours. */
function complete(matrix: MatrixSkuState, fillers: SpecAxisFillers): MatrixSkuState {
  const { colors, sizes } = matrix.catalog
  if (colors.length > 0 && sizes.length > 0) return reconcileMatrixSkuCatalog(matrix)
  // One filler is enough: callers come here with a value on at least one axis.
  const emptyAxis = colors.length === 0 ? 'axis1' : 'axis2'
  const filled = withSpecValues(matrix, emptyAxis, [fillerOf(emptyAxis, fillers)])
  return reconcileMatrixSkuCatalog(filled)
}

/** Leaves one value on the axis; it takes over the cells of `from`, quantities and prices included. */
function replaceAxis(
  matrix: MatrixSkuState,
  axis: SpecCommandAxis,
  from: SpecAxisValue,
  to: SpecAxisValue,
): MatrixSkuState {
  // The cells get their new keys before the reconciliation, which looks them up by key and would
  // otherwise start them at 0. Callers reconcile afterwards.
  const allocations: Record<string, SkuAllocation> = {}
  for (const cell of Object.values(matrix.allocations)) {
    const moved = valueIdOf(cell, axis) === from.id ? moveCell(cell, axis, to) : cell
    allocations[moved.key] = moved
  }
  return withSpecValues({ ...matrix, allocations }, axis, [to])
}

function moveCell(
  cell: SkuAllocation,
  axis: SpecCommandAxis,
  { id, name }: SpecAxisValue,
): SkuAllocation {
  // Key, id and name have to change together, since the key is built from both ids; stock, prices
  // and the rest are copied as they are.
  return axis === 'axis1'
    ? { ...cell, key: buildSkuAllocationKey(id, cell.sizeId), colorId: id, colorName: name }
    : { ...cell, key: buildSkuAllocationKey(cell.colorId, id), sizeId: id, sizeName: name }
}

function fillerOf(axis: SpecCommandAxis, fillers: SpecAxisFillers): SpecAxisValue {
  return fillers[axis] ?? BUILT_IN_FILLERS[axis]
}

function valueIdOf(cell: SkuAllocation, axis: SpecCommandAxis): string {
  return axis === 'axis1' ? cell.colorId : cell.sizeId
}

/** A "not split" value that a real one may replace. */
function isPlaceholder(
  matrix: MatrixSkuState,
  axis: SpecCommandAxis,
  value: SpecAxisValue,
): boolean {
  // A locked value is never a placeholder, whatever its name, so it is neither replaced nor
  // dropped and counts as a real split.
  return isSkipSkuAttributeName(value.name) && !isSpecValueLocked(matrix, axis, value)
}

/**
 * Optional fields count as soon as they are set: an entered 0 or a retail price cleared to null is
 * data, whereas quantity and inventory must be above 0.
 */
function holdsData(matrix: MatrixSkuState, axis: SpecCommandAxis, { id }: SpecAxisValue): boolean {
  return Object.values(matrix.allocations).some(
    (cell) =>
      valueIdOf(cell, axis) === id &&
      (cell.quantity > 0 ||
        cell.inventory > 0 ||
        cell.entered !== undefined ||
        cell.archiveRetailPrice !== undefined ||
        cell.catalog !== undefined ||
        cell.history !== undefined),
  )
}

/**
 * " m " and "M" give the same key; spaces inside a name still make a difference.
 */
function specNameKey(name: string): string {
  return name.trim().toLocaleLowerCase('zh-Hans-CN')
}

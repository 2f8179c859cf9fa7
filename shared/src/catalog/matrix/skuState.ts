/** Which SKUs of one product a line carries, and how many base pieces of each. */

import { CODE_SEPARATOR, isSkipSkuAttributeName } from '../codes/codes'

export interface SkuCatalogColor {
  readonly id: string
  readonly name: string
  /** What it was on the line before it was renamed there: the cells and prices of that are now its own. */
  readonly replacedId?: string | undefined
}

export interface SkuCatalogSize extends SkuCatalogColor {
  readonly sortOrder: number
}

export interface SkuMatrixCatalog {
  readonly colors: readonly SkuCatalogColor[]
  readonly sizes: readonly SkuCatalogSize[]
  /** Colours and sizes of SKUs that the stored product already has: never renamed, never removed. */
  readonly lockedColorIds: readonly string[]
  readonly lockedSizeIds: readonly string[]
}

/** One colour × size cell; quantities in base pieces, prices in yuan a piece. */
export interface SkuAllocation {
  readonly key: string
  readonly colorId: string
  readonly colorName: string
  readonly sizeId: string
  readonly sizeName: string
  readonly quantity: number
  /** Stock on hand when the cell was filled; the book stock in an inventory check. */
  readonly inventory: number
  readonly entered?: number | undefined
  readonly history?: number | undefined
  readonly catalog?: number | undefined
  /** Retail price in the product archive; null once the user has cleared it. */
  readonly archiveRetailPrice?: number | null | undefined
}

/** Cells by allocation key; insertion order is the order in which cells are shown and visited. */
export type SkuAllocations = Readonly<Record<string, SkuAllocation>>

/** "required": every colour and size must get a quantity; "optional": cells may stay empty. */
export type SkuMatrixPolicy = 'required' | 'optional'

export interface SingleSkuState {
  readonly mode: 'single'
  readonly skuBusinessId?: string | undefined
}

export interface MatrixSkuState {
  readonly mode: 'matrix'
  readonly policy: SkuMatrixPolicy
  readonly catalog: SkuMatrixCatalog
  readonly allocations: SkuAllocations
}

export type SkuState = SingleSkuState | MatrixSkuState

export interface NamedCell extends Pick<SkuAllocation, 'quantity' | 'entered'> {
  readonly color: SkuCatalogColor
  readonly size: SkuCatalogColor & Partial<SkuCatalogSize>
}

/** Whether a line is sold as one SKU or by colour and size. */
export type SpecMode = 'single' | 'multi'

export interface PendingSkuCatalogEntry {
  readonly kind: 'color' | 'size'
  readonly id: string
  readonly name: string
}

export type MatrixCatalogOperation = 'rename' | 'delete'

export type MatrixCatalogCapability =
  { readonly allowed: true } | { readonly allowed: false; readonly reason: 'catalog_entry_locked' }

export function createSingleSkuState(skuBusinessId?: string): SingleSkuState {
  return skuBusinessId === undefined ? { mode: 'single' } : { mode: 'single', skuBusinessId }
}

export function createMatrixSkuState(
  parts: {
    readonly policy?: SkuMatrixPolicy | undefined
    readonly catalog?: Partial<SkuMatrixCatalog> | undefined
    readonly allocations?: SkuAllocations | undefined
  } = {},
): MatrixSkuState {
  return {
    mode: 'matrix',
    policy: parts.policy ?? 'optional',
    catalog: createSkuMatrixCatalog(parts.catalog),
    allocations: parts.allocations ?? {},
  }
}

export function createSkuMatrixCatalog(parts: Partial<SkuMatrixCatalog> = {}): SkuMatrixCatalog {
  return {
    colors: parts.colors ?? [],
    sizes: parts.sizes ?? [],
    lockedColorIds: parts.lockedColorIds ?? [],
    lockedSizeIds: parts.lockedSizeIds ?? [],
  }
}

type MaybeText = string | null | undefined

/** One for each id, as it is first called; what has no id or no name is none. */
export function distinctEntries(
  pairs: readonly (readonly [id: MaybeText, name: MaybeText])[],
): SkuCatalogColor[] {
  const entries = new Map<string, SkuCatalogColor>()
  for (const [id, name] of pairs) {
    if (id && name && !entries.has(id)) entries.set(id, { id, name })
  }
  return [...entries.values()]
}

/** A cell as it enters a matrix: nothing known of its stock or its prices. */
export function createSkuAllocation(
  color: SkuCatalogColor,
  size: Pick<SkuCatalogSize, 'id' | 'name'>,
  quantity: number,
): SkuAllocation {
  return {
    key: buildSkuAllocationKey(color.id, size.id),
    colorId: color.id,
    colorName: color.name,
    sizeId: size.id,
    sizeName: size.name,
    quantity,
    inventory: 0,
  }
}

/** Colours and sizes stand in the order in which the cells name them. */
export function matrixOfNamedCells(
  policy: SkuMatrixPolicy,
  named: readonly NamedCell[],
): MatrixSkuState {
  const cells = named.map(({ color, size, quantity, entered }): SkuAllocation => {
    const cell = createSkuAllocation(color, size, quantity)
    return entered === undefined ? cell : { ...cell, entered }
  })
  const colors = new Map(named.map(({ color }) => [color.id, color]))
  const sizes = new Map(named.map(({ size }) => [size.id, { sortOrder: 0, ...size }]))
  return createMatrixSkuState({
    policy,
    catalog: { colors: [...colors.values()], sizes: [...sizes.values()] },
    allocations: Object.fromEntries(cells.map((cell) => [cell.key, cell])),
  })
}

export function isMatrixSkuState(state: SkuState | null | undefined): state is MatrixSkuState {
  return state?.mode === 'matrix'
}

export function isSingleSkuState(state: SkuState): state is SingleSkuState {
  return state.mode === 'single'
}

export function buildSkuAllocationKey(colorId: string, sizeId: string): string {
  return `${colorId}${CODE_SEPARATOR}${sizeId}`
}

/** Pieces allocated to the cells; a single state has none of its own, its line holds the quantity. */
export function calculateSkuStateQuantity(state: SkuState): number {
  if (!isMatrixSkuState(state)) return 0
  return Object.values(state.allocations).reduce((total, cell) => total + cell.quantity, 0)
}

/** Makes the cells the full cross product of the catalogue, named as the catalogue names them. */
export function reconcileMatrixSkuCatalog(state: MatrixSkuState): MatrixSkuState {
  const { colors, sizes } = state.catalog
  const allocations: Record<string, SkuAllocation> = {}
  for (const color of colors) {
    for (const size of sizes) {
      const cell = createSkuAllocation(color, size, 0)
      const existing = state.allocations[cell.key] ?? cellBeforeRename(state, color, size)
      allocations[cell.key] = existing
        ? {
            ...existing,
            ...cell,
            quantity: existing.quantity ?? 0,
            inventory: existing.inventory ?? 0,
          }
        : cell
    }
  }
  return { ...state, allocations }
}

function cellBeforeRename(
  { catalog, allocations }: MatrixSkuState,
  color: SkuCatalogColor,
  size: SkuCatalogColor,
): SkuAllocation | undefined {
  if (color.replacedId === undefined && size.replacedId === undefined) return undefined
  const sizeIds = idsOnLine(size, catalog.sizes)
  const keys = idsOnLine(color, catalog.colors).flatMap((colorId) =>
    sizeIds.map((sizeId) => buildSkuAllocationKey(colorId, sizeId)),
  )
  return keys.map((key) => allocations[key]).find((cell) => cell !== undefined)
}

/** Its id, and the one that it had before its new name, unless another value has that now. */
export function idsOnLine(
  { id, replacedId }: SkuCatalogColor,
  values: readonly SkuCatalogColor[],
): readonly string[] {
  return replacedId === undefined || values.some((value) => value.id === replacedId)
    ? [id]
    : [id, replacedId]
}

/** Reconciles a matrix that has both axes; anything else comes back as the same record. */
export function finalizeMatrixSkuState(state: SkuState): SkuState {
  if (!isMatrixSkuState(state)) return state
  const { colors, sizes } = state.catalog
  return colors.length === 0 || sizes.length === 0 ? state : reconcileMatrixSkuCatalog(state)
}

/** Adds the delta to every size of a colour; the same record comes back when no cell changes. */
export function applyColorTotalDelta(
  state: MatrixSkuState,
  colorId: string,
  delta: number,
): MatrixSkuState {
  const color = state.catalog.colors.find((entry) => entry.id === colorId)
  if (!color) return state
  const changed: Record<string, SkuAllocation> = {}
  for (const size of state.catalog.sizes) {
    const key = buildSkuAllocationKey(colorId, size.id)
    const cell = state.allocations[key]
    if (!cell) {
      if (delta > 0) changed[key] = createSkuAllocation(color, size, delta)
      continue
    }
    const quantity = Math.max(0, cell.quantity + delta)
    if (quantity !== cell.quantity) changed[key] = { ...cell, quantity }
  }
  if (Object.keys(changed).length === 0) return state
  return { ...state, allocations: { ...state.allocations, ...changed } }
}

/** Colours, then sizes, that a required matrix still needs a quantity for. */
export function getPendingSkuCatalogEntries(state: SkuState): PendingSkuCatalogEntry[] {
  if (!isMatrixSkuState(state) || state.policy !== 'required') return []
  const filled = Object.values(state.allocations).filter((cell) => cell.quantity > 0)
  const colorsDone = new Set([...state.catalog.lockedColorIds, ...filled.map((c) => c.colorId)])
  const sizesDone = new Set([...state.catalog.lockedSizeIds, ...filled.map((c) => c.sizeId)])
  return [
    ...pendingEntries('color', state.catalog.colors, colorsDone),
    ...pendingEntries('size', state.catalog.sizes, sizesDone),
  ]
}

export function hasPendingSkuCatalogEntries(state: SkuState): boolean {
  return getPendingSkuCatalogEntries(state).length > 0
}

/** A line's quantity: its cells when they hold any, else the quantity given for a single spec. */
export function resolveCartItemQuantity<Q extends number | undefined>(line: {
  readonly skuState: SkuState
  readonly specMode?: SpecMode | undefined
  readonly explicitQuantity: Q
  readonly defaultSingleWhenEmpty: boolean
}): number | Q {
  const allocated = calculateSkuStateQuantity(line.skuState)
  if (allocated > 0) return allocated
  if (line.specMode === 'multi') return 0
  if (line.explicitQuantity !== undefined && line.explicitQuantity > 0) return line.explicitQuantity
  return line.defaultSingleWhenEmpty ? 1 : line.explicitQuantity
}

/** Pass the locked colours for a colour, the locked sizes for a size. */
export function getMatrixCatalogCapability(
  lockedIds: readonly string[] | undefined,
  entryId: string,
  _operation: MatrixCatalogOperation,
): MatrixCatalogCapability {
  return lockedIds?.includes(entryId)
    ? { allowed: false, reason: 'catalog_entry_locked' }
    : { allowed: true }
}

export function canMutateMatrixCatalogEntry(
  lockedIds: readonly string[] | undefined,
  entryId: string,
  operation: MatrixCatalogOperation,
): boolean {
  return getMatrixCatalogCapability(lockedIds, entryId, operation).allowed
}

function pendingEntries(
  kind: PendingSkuCatalogEntry['kind'],
  entries: readonly SkuCatalogColor[],
  done: ReadonlySet<string>,
): PendingSkuCatalogEntry[] {
  return entries
    .filter(({ id, name }) => !done.has(id) && !isSkipSkuAttributeName(name))
    .map(({ id, name }) => ({ kind, id, name }))
}

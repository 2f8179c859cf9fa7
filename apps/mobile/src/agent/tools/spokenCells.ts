/** Gives the colours and sizes of a sentence the names that the product and the shop have for them. */

import type { ConfigureProductLineParams, ProductLinePricingPlan } from '@corvane/shared/ai'
import {
  allCells,
  type DealSpecState,
  matrixOfSpecState,
  type ProductDraftSpecCommand,
  type SkuAllocation,
} from '@corvane/shared/catalog'
import {
  hasExplicitSpokenProductMatrixAxis,
  isSameSpecValue,
  type MatrixAxis,
  planSpokenProductMatrixAddition,
  type SpecProfile,
  type SpokenMatrixCatalog,
  type SpokenMatrixCell,
  type SpokenMatrixEntry,
  type SpokenMatrixPlan,
  specVocabulary,
} from '@corvane/shared/recognition'
import { useAttributeStore } from '../../cart/ui/stores/attributeStore'
import { planCatalogueCells } from './catalogueCells'
import type { ToolRefusal } from './outcomes'
import type { ProductSelection } from './results'
import { previewSpecChanges, type SpokenAxisChange } from './specChanges'

export interface SpokenProduct {
  readonly state: DealSpecState
  /** What the product would be like; a text says why it can't be. */
  readonly reshape: (command: ProductDraftSpecCommand) => DealSpecState | string
  readonly profile: SpecProfile
  readonly selection: ProductSelection | undefined
  /** The catalogue has its colours and sizes: none of them is "not split". */
  readonly isSplitForGood: boolean
}

type NamedSpecs = { readonly ok: true; readonly params: ConfigureProductLineParams } | ToolRefusal
type Planned = Extract<SpokenMatrixPlan, { readonly kind: 'apply' }>
type Entries = readonly SpokenMatrixEntry[]

const AXES = ['axis1', 'axis2'] as const

/** Cells may be counted in colours and sizes that the product lacks: these are added. */
export function nameSpokenSpecs(
  said: ConfigureProductLineParams,
  planName: 'quantityPlan' | 'openingStockPlan',
  product: SpokenProduct,
): NamedSpecs {
  const { state: before, reshape, profile } = product
  const nameOwn = namerOf(catalogOf(before), profile)
  const axisChanges = said.axisChanges?.map((change) => nameChange(change, nameOwn)) ?? []
  const params = said.axisChanges ? { ...said, axisChanges } : said
  const plan = params[planName]
  if (!plan || !('cells' in plan)) return { ok: true, params }
  const { targetMode } = params
  const state = reshape({ targetMode, axisChanges: previewSpecChanges(axisChanges) })
  if (typeof state === 'string') return { ok: false, error: state }
  const catalog = catalogOf(state)
  const counted = allocatedCellsOf(state)
  const entries = noneOfAny(plan.cells, catalog).map((cell) => nameCounted(cell, counted, nameOwn))
  if (state.mode === 'single' && !hasExplicitSpokenProductMatrixAxis(entries)) {
    const quantity = entries.reduce((total, entry) => total + entry.quantity, 0)
    const single = { kind: 'set_single', quantity, unit: plan.unit }
    return { ok: true, params: { ...params, [planName]: single } }
  }
  const spoken = planCells(catalog, entries, product)
  if ('ok' in spoken) return spoken
  const added = [...spoken.createdValues, ...openAxesOf(spoken, catalog)].map(
    ({ axis, name }) => ({ op: 'add', axis, valueName: nameOwn(axis, name) }) as const,
  )
  const changes = [...axisChanges, ...added]
  const cells = spoken.cells.map(({ axis1, axis2, quantity }) => ({
    axis1Value: nameOwn('axis1', axis1.name),
    axis2Value: nameOwn('axis2', axis2.name),
    quantity,
  }))
  return {
    ok: true,
    params: {
      ...params,
      axisChanges: changes.length > 0 ? changes : undefined,
      [planName]: { ...plan, cells },
    },
  }
}

function planCells(
  catalog: SpokenMatrixCatalog,
  entries: Entries,
  { profile, selection, isSplitForGood }: SpokenProduct,
): Planned | ToolRefusal {
  const plan = isSplitForGood ? planCatalogueCells : planSpokenProductMatrixAddition
  const spoken = plan({
    catalog,
    entries,
    profile,
    allowStructureOnly: true,
    selections: selection?.matrixSelections,
  })
  if (spoken.kind === 'reject') return { ok: false, error: spoken.code }
  if (spoken.kind === 'decision') {
    return { ok: false, decision: { kind: 'spec', plan: spoken, selection } }
  }
  const isNothingNew = spoken.cells.some(
    ({ quantity, axis1, axis2 }) =>
      quantity === 0 && (axis1.kind === 'created' || axis2.kind === 'created'),
  )
  if (isNothingNew) return { ok: false, error: 'cell_not_found' }
  return spoken
}

/** A price said of red goods is that of every size they come in. */
export function priceEverySize(
  pricingPlan: ProductLinePricingPlan,
  state: DealSpecState,
): ProductLinePricingPlan {
  const catalog = catalogOf(state)
  return pricingPlan.map((plan) =>
    plan.scope === 'all' ? plan : { ...plan, cells: inEveryValue(plan.cells, catalog) },
  )
}

/** "黑色改成三件" is said of the size in which there are black ones, where that is one. */
function nameCounted<Cell extends SpokenMatrixEntry>(
  cell: Cell,
  counted: readonly SkuAllocation[],
  nameOwn: Namer,
): Cell {
  const { axis1Value, axis2Value } = cell
  const color = axis1Value && nameOwn('axis1', axis1Value)
  const size = axis2Value && nameOwn('axis2', axis2Value)
  const [only, another] = counted.filter(
    ({ colorName, sizeName }) => (!color || colorName === color) && (!size || sizeName === size),
  )
  return only && !another && (color || size)
    ? { ...cell, axis1Value: only.colorName, axis2Value: only.sizeName }
    : cell
}

function allocatedCellsOf(state: DealSpecState): readonly SkuAllocation[] {
  const matrix = matrixOfSpecState(state)
  return matrix ? allCells(matrix).filter(({ quantity }) => quantity > 0) : []
}

/** No red ones are none in any size. */
export function noneOfAny<Cell extends SpokenMatrixEntry>(
  cells: readonly Cell[],
  catalog: SpokenMatrixCatalog,
): Cell[] {
  return cells.flatMap((cell) => (cell.quantity === 0 ? inEveryValue([cell], catalog) : cell))
}

/** An axis that nobody spoke of stands for all its values. */
function inEveryValue<Cell extends SpokenMatrixCell>(
  cells: readonly Cell[],
  catalog: SpokenMatrixCatalog,
): Cell[] {
  return AXES.reduce<Cell[]>(
    (named, axis) =>
      named.flatMap((cell) =>
        cell[`${axis}Value`] === undefined && catalog[axis].length > 0
          ? catalog[axis].map(({ name }) => ({ ...cell, [`${axis}Value`]: name }))
          : cell,
      ),
    [...cells],
  )
}

type Namer = (axis: MatrixAxis, name: string) => string

/** 红色 is the 红 that the product has, else that of the shop: nobody wants both. */
function namerOf(catalog: SpokenMatrixCatalog, profile: SpecProfile): Namer {
  const { globalColors, globalSizes } = useAttributeStore.getState()
  const ofTheShop = { axis1: globalColors, axis2: globalSizes }
  return (axis, name) => {
    const vocabulary = specVocabulary(profile, axis)
    const known = [...catalog[axis], ...ofTheShop[axis]]
    const same =
      known.find((value) => value.name === name) ??
      known.find((value) => isSameSpecValue(name, value.name, vocabulary))
    return same?.name ?? name
  }
}

function nameChange(change: SpokenAxisChange, nameOwn: Namer): SpokenAxisChange {
  return change.op === 'rename'
    ? { ...change, from: nameOwn(change.axis, change.from) }
    : { ...change, valueName: nameOwn(change.axis, change.valueName) }
}

/** "Not split", on an axis that has values already: one without any is so by itself. */
function openAxesOf({ cells }: Planned, catalog: SpokenMatrixCatalog) {
  return AXES.filter((axis) => catalog[axis].length > 0).flatMap((axis) => {
    const value = cells.map((cell) => cell[axis]).find(({ kind }) => kind === 'default')
    return value ? [{ axis, name: value.name }] : []
  })
}

function catalogOf(state: DealSpecState): SpokenMatrixCatalog {
  const matrix = matrixOfSpecState(state)
  return { axis1: matrix?.catalog.colors ?? [], axis2: matrix?.catalog.sizes ?? [] }
}

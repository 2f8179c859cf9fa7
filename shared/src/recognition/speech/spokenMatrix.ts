/**
 * Plans the colour × size cells of a spoken request: which of them the product has, which must be
 * created, and where only the user can say what was meant.
 */

import { SKIP_SKU_ATTRIBUTE_NAMES } from '../../catalog/codes/codes'
import type { CatalogEntry } from './spokenAttributes'
import {
  isSameSpecValue,
  type MatrixAxis,
  matchSpokenValue,
  nameOfNewValue,
  type SpecProfile,
  type SpecVocabulary,
  type SpokenValueMatch,
  specVocabulary,
  spokenSpecName,
} from './spokenSpecValue'

export interface SpokenMatrixCatalog {
  readonly axis1: readonly CatalogEntry[]
  readonly axis2: readonly CatalogEntry[]
}

/**
 * A missing value and a word such as 均码 both name nothing, but only the missing one lets the
 * product's single value stand in for it.
 */
export interface SpokenMatrixCell {
  readonly axis1Value?: string | null | undefined
  readonly axis2Value?: string | null | undefined
}

interface CellPrices {
  readonly unitPrice?: number | undefined
  readonly archiveUnitPrice?: number | undefined
}

export interface SpokenMatrixEntry extends SpokenMatrixCell, CellPrices {
  /**
   * Left out, this counts as one piece when `allowStructureOnly` is set; otherwise the whole
   * request is rejected.
   */
  readonly quantity?: number | undefined
}

/** What the user chose when an earlier plan had to ask. */
export interface SpokenMatrixSelection {
  /**
   * Position in `entries` of the request, so the request that carries the answer must list its
   * entries in the order of the one that was asked about.
   */
  readonly entryIndex: number
  readonly axis: MatrixAxis
  readonly id: string
}

export interface SpokenMatrixRequest {
  readonly catalog: SpokenMatrixCatalog
  readonly entries: readonly SpokenMatrixEntry[]
  readonly profile: SpecProfile
  /** Entries may name a colour or size without saying how many; they count one piece. */
  readonly allowStructureOnly: boolean
  readonly selections?: readonly SpokenMatrixSelection[] | undefined
  /**
   * Used only for cells that still have no price after merging, so it can't conflict with a price
   * that was said.
   */
  readonly defaultUnitPrice?: number | undefined
  readonly defaultArchiveUnitPrice?: number | undefined
}

export type PlannedAxisValue =
  | { readonly kind: 'existing'; readonly id: string; readonly name: string }
  | { readonly kind: 'created'; readonly name: string }
  /** Nothing was said and the product has no value that goes without saying. */
  | { readonly kind: 'default'; readonly name: string }

export interface PlannedMatrixCell extends CellPrices {
  readonly axis1: PlannedAxisValue
  readonly axis2: PlannedAxisValue
  readonly quantity: number
}

interface CreatedValue {
  readonly axis: MatrixAxis
  readonly name: string
}

/** Only the user can say which of the candidates the entry means. */
export interface SpokenMatrixQuestion {
  readonly kind: 'decision'
  readonly entryIndex: number
  readonly axis: MatrixAxis
  /**
   * May hold a single entry: one shade that merely fits the word is still asked about.
   */
  readonly candidates: readonly CatalogEntry[]
}

export type SpokenMatrixPlan =
  | {
      readonly kind: 'apply'
      readonly cells: readonly PlannedMatrixCell[]
      readonly createdValues: readonly CreatedValue[]
    }
  | SpokenMatrixQuestion
  | {
      readonly kind: 'reject'
      readonly code: 'spec_quantity_required' | 'conflicting_cell_prices'
    }

/**
 * Names for an axis that stays unsplit, used when matching ends in `unsaid`.
 */
const UNSPLIT_NAMES: Readonly<Record<MatrixAxis, string>> = {
  axis1: SKIP_SKU_ATTRIBUTE_NAMES.COLOR,
  axis2: SKIP_SKU_ATTRIBUTE_NAMES.SIZE,
}

/** Whether anybody named a real colour or size: without one the product needs no matrix. */
export function hasExplicitSpokenProductMatrixAxis(entries: readonly SpokenMatrixCell[]): boolean {
  return entries.some(
    ({ axis1Value, axis2Value }) => spokenSpecName(axis1Value) || spokenSpecName(axis2Value),
  )
}

/** Entries that name the same cell become one cell with the sum of their pieces. */
export function planSpokenProductMatrixAddition(request: SpokenMatrixRequest): SpokenMatrixPlan {
  const { entries, allowStructureOnly } = request
  // Checked before either axis is planned, so nobody is asked about a colour in a request that
  // would be rejected anyway. Only undefined fails here; a quantity of 0 passes.
  if (!allowStructureOnly && entries.some(({ quantity }) => quantity === undefined)) {
    return { kind: 'reject', code: 'spec_quantity_required' }
  }
  const axis1 = planAxis(request, 'axis1')
  // One question at a time: a doubt about axis2 comes up only once axis1 has none left. The answer
  // arrives in `selections` of a new request, and planning starts again from the beginning.
  if (axis1.kind === 'decision') return axis1
  const axis2 = planAxis(request, 'axis2')
  if (axis2.kind === 'decision') return axis2
  const cells = mergeCells(entries, axis1.values, axis2.values)
  if (!cells) return { kind: 'reject', code: 'conflicting_cell_prices' }
  // Defaults come in after the merge. Two entries for 黑色 38, one at 50 and one without a price,
  // give a cell at 50 even if the default is 45; filled in earlier, the 45 would clash with the 50
  // and reject the plan.
  return {
    kind: 'apply',
    cells: cells.map((cell) => ({
      ...cell,
      unitPrice: cell.unitPrice ?? request.defaultUnitPrice,
      archiveUnitPrice: cell.archiveUnitPrice ?? request.defaultArchiveUnitPrice,
    })),
    createdValues: [
      ...createdValues('axis1', axis1.values),
      ...createdValues('axis2', axis2.values),
    ],
  }
}

/** The one existing cell that the words name; a price is never set on a cell that was guessed. */
export function resolveExistingSpokenProductMatrixCell({
  catalog,
  profile,
  axis1Value,
  axis2Value,
}: SpokenMatrixCell & {
  readonly catalog: SpokenMatrixCatalog
  readonly profile: SpecProfile
}): { readonly axis1: CatalogEntry; readonly axis2: CatalogEntry } | undefined {
  const axis1 = findExistingValue(axis1Value, catalog.axis1, specVocabulary(profile, 'axis1'))
  const axis2 = findExistingValue(axis2Value, catalog.axis2, specVocabulary(profile, 'axis2'))
  // Both axes must resolve. 绿色 三十八码 gives nothing when the product has a 38 but no green.
  return axis1 && axis2 ? { axis1, axis2 } : undefined
}

interface PlannedAxis {
  readonly kind: 'planned'
  /** One value for each entry of the request. */
  readonly values: readonly PlannedAxisValue[]
}

function planAxis(
  request: SpokenMatrixRequest,
  axis: MatrixAxis,
): PlannedAxis | SpokenMatrixQuestion {
  const values: PlannedAxisValue[] = []
  // Entries are planned in order and one value is pushed for each, so `values[i]` belongs to entry
  // i; mergeCells pairs the two axes by that index. The first doubtful entry ends the loop.
  for (const entryIndex of request.entries.keys()) {
    const value = planValue(request, axis, entryIndex, values)
    if (value.kind === 'unsure') {
      return { kind: 'decision', entryIndex, axis, candidates: value.entries }
    }
    values.push(value)
  }
  return { kind: 'planned', values }
}

function planValue(
  { catalog, entries, profile, selections }: SpokenMatrixRequest,
  axis: MatrixAxis,
  entryIndex: number,
  earlier: readonly PlannedAxisValue[],
): PlannedAxisValue | Extract<SpokenValueMatch, { kind: 'unsure' }> {
  // The user's choice comes before the words, which would only lead to the same question again.
  const selection = selections?.find(
    (choice) => choice.entryIndex === entryIndex && choice.axis === axis,
  )
  // With no selection the id compared is undefined, which equals no entry's id. An id that this
  // axis doesn't have also finds nothing, and the words are matched as if no choice had been made.
  const selected = catalog[axis].find(({ id }) => id === selection?.id)
  if (selected) return existingValue(selected)

  const spoken = entries[entryIndex]?.[`${axis}Value`]
  const vocabulary = specVocabulary(profile, axis)
  const match = matchSpokenValue(spoken, catalog[axis], vocabulary)
  if (match.kind === 'known') return existingValue(match.entry)
  if (match.kind === 'unsaid') return { kind: 'default', name: UNSPLIT_NAMES[axis] }
  if (match.kind === 'unsure') return match
  const name = nameOfNewValue(match.spoken, vocabulary)
  // A new value said in two ways must get one name, because mergeCells and createdValues compare
  // names exactly. If XXL is new and a later entry says 2XL, that entry takes over the planned
  // XXL, so one size is created and the pieces land in one cell.
  const created = earlier.find(
    (value) => value.kind === 'created' && isSameSpecValue(value.name, name, vocabulary),
  )
  return created ?? { kind: 'created', name }
}

function existingValue({ id, name }: CatalogEntry): PlannedAxisValue {
  return { kind: 'existing', id, name }
}

function createdValues(axis: MatrixAxis, values: readonly PlannedAxisValue[]): CreatedValue[] {
  // Default names are left out along with existing ones, so an unsplit axis adds nothing to the
  // values to be created.
  const names = values.filter(({ kind }) => kind === 'created').map(({ name }) => name)
  return [...new Set(names)].map((name) => ({ axis, name }))
}

/** Nothing when one cell was given two prices. */
function mergeCells(
  entries: readonly SpokenMatrixEntry[],
  colors: readonly PlannedAxisValue[],
  sizes: readonly PlannedAxisValue[],
): PlannedMatrixCell[] | undefined {
  // A Map keeps the order in which its keys were first set, so the cells come out in the order in
  // which they were first mentioned.
  const cells = new Map<string, PlannedMatrixCell>()
  for (const [index, entry] of entries.entries()) {
    const axis1 = colors[index]
    const axis2 = sizes[index]
    if (!axis1 || !axis2) continue
    // The pair is serialised rather than joined with a separator, so that no character inside a
    // name can make two different cells share a key.
    const key = JSON.stringify([axis1.name, axis2.name])
    const planned = cells.get(key)
    // Compared with the merged cell, so a third entry is also checked against a price that came
    // from the first. One conflict drops the whole plan.
    if (planned && havePriceConflict(planned, entry)) return undefined
    // Two pieces and then an entry without a quantity make 2 + 1 = 3. An entry without a price
    // keeps the one the cell already had.
    cells.set(key, {
      axis1,
      axis2,
      quantity: (planned?.quantity ?? 0) + (entry.quantity ?? 1),
      unitPrice: entry.unitPrice ?? planned?.unitPrice,
      archiveUnitPrice: entry.archiveUnitPrice ?? planned?.archiveUnitPrice,
    })
  }
  return [...cells.values()]
}

function havePriceConflict(a: CellPrices, b: CellPrices): boolean {
  return (
    areDifferentPrices(a.unitPrice, b.unitPrice) ||
    areDifferentPrices(a.archiveUnitPrice, b.archiveUnitPrice)
  )
}

/**
 * A missing price agrees with any other, but 0 is a price like the rest: 0 and 50 differ.
 */
function areDifferentPrices(a: number | undefined, b: number | undefined): boolean {
  return a !== undefined && b !== undefined && a !== b
}

function findExistingValue(
  spoken: string | null | undefined,
  entries: readonly CatalogEntry[],
  vocabulary: SpecVocabulary,
): CatalogEntry | undefined {
  const match = matchSpokenValue(spoken, entries, vocabulary)
  if (match.kind === 'known') return match.entry
  // A single candidate is accepted here, whereas planAxis would ask about it; with several there
  // is no result. No value is ever created on this path.
  return match.kind === 'unsure' && match.entries.length === 1 ? match.entries[0] : undefined
}

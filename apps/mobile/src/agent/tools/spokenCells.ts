/** Gives the colours and sizes that a sentence counts the names that the line has for them, and adds those it lacks. */

import type { ConfigureProductLineParams, ProductLinePricingPlan } from '@corvane/shared/ai'
import { isSkipSkuAttributeName } from '@corvane/shared/catalog'
import {
  hasExplicitSpokenProductMatrixAxis,
  type MatrixAxis,
  planSpokenProductMatrixAddition,
  type SpecProfile,
  type SpokenMatrixCatalog,
  type SpokenMatrixPlan,
  spokenSpecName,
} from '@corvane/shared/recognition'
import type { CartItem } from '../../cart/line'
import { applyProductLineSpecCommandToCartItem, isAlreadySo } from '../../cart/spec/commands'
import { readDealSpecState } from '../../cart/spec/dealState'
import type { ToolCommandOutcome } from './outcomes'
import type { ProductSelection } from './results'
import { previewSpecChanges } from './specChanges'

type NamedCells =
  | { readonly ok: true; readonly params: ConfigureProductLineParams }
  | Extract<ToolCommandOutcome, { readonly ok: false }>
type Question = Extract<SpokenMatrixPlan, { readonly kind: 'decision' }>
type Entries = readonly { readonly [Axis in `${MatrixAxis}Value`]?: string | undefined }[]

const AXES = ['axis1', 'axis2'] as const

export function nameExistingCells(
  line: CartItem,
  params: ConfigureProductLineParams,
  profile: SpecProfile,
  selection: ProductSelection | undefined,
): NamedCells {
  const { quantityPlan, targetMode, axisChanges = [] } = params
  if (!quantityPlan || !('cells' in quantityPlan)) return { ok: true, params }
  const reshaped = { ...line }
  const shape = { targetMode, axisChanges: previewSpecChanges(axisChanges) }
  const result = applyProductLineSpecCommandToCartItem(reshaped, shape)
  if (!result.ok && !isAlreadySo(result.error)) {
    const { code, detail = '' } = result.error
    return { ok: false, error: `${code}:${detail}` }
  }
  const { cells: entries } = quantityPlan
  if (reshaped.specMode === 'single' && !hasExplicitSpokenProductMatrixAxis(entries)) {
    const quantity = entries.reduce((total, entry) => total + entry.quantity, 0)
    const { unit } = quantityPlan
    return { ok: true, params: { ...params, quantityPlan: { kind: 'set_single', quantity, unit } } }
  }
  const catalog = catalogOf(reshaped)
  const selections = selection?.matrixSelections
  const spoken = planSpokenProductMatrixAddition({
    catalog,
    entries,
    profile,
    allowStructureOnly: true,
    selections,
  })
  if (spoken.kind === 'reject') return { ok: false, error: spoken.code }
  if (spoken.kind === 'decision') return ask(spoken, selection)
  const isStoredInSpecs = line.isNewProductDraft !== true && line.specMode === 'multi'
  const question = isStoredInSpecs && findOpenAxis(catalog, entries, selections)
  if (question) return ask(question, selection)

  const added = [...spoken.createdValues, ...openAxesOf(spoken, catalog)]
  const changes = [
    ...axisChanges,
    ...added.map(({ axis, name }) => ({ op: 'add', axis, valueName: name }) as const),
  ]
  const cells = spoken.cells.map(({ axis1, axis2, quantity }) => ({
    axis1Value: axis1.name,
    axis2Value: axis2.name,
    quantity,
  }))
  return {
    ok: true,
    params: {
      ...params,
      axisChanges: changes.length > 0 ? changes : undefined,
      quantityPlan: { ...quantityPlan, cells },
    },
  }
}

/** A price said of red goods is that of every size they come in. */
export function priceEverySize(
  pricingPlan: ProductLinePricingPlan,
  line: CartItem,
): ProductLinePricingPlan {
  const catalog = catalogOf(line)
  return pricingPlan.map((plan) => {
    if (plan.scope === 'all') return plan
    const cells = AXES.reduce(
      (named, axis) =>
        named.flatMap((cell) =>
          cell[`${axis}Value`] === undefined
            ? catalog[axis].map(({ name }) => ({ ...cell, [`${axis}Value`]: name }))
            : cell,
        ),
      plan.cells,
    )
    return { ...plan, cells }
  })
}

/** "Not split", on an axis that has values already: one without any is so by itself. */
function openAxesOf(
  { cells }: Extract<SpokenMatrixPlan, { readonly kind: 'apply' }>,
  catalog: SpokenMatrixCatalog,
) {
  return AXES.filter((axis) => catalog[axis].length > 0).flatMap((axis) => {
    const value = cells.map((cell) => cell[axis]).find(({ kind }) => kind === 'default')
    return value ? [{ axis, name: value.name }] : []
  })
}

function ask(plan: Question, selection: ProductSelection | undefined): NamedCells {
  return { ok: false, decision: { kind: 'spec', plan, selection } }
}

function catalogOf(line: CartItem): SpokenMatrixCatalog {
  const state = readDealSpecState(line)
  const matrix = state.mode === 'multi' ? state.matrix : state.multiStash?.matrix
  return { axis1: matrix?.catalog.colors ?? [], axis2: matrix?.catalog.sizes ?? [] }
}

/** Ten red ones of goods that come in three sizes: none of them is "not split by size". */
function findOpenAxis(
  catalog: SpokenMatrixCatalog,
  entries: Entries,
  selections: ProductSelection['matrixSelections'] = [],
): Question | undefined {
  for (const axis of AXES) {
    const candidates = catalog[axis]
    const isUnsplit = candidates.some(({ name }) => isSkipSkuAttributeName(name))
    if (isUnsplit || candidates.length < 2) continue
    const entryIndex = entries.findIndex(
      (entry, index) =>
        spokenSpecName(entry[`${axis}Value`]) === '' &&
        !selections.some((chosen) => chosen.axis === axis && chosen.entryIndex === index),
    )
    if (entryIndex >= 0) return { kind: 'decision', entryIndex, axis, candidates }
  }
  return undefined
}

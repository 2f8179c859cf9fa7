/** The colour × size cells of a product that the model adds, and the names and quantities they come to. */

import { z } from 'zod'
import { isSkipSkuAttributeName, SKIP_SKU_ATTRIBUTE_NAMES } from '../../catalog/codes/codes'
import { planSpokenProductMatrixAddition } from '../../recognition/speech/spokenMatrix'
import type { SpecProfile } from '../../recognition/speech/spokenSpecValue'
import {
  filledTextSchema,
  productLinePriceValueSchema,
  productLineQuantityValueSchema,
} from './productLineValues'

export const matrixEntryNameFields = {
  axis1Value: filledTextSchema.optional().describe('当前规格一的值，如“红色”'),
  axis2Value: filledTextSchema
    .optional()
    .describe('当前规格二的值，保留原名和有意义的单位，如“80cm”；口语尺码照填，由系统换算'),
}

export const addProductMatrixQuantityEntrySchema = z.strictObject({
  ...matrixEntryNameFields,
  quantity: productLineQuantityValueSchema
    .optional()
    .describe('这一格的数量；用户说了才填，没说不填，由系统取默认值；明确说 0 就填 0'),
  costPrice: productLinePriceValueSchema
    .optional()
    .describe('这一格的进价，按屏幕显示的单位；不填则用外层 costPrice'),
  retailPrice: productLinePriceValueSchema
    .optional()
    .describe('这一格的零售价，按屏幕显示的单位；不填则用外层 retailPrice'),
})

/**
 * Both names are filled even if the user said only one. A price that wasn't given has no key at
 * all, so spreading an entry over defaults doesn't wipe out an outer price.
 */
export interface NormalizedMatrixEntry {
  readonly colorName: string
  readonly sizeName: string
  readonly quantity: number
  readonly costPrice?: number
  readonly retailPrice?: number
}

/**
 * The list is judged as a whole: one malformed entry makes the parse fail, and the valid ones are
 * lost with it.
 */
const entriesSchema = z.array(addProductMatrixQuantityEntrySchema).min(1)

/** Throws the planner's code when the cells can't be told apart without asking the user. */
export function normalizeAddProductMatrixQuantities(
  args: { readonly matrixQuantities?: unknown },
  profile: SpecProfile = 'apparel',
): NormalizedMatrixEntry[] {
  const entries = entriesSchema.safeParse(args.matrixQuantities)
  // A failed parse looks the same to the caller as having no cells, so an empty result doesn't
  // prove that none were sent.
  if (!entries.success) return []
  // The planner has its own names for the prices: `costPrice` goes in as `unitPrice` and
  // `retailPrice` as `archiveUnitPrice`, and the mapping at the end turns them back. Both places
  // must change together. The catalog is empty, so the entries are planned against no existing
  // colours or sizes. A quantity left out becomes 1, but `??` keeps a said 0.
  const plan = planSpokenProductMatrixAddition({
    catalog: { axis1: [], axis2: [] },
    entries: entries.data.map(({ costPrice, retailPrice, quantity, ...cell }) => ({
      ...cell,
      quantity: quantity ?? 1,
      unitPrice: costPrice,
      archiveUnitPrice: retailPrice,
    })),
    profile,
    allowStructureOnly: true,
  })
  // Only an "apply" plan has cells to return. A rejection throws its own code, and any other kind
  // throws "ambiguous_spec".
  if (plan.kind !== 'apply') throw new Error(plan.kind === 'reject' ? plan.code : 'ambiguous_spec')
  return plan.cells.map(({ axis1, axis2, quantity, unitPrice, archiveUnitPrice }) => ({
    colorName: axis1.name,
    sizeName: axis2.name,
    quantity,
    ...givenPrices(unitPrice, archiveUnitPrice),
  }))
}

/**
 * Works on one entry without the planner, so it can't notice conflicting prices and keeps the
 * trimmed names as they were said. Null counts as not given for each field.
 */
export function normalizeAddProductMatrixQuantityEntry(entry: {
  readonly axis1Value?: string | null | undefined
  readonly axis2Value?: string | null | undefined
  readonly quantity?: number | null | undefined
  readonly costPrice?: number | null | undefined
  readonly retailPrice?: number | null | undefined
}): NormalizedMatrixEntry {
  return {
    colorName: entry.axis1Value?.trim() || SKIP_SKU_ATTRIBUTE_NAMES.COLOR,
    sizeName: entry.axis2Value?.trim() || SKIP_SKU_ATTRIBUTE_NAMES.SIZE,
    quantity: entry.quantity ?? 1,
    ...givenPrices(entry.costPrice, entry.retailPrice),
  }
}

/** The real colours and sizes among the cells, in the order in which they were said. */
export function collectAddProductMatrixDimensionNames(
  cells: readonly Pick<NormalizedMatrixEntry, 'colorName' | 'sizeName'>[],
) {
  return {
    colorNames: distinctSplitNames(cells.map(({ colorName }) => colorName)),
    sizeNames: distinctSplitNames(cells.map(({ sizeName }) => sizeName)),
  }
}

/**
 * A set keeps the order of first appearance, so 红, 不分色, 红 comes out as 红 alone.
 */
function distinctSplitNames(names: readonly string[]): string[] {
  return [...new Set(names)].filter((name) => !isSkipSkuAttributeName(name))
}

/**
 * The type check lets a price of 0 through and drops null and undefined. Spreading the false that
 * is left adds no key: (45, null) gives only `costPrice`.
 */
function givenPrices(costPrice: number | null | undefined, retailPrice: number | null | undefined) {
  return {
    ...(typeof costPrice === 'number' && { costPrice }),
    ...(typeof retailPrice === 'number' && { retailPrice }),
  }
}

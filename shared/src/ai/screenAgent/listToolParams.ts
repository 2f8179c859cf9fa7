/** The arguments of the tools that work on lines already in a list, and on the document's shop or partner. */

import { z } from 'zod'
import { collectionRefField } from './productLinePlans'
import {
  cellNameFields,
  filledTextSchema,
  namesNoCell,
  productLineQuantityPlanSchema,
  QUANTITY_PLAN_INSTRUCTION,
  spokenUnitSchema,
} from './productLineValues'
import { ruledRecord } from './ruledRecord'

/**
 * The set drops repeats, so ['a', 'a'] has size 1 against length 2 and is refused. An empty list
 * is refused too; it doesn't stand for all lines.
 */
const lineRefsSchema = z
  .array(filledTextSchema)
  .min(1)
  .refine((lineRefs) => new Set(lineRefs).size === lineRefs.length, 'duplicate_lineRef')

/**
 * Both shapes are strict: "all" together with `lineRefs` is refused, so a range can't contradict
 * itself.
 */
const lineRangeSchema = z.discriminatedUnion('scope', [
  z.strictObject({ scope: z.literal('all') }),
  z.strictObject({ scope: z.literal('lines'), lineRefs: lineRefsSchema }),
])

const describedLineRange = lineRangeSchema.describe(
  'all=当前列表的全部商品；lines=只改 lineRefs 列出的行，lineRef 取自快照',
)

export const resolveTransferShopParamsSchema = z.strictObject({
  role: z.enum(['source', 'target']),
  identity: filledTextSchema,
})

export const fillTransferQuantitiesParamsSchema = z.strictObject({
  collectionRef: z.literal('inventoryTransfer'),
  target: lineRangeSchema,
})

/**
 * `cells` narrows the restore to some cells of the lines in `target`. An empty array is refused,
 * because leaving the field out already means whole lines.
 */
export const restoreBookQuantitiesParamsSchema = z.strictObject({
  collectionRef: z.literal('inventoryCheck'),
  target: describedLineRange,
  cells: z
    .array(ruledRecord(cellNameFields, { spec_cell_requires_axis_value: namesNoCell }))
    .min(1)
    .optional()
    .describe('只恢复这些规格格；不填则恢复整行'),
})

/**
 * Shared by the two price tools, so a change here reaches both. The sign carries the direction:
 * five yuan off is a delta of -5, and a price cut to nine tenths is a percent of -10, which turns
 * 100 into 90.
 */
const priceChangeFields = {
  target: describedLineRange,
  operation: z
    .enum(['set', 'delta', 'percent'])
    .describe('set=改成 value；delta=在现价上加 value 元；percent=现价增减 value%'),
  value: z
    .number()
    .describe('目标价或调整量；delta 和 percent 可为负，如便宜五块填 -5，九折填 -10'),
  unit: spokenUnitSchema,
}

/**
 * A rule returns true when it is broken. Setting -1 breaks this one, setting 0 doesn't, and a
 * delta of -5 passes. Whether a delta would take a price below zero can't be told here, since the
 * current price isn't among the arguments.
 */
const priceChangeRules = {
  price_cannot_be_negative: ({ operation, value }: { operation: string; value: number }) =>
    operation === 'set' && value < 0,
}

export const changePricesParamsSchema = ruledRecord(priceChangeFields, priceChangeRules)

/**
 * Takes the same change and rule as `changePricesParamsSchema`, but must also name the list.
 */
export const scopedDealPricesParamsSchema = ruledRecord(
  { collectionRef: collectionRefField, ...priceChangeFields },
  priceChangeRules,
)

export const setLineQuantitiesParamsSchema = z.strictObject({
  collectionRef: collectionRefField,
  target: describedLineRange,
  quantityPlan: productLineQuantityPlanSchema.describe(QUANTITY_PLAN_INSTRUCTION),
})

/**
 * Takes explicit lines and has no "all" scope; emptying a whole list goes through
 * `clearCollectionParamsSchema`.
 */
export const removeLinesParamsSchema = z.strictObject({
  collectionRef: collectionRefField,
  lineRefs: lineRefsSchema.describe('要删除的行，lineRef 取自快照'),
})

export const clearCollectionParamsSchema = z.strictObject({ collectionRef: collectionRefField })

/**
 * Either field is enough and both may be given; only an answer with neither breaks the rule.
 */
export const resolveSalesCustomerParamsSchema = ruledRecord(
  { name: filledTextSchema.optional(), phone: filledTextSchema.optional() },
  { customer_identity_required: ({ name, phone }) => name === undefined && phone === undefined },
)

export const resolveSupplierParamsSchema = z.strictObject({ name: filledTextSchema })

/**
 * These types are inferred from the schemas, so they describe arguments after parsing and follow
 * any change to the fields above.
 */
export type LineRange = Readonly<z.infer<typeof lineRangeSchema>>
export type RestoreBookQuantitiesParams = Readonly<
  z.infer<typeof restoreBookQuantitiesParamsSchema>
>
export type ChangePricesParams = Readonly<z.infer<typeof changePricesParamsSchema>>
export type ScopedDealPricesParams = Readonly<z.infer<typeof scopedDealPricesParamsSchema>>
export type SetLineQuantitiesParams = Readonly<z.infer<typeof setLineQuantitiesParamsSchema>>

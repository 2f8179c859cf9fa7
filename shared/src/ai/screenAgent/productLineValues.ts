/** Prices, quantities and colour × size cells as the model writes them, and the plans made of them. */

import { z } from 'zod'
import { isWritableUnitPrice } from '../../money/unitPrice'
import { ruledRecord } from './ruledRecord'

/**
 * Zero is a valid price. A negative one fails `nonnegative`, and one such as 1e11 is refused by
 * isWritableUnitPrice with the message invalid_price.
 */
export const productLinePriceValueSchema = z
  .number()
  .nonnegative()
  .refine(isWritableUnitPrice, 'invalid_price')

/** Whole numbers without an upper bound: what is too much shows only in pieces. */
export const productLineQuantityValueSchema = z
  .number()
  .nonnegative()
  .refine(Number.isInteger, 'Invalid input: expected a whole number')

/**
 * Trimming comes before the length check, so ' 80cm ' becomes '80cm' and a text of blanks is
 * refused. In the reverse order blanks would pass and come out empty.
 */
export const filledTextSchema = z.string().trim().min(1)

/** "screen" is the unit in which the line is shown when the plan is applied. */
const productLineUnitSchema = z.enum(['screen', 'pack', 'piece'])

const UNIT_INSTRUCTION = '用户明确说每盒、每包或每件时才填 pack 或 piece，否则不填'

/**
 * Only prices for the whole line carry this text on the field itself. Quantity plans use the bare
 * unit, because QUANTITY_PLAN_INSTRUCTION already contains the sentence.
 */
export const spokenUnitSchema = productLineUnitSchema.optional().describe(UNIT_INSTRUCTION)

/**
 * Both names are optional because a product may have only one axis. Each record that spreads these
 * fields adds namesNoCell as a rule to demand at least one.
 */
export const cellNameFields = {
  axis1Value: filledTextSchema.optional().describe('如“红色”；商品有规格一且用户说到才填'),
  axis2Value: filledTextSchema.optional().describe('如“XL”；商品有规格二且用户说到才填'),
}

interface CellName {
  readonly axis1Value?: string | undefined
  readonly axis2Value?: string | undefined
}

/**
 * Returns true when the rule is broken, as ruledRecord expects. Comparing with undefined is
 * enough, since a blank name has already failed its field check.
 */
export function namesNoCell({ axis1Value, axis2Value }: CellName): boolean {
  return axis1Value === undefined && axis2Value === undefined
}

/**
 * { quantity: 3 } breaks the rule because it names no cell. A cell without a quantity fails
 * earlier, at the field, and a quantity of 0 is valid.
 */
export const specQuantityCellSchema = ruledRecord(
  {
    ...cellNameFields,
    quantity: productLineQuantityValueSchema.describe('最终数量，整数'),
  },
  { spec_cell_requires_axis_value: namesNoCell },
)

const wholeLineQuantity = {
  quantity: productLineQuantityValueSchema,
  unit: productLineUnitSchema.optional(),
}
const cellQuantities = {
  cells: z.array(specQuantityCellSchema).min(1),
  unit: productLineUnitSchema.optional(),
}

/** Quantities replace what the line holds; they are never added to it. */
export const productLineQuantityPlanSchema = z.discriminatedUnion('kind', [
  z.strictObject({ kind: z.literal('set_single'), ...wholeLineQuantity }),
  z.strictObject({ kind: z.literal('set_all'), ...wholeLineQuantity }),
  z.strictObject({ kind: z.literal('patch_cells'), ...cellQuantities }),
  z.strictObject({ kind: z.literal('replace_cells'), ...cellQuantities }),
])

/**
 * Text for the model that explains each `kind` of the union above. A kind added or renamed there
 * has to be explained here as well.
 */
export const QUANTITY_PLAN_INSTRUCTION =
  'set_single=单规格商品的数量；set_all=每个规格格都是这个数量；' +
  'patch_cells=只改列出的格；replace_cells=列出的格按所写，其余格清零。' +
  `都是覆盖，不累加。unit：${UNIT_INSTRUCTION}`

/**
 * Unlike a set price this may be negative: -5 lowers a price by 5, and -10 as a percentage makes
 * it 10% cheaper. The resulting price can't be checked here, because the old price is not part of
 * the plan.
 */
const changeValue = z.number()

/**
 * 'markup' has no value, and its strict shape refuses one, so { kind: 'markup', value: 10 } fails.
 */
const productLinePriceOperationSchema = z.discriminatedUnion('kind', [
  z.strictObject({ kind: z.literal('set'), value: productLinePriceValueSchema }),
  z.strictObject({ kind: z.literal('delta'), value: changeValue }),
  z.strictObject({ kind: z.literal('percent'), value: changeValue }),
  z.strictObject({ kind: z.literal('markup') }),
])

const priceCellSchema = ruledRecord(
  {
    ...cellNameFields,
    value: productLinePriceValueSchema.optional().describe('这一格的新价格；与 price 二选一'),
    price: productLinePriceOperationSchema
      .optional()
      .describe('这一格的调价方式；kind=set 的价格写在 price 里，不再写外层 value'),
  },
  {
    price_cell_requires_axis_value: namesNoCell,
    // True when both are missing or both are given. { value: 59 } compares false with true and
    // passes; a value of 0 counts as given too.
    price_cell_requires_one_operation: ({ value, price }) =>
      (value === undefined) === (price === undefined),
  },
)

const productLinePriceRoleSchema = z.enum([
  'purchaseCost',
  'catalogCost',
  'saleDeal',
  'archiveRetail',
])

/**
 * `scope` decides where the price stands: once for the entry with 'all', or in each listed cell
 * with 'cells'. One plan may hold entries for several roles, but an empty plan is refused.
 */
export const productLinePricingPlanSchema = z
  .array(
    z.discriminatedUnion('scope', [
      z.strictObject({
        scope: z.literal('all'),
        role: productLinePriceRoleSchema,
        unit: spokenUnitSchema,
        price: productLinePriceOperationSchema,
      }),
      z.strictObject({
        scope: z.literal('cells'),
        role: productLinePriceRoleSchema,
        unit: productLineUnitSchema.optional(),
        cells: z.array(priceCellSchema).min(1),
      }),
    ]),
  )
  .min(1)

/**
 * The schema checks only the shape of an entry. Which role suits which page, and which kind suits
 * which role, is told to the model in this text.
 */
export const PRICING_PLAN_INSTRUCTION =
  'scope：all=整行或每一格，cells=只改列出的格。' +
  'role：purchaseCost=进货、采购退货单的进价，saleDeal=销售、退换货单的成交价，' +
  'catalogCost=档案进价，只用于销售单的新商品和新建商品页，archiveRetail=档案零售价。' +
  'price.kind：set=改成 value；delta=加 value 元，可为负；' +
  'percent=按百分比增减，九折为 -10，八折为 -20；' +
  'markup=用户要求按加价率定价，由进价算出零售价，只用于 archiveRetail，不带 value'

/**
 * These types describe the plans after parsing, with texts already trimmed.
 */
export type ProductLineUnit = z.infer<typeof productLineUnitSchema>
export type ProductLineQuantityPlan = Readonly<z.infer<typeof productLineQuantityPlanSchema>>
export type ProductLinePriceOperation = Readonly<z.infer<typeof productLinePriceOperationSchema>>
export type ProductLinePriceRole = z.infer<typeof productLinePriceRoleSchema>
export type ProductLinePricingPlan = Readonly<z.infer<typeof productLinePricingPlanSchema>>

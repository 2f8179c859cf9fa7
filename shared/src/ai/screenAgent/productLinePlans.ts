/** Everything that one instruction may change on one product line, as the model writes it. */

import { z } from 'zod'
import { ownValue } from '../../sync/rows/ownValue'
import {
  filledTextSchema,
  PRICING_PLAN_INSTRUCTION,
  productLinePricingPlanSchema,
  productLineQuantityPlanSchema,
  QUANTITY_PLAN_INSTRUCTION,
} from './productLineValues'
import { screenAgentCollectionRefSchema } from './protocol'
import { ruledRecord } from './ruledRecord'

/**
 * Shared with the tools that add products, so that a list is named in the same way everywhere. The
 * check itself lets a missing list pass; the description is what asks the model for it.
 */
export const collectionRefField = screenAgentCollectionRefSchema
  .optional()
  .describe(
    '要改的列表，必填：salesExchangeReturn=退回，salesExchangeOut=换出；' +
      '其他页面只有一个列表，填快照中的 activeCollectionRef',
  )

/**
 * The lookup trims what the model wrote, so the keys must stand here without blanks.
 */
const SPOKEN_AXES: Readonly<Record<string, string>> = {
  规格一: 'axis1',
  规格1: 'axis1',
  规格二: 'axis2',
  规格2: 'axis2',
}

/** The model tends to repeat the words of the screen; everything else is left for the check. */
export function normalizeScreenAgentSpecAxis(value: unknown): unknown {
  // ' 规格2 ' becomes 'axis2', while an unknown text comes back exactly as it was, blanks included,
  // and a value that is no string passes through. The enum behind it then does the refusing.
  return typeof value === 'string' ? (ownValue(SPOKEN_AXES, value.trim()) ?? value) : value
}

const specAxisSchema = z.preprocess(normalizeScreenAgentSpecAxis, z.enum(['axis1', 'axis2']))

/**
 * `op` picks the one shape to check against, and the strict shapes refuse a field that belongs to
 * another operation, such as `from` beside 'add'.
 */
const axisChangeSchema = z.discriminatedUnion('op', [
  z.strictObject({
    op: z.literal('add'),
    axis: specAxisSchema,
    valueName: filledTextSchema.describe('新规格值，照用户说的保留有意义的单位，如“80cm”'),
  }),
  z.strictObject({
    op: z.literal('remove'),
    axis: specAxisSchema,
    valueName: filledTextSchema.describe('要去掉的现有规格值，不能是已锁定的'),
  }),
  z.strictObject({
    op: z.literal('rename'),
    axis: specAxisSchema,
    from: filledTextSchema.describe('现有规格值，不能是已锁定的'),
    to: filledTextSchema.describe('新名称'),
  }),
])

/**
 * A ratio of null is a change of its own, the end of the conversion, so { ratio: null } passes
 * while {} gives empty_pack_plan. A ratio of 1 already fails the field check.
 */
const packPlanSchema = ruledRecord(
  {
    unitName: filledTextSchema.max(2).optional().describe('包装单位名，一两个字，如“盒”'),
    ratio: z.int().min(2).nullable().optional().describe('每包装几件，至少 2；null=取消换算'),
    viewUnit: z.enum(['pack', 'piece']).optional().describe('这一行以后按包装还是按件显示'),
  },
  { empty_pack_plan: isEmpty },
)

/**
 * Barcode and description may be empty strings, and such a string still counts as a change.
 * Product code and category must hold text once they are given.
 */
const productFieldsSchema = ruledRecord(
  {
    productCode: filledTextSchema.optional(),
    barcode: z.string().trim().optional(),
    description: z.string().trim().optional(),
    categoryName: filledTextSchema.optional().describe('本页可选的分类名称，不要编造 ID'),
  },
  { empty_product_fields: isEmpty },
)

/**
 * The second argument maps a message to a function that returns true when the rule is broken.
 * These functions run only after each field is valid by itself, so they can rely on trimmed,
 * non-empty texts.
 */
export const configureProductLineParamsSchema = ruledRecord(
  {
    collectionRef: collectionRefField,
    lineRef: filledTextSchema
      .optional()
      .describe('商品行的 lineRef：列表页取快照中的真实值，新建商品页固定填 "draft"'),
    targetIdentity: filledTextSchema
      .optional()
      .describe(
        '用户用货号或名称指已有商品行时，照原话填，与 lineRef 二选一；' +
          '如“2001 只要黑色十件”填“2001”。多行匹配时由用户选择',
      ),
    targetMode: z
      .enum(['single', 'multi'])
      .optional()
      .describe(
        '只用于新商品：切换单规格或多规格，并恢复该模式上次的数量，首次切到多规格数量为 0。' +
          '给已建档的单规格商品登记规格时不填',
      ),
    axisChanges: z
      .array(axisChangeSchema)
      .min(1)
      .optional()
      .describe('规格值的增、删、改名，按顺序执行'),
    quantityPlan: productLineQuantityPlanSchema
      .optional()
      .describe(`本单数量，按改完后的规格填写；新建商品页不填。${QUANTITY_PLAN_INSTRUCTION}`),
    openingStockPlan: productLineQuantityPlanSchema
      .optional()
      .describe(
        '只用于从销售单打开的新建商品页：新商品的期初库存，与本单数量无关；写法同 quantityPlan',
      ),
    pricingPlan: productLinePricingPlanSchema
      .optional()
      .describe(`进价和零售价，按改完后的规格一次写全。${PRICING_PLAN_INSTRUCTION}`),
    packPlan: packPlanSchema
      .optional()
      .describe(
        '同一句里说的包装单位、每包件数和显示单位都写在这里，已建档商品只能改 viewUnit；' +
          '同时设置的价格和数量按改完后的换算填写',
      ),
    productFields: productFieldsSchema
      .optional()
      .describe('只用于新建商品页：货号、条码、说明、分类'),
  },
  {
    // Both sides are equal when both targets are missing or both are given, and either case is
    // refused. With only lineRef 'a' the comparison is false === true, so the rule holds.
    configure_product_target_requires_one_of_lineRef_targetIdentity: ({
      lineRef,
      targetIdentity,
    }) => (lineRef === undefined) === (targetIdentity === undefined),
    // Whatever remains after the list and the target are taken out counts as a change; { lineRef:
    // 'a' } leaves nothing and is refused. A new field that only helps to find the line must be
    // taken out here too, or it would pass as a change.
    configure_product_requires_change: ({ collectionRef, lineRef, targetIdentity, ...changes }) =>
      isEmpty(changes),
  },
)

/** The name under which the executors check their arguments again. */
export const configureLineSpecsParamsSchema = configureProductLineParamsSchema

export type ConfigureProductLineParams = Readonly<z.infer<typeof configureProductLineParamsSchema>>

/**
 * Only undefined counts as absent; null and '' are values. It must stay a function declaration,
 * because the schemas above take it while the module is still loading.
 */
function isEmpty(record: object): boolean {
  return Object.values(record).every((value) => value === undefined)
}

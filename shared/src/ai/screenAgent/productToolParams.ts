/** The arguments of the tools that bring products into a document. */

import { z } from 'zod'
import { addProductMatrixQuantityEntrySchema, matrixEntryNameFields } from './matrixEntries'
import { collectionRefField } from './productLinePlans'
import {
  cellNameFields,
  filledTextSchema,
  namesNoCell,
  productLinePriceValueSchema,
  productLinePricingPlanSchema,
  productLineQuantityValueSchema,
  specQuantityCellSchema,
} from './productLineValues'
import { ruledRecord } from './ruledRecord'

/**
 * Shared by several tools. `describe` returns a new schema, so each use can carry its own text
 * without touching the others.
 */
const price = productLinePriceValueSchema.optional()
const quantity = productLineQuantityValueSchema.optional()
const specMode = z.enum(['single', 'multi']).optional()

/**
 * The quantity is optional here because only a stock count demands it, and that depends on
 * collectionRef, which a single cell can't see. The first rule of the record below checks it.
 */
const existingProductCell = z.strictObject({
  ...matrixEntryNameFields,
  quantity: quantity.describe('这一格的数量，用户说了才填；盘点必填'),
  unitPrice: price.describe('这一格的本单价格，用户说了才填'),
})

/**
 * The product is named either by code, name or both, or by the line it already stands on. Texts
 * are trimmed here, unlike the code and name in the two tools that can also create products.
 */
export const addExistingProductParamsSchema = ruledRecord(
  {
    collectionRef: collectionRefField,
    productCode: filledTextSchema
      .optional()
      .describe('用户这次说的货号，照原话填，短货号不用之前选过的商品补全；填了就不填 lineRef'),
    productName: filledTextSchema
      .optional()
      .describe('用户这次说的商品名，照原话填；填了就不填 lineRef'),
    lineRef: filledTextSchema
      .optional()
      .describe(
        '用户按位置指本单某一行（如“第二行”）时，填快照中该行的 lineRef；' +
          '不与 productCode、productName 同填，也不用它替用户在同名商品中做选择',
      ),
    quantity: quantity.describe('数量；填了 matrixQuantities 就不填'),
    unit: filledTextSchema.optional().describe('用户说的数量单位原词，没说不填'),
    unitPrice: price.describe('本单价格，用户说了才填；盘点和调拨不填'),
    matrixQuantities: z
      .array(existingProductCell)
      .min(1)
      .optional()
      .describe('用户说到颜色、尺码等规格时，逐格填写'),
  },
  {
    // A single cell without a quantity is enough to refuse a stock count, while an explicit 0 is
    // fine. Without a matrix the default [] makes the rule pass.
    inventory_check_requires_explicit_cell_quantity: ({ collectionRef, matrixQuantities = [] }) =>
      collectionRef === 'inventoryCheck' &&
      matrixQuantities.some((cell) => cell.quantity === undefined),
    // The field checks have already refused empty texts, so a falsy value here can only be a
    // missing one.
    product_identity_required: ({ productCode, productName, lineRef }) =>
      !productCode && !productName && !lineRef,
    // Code and name may stand together, but neither may stand beside a line: '2001' with lineRef
    // 'a' is refused, as the two could point to different products.
    product_identity_line_ref_exclusive: ({ productCode, productName, lineRef }) =>
      lineRef !== undefined && (productCode !== undefined || productName !== undefined),
    // A top quantity of 0 is refused beside a matrix too, because only undefined counts as not
    // given.
    matrix_forbids_top_quantity: (args) =>
      args.quantity !== undefined && args.matrixQuantities !== undefined,
  },
)

/** What purchases and sales ask alike. */
const spokenAdditionFields = {
  productCode: z
    .string()
    .min(1)
    .optional()
    .describe(
      '完整货号：数字、字母，或它们与中文的组合，如“2001”“A103”“红桥88”。' +
        '组合货号整体填在这里，不拆到 productName，也不含“__”。' +
        '口语数字逐位转写：洞=0，幺=1，两=2，拐=7，壹贰叁等大写数字同样转写；字母用大写。' +
        '货号没有固定长度，不要从中猜数量；货号和数量连着说时，' +
        '量词（件、个、条、双、套、包、手）前的数字是数量，其余是货号：“2001十件”=货号 2001、数量 10',
    ),
  productName: z
    .string()
    .min(1)
    .optional()
    .describe('纯中文商品名，原样照抄；货号含数字或字母时整体填 productCode，这里不填'),
  /** Lazy, because the prompt then names the plan of `configureProductLine` and doesn't repeat it. */
  pricingPlan: z
    .lazy(() => productLinePricingPlanSchema)
    .optional()
    .describe('只用于新商品：按 role 给全部或最终的各格定价；与外层价格同填时，在外层价格之后生效'),
  quantity: quantity.describe(
    '数量；填了 matrixQuantities 就不填，数量只写在各格。量词有件、个、条、双、套、包、手；' +
      '转写成“时间”“事件”“实践”的多半是“十件”，按 10 填。没有量词不要猜数量',
  ),
  unit: filledTextSchema
    .optional()
    .describe('用户说的数量单位原词，没说不填；系统只用它匹配已有商品的包装单位'),
  attach: z
    .literal('line')
    .optional()
    .describe(
      '用户要给列表中已有的行加货（再来几件、补一点、还是那款加两件）时填 "line"；' +
        '只报商品时不填，由系统判断',
    ),
  lineRef: filledTextSchema
    .optional()
    .describe(
      '只与 attach="line" 同用：用户按位置指行（第一行、这一行、最上面那个）时，' +
        '填快照中该行的 lineRef；用货号或名称指的行填 productCode 或 productName',
    ),
}

/**
 * The part of both tools' arguments that the two shared rules at the end read. The explicit
 * undefined lets the parsed optional fields fit even under exactOptionalPropertyTypes.
 */
interface SpokenAddition {
  readonly productCode?: string | undefined
  readonly productName?: string | undefined
  readonly attach?: 'line' | undefined
  readonly lineRef?: string | undefined
}

/**
 * Takes the shared fields one by one, whereas the sales tool spreads them all. A field added to
 * spokenAdditionFields therefore reaches the sales tool at once, but this one only when it is
 * named here.
 */
export const addProductParamsSchema = ruledRecord(
  {
    productCode: spokenAdditionFields.productCode,
    productName: spokenAdditionFields.productName,
    forceNew: z
      .boolean()
      .optional()
      .describe(
        '用户明确要新建商品时填 true，跳过已有商品和已有行；完整货号已存在时仍不会重复新建',
      ),
    costPrice: price.describe(
      '用户说的进价或成本价，按商品显示的单位（按盒显示就是每盒价），不要自己换算',
    ),
    retailPrice: price.describe('用户说的售价或零售价，单位同 costPrice'),
    pricingPlan: spokenAdditionFields.pricingPlan,
    quantity: spokenAdditionFields.quantity,
    unit: spokenAdditionFields.unit,
    specMode: specMode.describe(
      '默认 single；说到颜色、尺码等规格就填 multi，此时必填 matrixQuantities，不填外层 quantity',
    ),
    matrixQuantities: z
      .array(addProductMatrixQuantityEntrySchema)
      .optional()
      .describe(
        '只用于 multi：颜色 × 尺码逐格列出；只建规格不进货的格数量填 0；没写价格的格用外层价格',
      ),
    attach: spokenAdditionFields.attach,
    lineRef: spokenAdditionFields.lineRef,
  },
  {
    lineRef_requires_attach_line: namesLineWithoutAttaching,
    productCode_required: namesNoProduct,
    // The three rules about specMode wait until a product is named, so that arguments without one
    // get a single clear reason. Once it is named they add up: 'multi' with quantity 3 and no
    // matrix breaks this rule and the next.
    multi_spec_forbids_top_level_quantity: (args) =>
      !namesNoProduct(args) && args.specMode === 'multi' && args.quantity !== undefined,
    // The array has no minimum length in this tool, so an empty matrix gets past the field check
    // and is treated here like a missing one.
    multi_spec_requires_matrixQuantities: (args) =>
      !namesNoProduct(args) && args.specMode === 'multi' && !args.matrixQuantities?.length,
    // A missing specMode counts as single, so '2001' with one cell and no mode is refused. An
    // empty matrix does no harm.
    single_spec_forbids_matrixQuantities: (args) =>
      !namesNoProduct(args) && args.specMode !== 'multi' && !!args.matrixQuantities?.length,
  },
)

/**
 * A cell may come without a quantity, and it carries its price for this document apart from the
 * archive price.
 */
const salesCell = z.strictObject({
  ...matrixEntryNameFields,
  quantity: quantity.describe('这一格的本单数量；没说不填，由系统按加货规则处理'),
  salePrice: price.describe('这一格的本单成交价'),
  archiveRetailPrice: price.describe('只用于新商品：这一格的档案零售价'),
})

/**
 * A matrix without specMode is accepted here, unlike in addProduct, because the specs that were
 * named may decide the mode and an existing product keeps its own.
 */
export const addSalesProductParamsSchema = ruledRecord(
  {
    ...spokenAdditionFields,
    specMode: specMode.describe(
      '只用于新商品的规格模式，不填则由说到的规格决定；已建档商品的模式不会改变',
    ),
    forceNew: z
      .boolean()
      .optional()
      .describe(
        '用户明确要在销售单上新建商品时填 true，跳过已有商品和已有行；' +
          '完整货号已存在时仍不会重复新建',
      ),
    salePrice: price.describe('本单成交价；新商品说了售价时，也作为它的档案零售价'),
    archiveRetailPrice: price.describe(
      '只用于新商品：用户单独说了档案零售价时填写；之后改本单单价不影响它',
    ),
    catalogCostPrice: price.describe('只用于新商品的档案进价；已建档商品不填'),
    openingStock: quantity.describe(
      '只用于新商品的期初库存，不是本单数量；多规格时是每一格的默认值',
    ),
    matrixOpeningStocks: z
      .array(specQuantityCellSchema)
      .min(1)
      .optional()
      .describe('只用于新商品：列出的格用这里的期初库存，不用 openingStock'),
    matrixQuantities: z
      .array(salesCell)
      .min(1)
      .optional()
      .describe(
        '逐格数量，填了就不填外层 quantity。已建档的单规格商品也可这样登记规格，' +
          '不必填 specMode；没说的规格不填，按不区分处理',
      ),
  },
  {
    lineRef_requires_attach_line: namesLineWithoutAttaching,
    product_identity_required: namesNoProduct,
    // Only an explicit 'single' contradicts a matrix; a missing mode doesn't.
    single_spec_forbids_matrixQuantities: (args) =>
      args.specMode === 'single' && args.matrixQuantities !== undefined,
    // With a matrix, a top quantity breaks the rule whatever the mode. Without one, 'multi' alone
    // breaks it: { specMode: 'multi' } is refused, while { quantity: 3 } passes. An empty matrix
    // can't reach this line, as the field asks for at least one cell.
    multi_spec_requires_matrix_without_top_quantity: (args) =>
      args.matrixQuantities ? args.quantity !== undefined : args.specMode === 'multi',
  },
)

/**
 * These types describe the arguments after parsing, so code that uses them should take the parsed
 * result and not the raw input.
 */
export type AddExistingProductParams = Readonly<z.infer<typeof addExistingProductParamsSchema>>
export type AddProductParams = Readonly<z.infer<typeof addProductParamsSchema>>
export type AddSalesProductParams = Readonly<z.infer<typeof addSalesProductParamsSchema>>

/**
 * The price is required and is always a plain amount here, so the choice between a value and an
 * operation that pricing plans offer doesn't arise.
 */
const recognisedPriceCell = ruledRecord(
  { ...cellNameFields, value: productLinePriceValueSchema.describe('这一格的进价') },
  { price_cell_requires_axis_value: namesNoCell },
)

/**
 * No rule joins the fields, so a plain strict object is enough: a price for the line and prices
 * for single cells may come together.
 */
export const rematchOcrProductParamsSchema = z.strictObject({
  lineRef: filledTextSchema.describe('识别行的 lineRef，取自快照'),
  productCode: filledTextSchema.describe('用户说的正确货号或商品名'),
  quantity: quantity.describe('同一句里说的数量'),
  unitPrice: price.describe('同一句里说的进价'),
  matrixPrices: z
    .array(recognisedPriceCell)
    .min(1)
    .optional()
    .describe('同一句里按规格分别说的进价'),
})

/**
 * True when the rule is broken, even if a product code is given as well. Both functions here must
 * stay declarations, because the schemas above take them while the module loads.
 */
function namesLineWithoutAttaching({ lineRef, attach }: SpokenAddition): boolean {
  return lineRef !== undefined && attach !== 'line'
}

/** The fields are not trimmed: codes are matched as they were said, but blanks name nothing. */
function namesNoProduct({ productCode, productName, attach, lineRef }: SpokenAddition): boolean {
  // A line counts only together with attach. { lineRef: 'a' } thus breaks this rule and the one
  // above, { attach: 'line', lineRef: 'a' } breaks neither, and attach alone still names nothing.
  return !productCode?.trim() && !productName?.trim() && !(attach === 'line' && lineRef)
}

/** The parameters with which the assistant opens the sales screen already filled in. */

import { PAYMENT_METHOD_PICKER_VALUES } from '../../ledger/enums'
import { arrayParam, numberParam, objectParam, stringParam } from '../lenientParams'

/** Those that people call by name. */
export const SALES_PAYMENT_METHODS = PAYMENT_METHOD_PICKER_VALUES.filter(
  (method) => method !== 'other',
)
/**
 * Derived from the list above, so the type and the runtime check share one source.
 */
export type SalesPaymentMethod = (typeof SALES_PAYMENT_METHODS)[number]

/** A line the assistant resolved: a product of the shop, or the code of one to be drafted. */
export interface AiHandoffItem {
  /**
   * The mapper in resolveInput.ts fills either this or pendingProductCode, never both; the type
   * itself does not enforce that.
   */
  readonly productBusinessId?: string | undefined
  /**
   * Comes from the label of a create-new option without its prefix, so "新建 T009" arrives here as
   * "T009".
   */
  readonly pendingProductCode?: string | undefined
  readonly quantity?: number | undefined
  readonly unit?: string | undefined
  readonly colorName?: string | undefined
  readonly sizeName?: string | undefined
  /**
   * Zero is a real price and is passed on; a missing key means that no price was given.
   */
  readonly unitPrice?: number | undefined
}

/**
 * No field is required, because a line names its product by one of two keys and a strict rule on
 * either would refuse the other kind.
 */
const aiHandoffItem = objectParam(
  {
    productBusinessId: stringParam({ description: '已有商品业务 ID' }),
    pendingProductCode: stringParam({ description: '待在销售页生成草稿的新品款号' }),
    quantity: numberParam({ description: '数量' }),
    unit: stringParam({ description: '语音明确说出的数量单位' }),
    colorName: stringParam({ description: '颜色' }),
    sizeName: stringParam({ description: '尺码' }),
    unitPrice: numberParam({ description: '单价' }),
  },
  { description: 'AI 商品 handoff item' },
)

/** A line copied from a document, or tried again after a conflict. */
export interface StandardHandoffItem {
  /**
   * Here the product, its code and the SKU are all fixed, so nothing about the product is left to
   * be drafted.
   */
  readonly productBusinessId: string
  readonly productCode: string
  readonly skuBusinessId: string
  readonly colorName?: string | undefined
  readonly sizeName?: string | undefined
  readonly quantity: number
  readonly unitPrice: number
  readonly originalDetailId?: string | undefined
}

/**
 * The required fields are those without a question mark in the interface above; change both
 * together.
 */
const standardHandoffItem = objectParam(
  {
    productBusinessId: stringParam({ required: true }),
    productCode: stringParam({ required: true }),
    skuBusinessId: stringParam({ required: true }),
    colorName: stringParam(),
    sizeName: stringParam(),
    quantity: numberParam({ required: true }),
    unitPrice: numberParam({ required: true }),
    originalDetailId: stringParam(),
  },
  { description: '标准 handoff 商品项' },
)

/**
 * The settlement keys are the ones mapSalesResolveSettlementToInitialParams writes, so a rename
 * must happen in both places. Nothing at the top level is marked required, so a sale can open with
 * items alone. The two item lists differ in shape: initialItems takes loosely described lines,
 * handoffItems only lines with a SKU, a quantity and a price.
 */
export const SALES_HANDOFF_SCHEMA = {
  initialPaymentMethod: stringParam({
    description: '支付方式',
    allowedValues: SALES_PAYMENT_METHODS,
  }),
  initialRemark: stringParam({ description: '备注' }),
  initialDiscount: numberParam({ description: '优惠金额' }),
  initialTotal: numberParam({ description: '这些商品一共收多少' }),
  initialDue: numberParam({ description: '按多少应付金额算出的实收金额' }),
  initialPaidAmount: numberParam({ description: '实收金额（销售页底部「实收」）' }),
  initialCustomerId: stringParam({ description: '客户 ID' }),
  initialCustomerName: stringParam({ description: '客户名称' }),
  initialCustomerPhone: stringParam({
    description: '客户手机号（与 initialCustomerId 成组 handoff）',
  }),
  initialItems: arrayParam(aiHandoffItem, { description: 'AI 销售商品 handoff item 数组' }),
  handoffItems: arrayParam(standardHandoffItem, {
    description: '复制单据或冲突重试使用的标准 handoff 商品数组',
  }),
  handoffRemark: stringParam({ description: '复制单据或冲突重试备注' }),
}

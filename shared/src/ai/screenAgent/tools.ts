/** The tools that the language model may invoke, each with what the model is told about it. */

import type { z } from 'zod'
import { ownValue } from '../../sync/rows/ownValue'
import {
  changePricesParamsSchema,
  clearCollectionParamsSchema,
  fillTransferQuantitiesParamsSchema,
  removeLinesParamsSchema,
  resolveSalesCustomerParamsSchema,
  resolveSupplierParamsSchema,
  resolveTransferShopParamsSchema,
  restoreBookQuantitiesParamsSchema,
  scopedDealPricesParamsSchema,
  setLineQuantitiesParamsSchema,
} from './listToolParams'
import { configureProductLineParamsSchema } from './productLinePlans'
import {
  addExistingProductParamsSchema,
  addProductParamsSchema,
  addSalesProductParamsSchema,
  rematchOcrProductParamsSchema,
} from './productToolParams'
import type { ScreenAgentToolName } from './toolNames'

/**
 * Label, aliases and behavior are copied into the prompt catalogue and read by the model as one
 * line per tool. The schema and the list flag are not copied, so a rule that they express must
 * also be put into words if the model is to follow it.
 */
export interface ScreenAgentTool {
  /**
   * Stands in full-width brackets directly after the tool's name in the prompt, as in "-
   * removeLines（删除指定商品行）：".
   */
  readonly label: string
  /** What users call it besides. */
  readonly aliases?: readonly string[]
  /**
   * Goes into the prompt word for word. Keep it free of line breaks, because the catalogue
   * separates tools by them and gives each tool a single line. The JSON examples inside are plain
   * text that no type checks, so they have to be adjusted by hand when a parameter is renamed or
   * an operation changes.
   */
  readonly behavior: string
  /**
   * An object schema at the top level, because the prompt lists a tool's arguments by name. Some
   * schemas serve two tools: changeSalePrices and changeCostPrices share changePricesParamsSchema,
   * so a change made for one reaches the other.
   */
  readonly paramSchema: z.ZodObject
  /** Acts on one named list of a screen that has lists. */
  readonly collectionScoped?: true
}

/**
 * The Record type demands exactly one entry for each name, while the order in the prompt comes
 * from SCREEN_AGENT_TOOL_NAMES and not from here. Percentages are signed changes, not the share
 * that remains: 八折 leaves 80 percent of the price, so it is sent as -20 and turns 100 into 80.
 * Tools with similar effects differ in their reach: changeDealPrices needs a named list and
 * carries collectionScoped, whereas changeSalePrices has no such flag and its example names no
 * list.
 */
export const SCREEN_AGENT_TOOLS: Readonly<Record<ScreenAgentToolName, ScreenAgentTool>> = {
  resolveTransferShop: {
    label: '选择调拨门店',
    behavior:
      '按用户说的店名确定调出店（role=source）或调入店（role=target），只在本商户正常营业的门店中查找。' +
      '调出店只能是当前门店。近似、重名或“另一个店”这类泛称，由用户从候选中确认。不会切换当前门店。' +
      '例：“调到东门店”→ {"role":"target","identity":"东门店"}。',
    paramSchema: resolveTransferShopParamsSchema,
  },
  fillTransferQuantitiesFromStock: {
    label: '按调出店库存填写数量',
    behavior:
      '按调出店的实际库存填写调拨数量，只处理列表中已有且在 target 范围内的商品行。' +
      '逐个 SKU 按件计算：库存为正照填，为零填 0，为负则保留并提示，未知或读不到的不填。' +
      '多行含同一 SKU 时，先选定由哪一行接收。' +
      '每次都须用户明确确认后才生效；不代用户确认，也不提交单据。',
    paramSchema: fillTransferQuantitiesParamsSchema,
    collectionScoped: true,
  },
  restoreInventoryCheckBookQuantities: {
    label: '恢复本次账面数量',
    behavior:
      '只用于盘点：把目标行或 cells 点名的规格格的实盘数，恢复为该行加入本次盘点时的账面数，不读取当前库存。' +
      '任何一个目标的账面数为负，整批都不改。',
    paramSchema: restoreBookQuantitiesParamsSchema,
    collectionScoped: true,
  },
  addExistingProduct: {
    label: '添加已有商品',
    behavior:
      '把已建档的商品加入 collectionRef 指定的列表，从不新建商品。' +
      '单据数量在该行原有数量上累加；盘点则用说的实盘数覆盖：只有一行匹配就更新该行，多行匹配先由用户选择。' +
      '商品照用户这次说的填，不用之前选过的商品补全；商品标识与 lineRef 只填一种。盘点和调拨不填价格。' +
      '例：“2001 退三件”→ {"collectionRef":"purchaseReturn","productCode":"2001","quantity":3}。',
    paramSchema: addExistingProductParamsSchema,
    collectionScoped: true,
  },
  changeDealPrices: {
    label: '批量修改本单成交价',
    behavior:
      '只修改指定列表中本单的成交价，不改商品档案价，也不改整单折扣。' +
      '九折是 percent -10，八折是 percent -20。例：“换出的都打八折”→ ' +
      '{"collectionRef":"salesExchangeOut","target":{"scope":"all"},"operation":"percent","value":-20}。',
    paramSchema: scopedDealPricesParamsSchema,
    collectionScoped: true,
  },
  setLineQuantities: {
    label: '设置本单数量',
    behavior:
      '把指定列表中 target 范围内的数量改成新值，是覆盖，不是累加。set_all 是每个规格格的数量，不是总数；' +
      '单规格和多规格商品一起改时也用它。' +
      '用户只说了多规格商品的总数、看不出每格多少时，先反问，不要自行分摊。' +
      '例：“盘点数都改成五件”→ {"collectionRef":"inventoryCheck","target":{"scope":"all"},' +
      '"quantityPlan":{"kind":"set_all","quantity":5}}。',
    paramSchema: setLineQuantitiesParamsSchema,
    collectionScoped: true,
  },
  removeLines: {
    label: '删除指定商品行',
    behavior:
      '只删除指定列表中 lineRefs 列出的行，lineRef 必须是快照中真实存在的。' +
      '用户说“只留某几款”时，先确认保留哪些行，再删除其余的行。',
    paramSchema: removeLinesParamsSchema,
    collectionScoped: true,
  },
  clearCollection: {
    label: '清空指定列表',
    behavior:
      '清空 collectionRef 指定的一个列表。退回列表和换出列表互不影响，两个都要清空就分别调用。',
    paramSchema: clearCollectionParamsSchema,
    collectionScoped: true,
  },
  configureProductLine: {
    label: '原子配置商品',
    behavior:
      '一次设定一行商品最终的规格、数量、进价、零售价和期初库存；有一项不成立就全部不改。' +
      '同一行的多项修改写在一次调用里，不要拆开。列表页用该行真实的 lineRef，新建商品页用 "draft"。' +
      '例：“加个蓝色”写作 "axisChanges":[{"op":"add","axis":"axis1","valueName":"蓝色"}]。',
    paramSchema: configureProductLineParamsSchema,
    collectionScoped: true,
  },
  changeSalePrices: {
    label: '修改本单成交价',
    behavior:
      '把 target 范围内商品的本单成交价改成指定价、加减金额或按百分比调整，从不改商品档案零售价。' +
      '例：“全部便宜五块”→ {"target":{"scope":"all"},"operation":"delta","value":-5}。',
    paramSchema: changePricesParamsSchema,
  },
  addSalesProduct: {
    label: '加销售商品',
    behavior:
      '按货号或名称把商品加入销售单。照用户说的填即可，由系统判断是准确命中、列出相似候选，还是建新商品草稿。' +
      '例：“A103 红色 L 码两件”→ {"productCode":"A103",' +
      '"matrixQuantities":[{"axis1Value":"红色","axis2Value":"L","quantity":2}]}。',
    paramSchema: addSalesProductParamsSchema,
  },
  resolveSalesCustomer: {
    label: '解析销售客户',
    behavior:
      '按姓名或电话在本机查找已有客户。有多个候选时由用户选择；没有匹配时，由用户决定新建客户还是按散客开单。',
    paramSchema: resolveSalesCustomerParamsSchema,
  },
  resolvePurchaseReturnSupplier: {
    label: '选择采购退货供应商',
    behavior:
      '按用户说的名称查找已有供应商。唯一且可靠的匹配可以直接选中，重名或近似的由用户从候选中确认。' +
      '从不新建供应商，name 只填名称，不接受供应商 ID。',
    paramSchema: resolveSupplierParamsSchema,
  },
  changeCostPrices: {
    label: '修改进价',
    aliases: ['设置进价', '批量加价', '批量减价', '全部进价'],
    behavior:
      '把当前进货列表中 target 范围内商品的进价改成指定价、加减金额或按百分比调整。' +
      '例：“进价全部加两块”→ {"target":{"scope":"all"},"operation":"delta","value":2}。',
    paramSchema: changePricesParamsSchema,
  },
  addProduct: {
    label: '加商品入列表',
    aliases: ['新建商品', '加一款', '上新款', '加货'],
    behavior:
      '按货号或名称把单规格或多规格商品加入进货列表。' +
      '例：“2001 红黑各三件，进价四十五”→ {"productCode":"2001","specMode":"multi","costPrice":45,' +
      '"matrixQuantities":[{"axis1Value":"红","quantity":3},{"axis1Value":"黑","quantity":3}]}。',
    paramSchema: addProductParamsSchema,
  },
  rematchOcrProduct: {
    label: '重新匹配识别商品并修改本行',
    behavior:
      '为 lineRef 指定的识别行重新查找已建档商品。唯一准确命中时直接采用，近似或多个结果由用户选择。' +
      '同一句里说的进价和数量一起填写，随匹配一并生效。',
    paramSchema: rematchOcrProductParamsSchema,
  },
}

/**
 * Tells whether a call to this tool is about one named list. Takes any string, so a name that came
 * from the model can be passed unchecked: an unknown one gives false and does not throw.
 */
export function screenAgentToolUsesCollection(toolName: string): boolean {
  // Comparing with true turns both a missing tool and a missing flag into false.
  return ownValue(SCREEN_AGENT_TOOLS, toolName)?.collectionScoped === true
}

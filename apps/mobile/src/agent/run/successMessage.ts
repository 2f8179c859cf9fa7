/** The short confirmation after the agent has worked, and the names under which it listens. */

import type {
  ScreenAgentOperable,
  ScreenAgentScreenId,
  ScreenAgentStep,
  ScreenAgentToolName,
} from '@corvane/shared/ai'
import { SCREEN_TARGETS, screenAgentCollectionActivationRef } from '@corvane/shared/ai'
import { ownValue } from '@corvane/shared/sync'

/**
 * Turns the step that was run last into one sentence for the user. A label that the tool brought
 * along wins; otherwise a tool gets its fixed text, and a control gets the text kept for its ref
 * or one built from its label among the operables. This text is the last resort where neither is
 * found. Apart from that, a screen id is mapped to the name under which the assistant listens
 * there.
 */
const DONE = '已完成操作'

/**
 * Keyed by the full union of tool names, so a tool added there without a text here fails to
 * compile.
 */
const TOOL_TEXTS: Readonly<Record<ScreenAgentToolName, string>> = {
  resolveTransferShop: '已选择调拨门店',
  fillTransferQuantitiesFromStock: '已按调出门店库存填写调拨数量',
  restoreInventoryCheckBookQuantities: '已将实盘数量恢复为本次账面数量',
  addExistingProduct: '已添加商品',
  changeDealPrices: '已更新本单成交价',
  setLineQuantities: '已更新商品数量',
  removeLines: '已移除所选商品',
  clearCollection: '已清空当前商品列表',
  configureProductLine: '已更新商品信息',
  changeSalePrices: '已更新本单成交价',
  addSalesProduct: '已添加商品',
  resolveSalesCustomer: '已选择客户',
  resolvePurchaseReturnSupplier: '已选择供应商',
  changeCostPrices: '已更新进价',
  addProduct: '已添加商品',
  rematchOcrProduct: '已重新匹配商品并更新本行',
}

/** Told whatever the control is called, also when it has gone from the screen. */
const TARGET_TEXTS: Readonly<Record<string, string>> = {
  'document/businessDate': '已更新单据日期',
  [screenAgentCollectionActivationRef('salesExchangeReturn')]: '已切换到退回商品',
  [screenAgentCollectionActivationRef('salesExchangeOut')]: '已切换到换出商品',
}

/**
 * Read only for steps that are neither a tool call nor a `setValue`, and only after a label was
 * found: a button that has gone from the operables gives `DONE`, even if its ref is listed here.
 */
const TAP_TEXTS: Readonly<Record<string, string>> = {
  'toolbar/ocr': '已打开拍照识别',
  'toolbar/addProduct': '已打开新建商品',
  [SCREEN_TARGETS.clearCart]: '已清空当前商品列表',
  'header/customer': '请选择客户',
  [SCREEN_TARGETS.supplier]: '请选择供应商',
  'search/openSelection': '已打开商品选择',
  'form/barcode/scan': '已打开条形码扫描',
  'form/productCode/hangtagOcr': '已打开吊牌识别',
  'form/category': '请选择商品分类',
  [SCREEN_TARGETS.save]: '已保存商品',
  'footer/confirm': '已将商品加入列表',
}

export const SCREEN_AGENT_VOICE_TARGET_LABEL = '进货助手'

const VOICE_TARGET_LABELS: Partial<Record<ScreenAgentScreenId, string>> = {
  inventoryTransfer: '调拨助手',
  inventoryCheck: '盘点助手',
  purchaseReturn: '采购退货助手',
  salesReturnExchange: '退换货助手',
  sales: '销售助手',
  salesDraft: '销售助手',
}

/**
 * The table is partial on purpose of its type: a screen without an entry takes the general label.
 */
export function screenAgentVoiceTargetLabelFor(screenId: ScreenAgentScreenId): string {
  return VOICE_TARGET_LABELS[screenId] ?? SCREEN_AGENT_VOICE_TARGET_LABEL
}

/** Of the last step; what the tool itself has said goes first. */
export function screenAgentSuccessMessage(
  step: ScreenAgentStep,
  operables: readonly Pick<ScreenAgentOperable, 'targetRef' | 'label'>[],
  flashLabel?: string,
): string {
  // A label of nothing but spaces counts as none; any other is returned untrimmed.
  if (flashLabel?.trim()) return flashLabel
  if (step.op === 'invoke') return describeTool(step.toolName, step.args)
  const { op, targetRef } = step
  // Comes before the label is looked up, so these refs need no operable, and it holds for taps and
  // set values alike.
  const known = ownValue(TARGET_TEXTS, targetRef)
  if (known) return known
  const label = operables.find((operable) => operable.targetRef === targetRef)?.label
  if (!label) return DONE
  return op === 'setValue' ? `已更新${label}` : describeTap(targetRef, label)
}

function describeTool(toolName: string, args: Readonly<Record<string, unknown>>): string {
  if (toolName === 'setLineQuantities' && args.collectionRef === 'inventoryCheck') {
    return '已更新实盘数量'
  }
  return ownValue(TOOL_TEXTS, toolName) ?? DONE
}

function describeTap(targetRef: string, label: string): string {
  const known = ownValue(TAP_TEXTS, targetRef)
  if (known) return known
  // From here the first match wins, so the order counts: a ref below `search/results/` that ends
  // in `/editDraft` is told as editing.
  if (targetRef.endsWith('/editDraft')) return '已打开商品编辑'
  if (targetRef.startsWith('search/results/')) return `已选择${label.replace(/^搜索结果：/, '')}`
  if (targetRef.endsWith('/delete')) return '已移除商品'
  if (targetRef.includes('/paymentMethod/')) return `已选择${label}`
  // "第1行 按盒" speaks of the unit from its "按" on.
  if (targetRef.includes('/unit/')) {
    // "第1行 按盒" has "按" at index 4 and gives "已切换为按盒". Without "按" the index is -1; `Math.max`
    // makes it 0 and keeps the whole label, where `slice(-1)` would leave its last character.
    return `已切换为${label.slice(Math.max(0, label.lastIndexOf('按')))}`
  }
  if (targetRef.includes('/specMode/')) {
    return `已切换为${targetRef.endsWith('/single') ? '单规格' : '多规格'}`
  }
  return `已完成：${label}`
}

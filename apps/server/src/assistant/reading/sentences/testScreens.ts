/** For tests: the screens as devices describe them, empty and with 26006套头衫 and 26005衬衫 on their lines. */

import {
  buildScreenAgentRequestPayload,
  type ScreenAgentOperable,
  type ScreenAgentScreenId,
  type ScreenAgentStep,
  type ScreenAgentToolName,
} from '@corvane/shared/ai'
import { PAYMENT_METHOD_LABELS } from '@corvane/shared/ledger'

type Line = Readonly<Record<'lineRef' | 'label', string>>

/**
 * Only listedSale is opened with these; the other screens stand empty, so a test that needs goods
 * on the list takes that one.
 */
const LINES: readonly Line[] = [
  { lineRef: 'a', label: '26006/气质格纹套头衫' },
  { lineRef: 'b', label: '26005/简约条纹翻领衬衫' },
]

function button(targetRef: string, label: string, ...aliases: string[]): ScreenAgentOperable {
  return { targetRef, type: 'button', label, aliases }
}

/**
 * Null is a field whose amount isn't there yet, as for the total; Number() makes 0 of it, but NaN
 * of a field that is missing.
 */
function field(
  targetRef: string,
  label: string,
  value: string | number | null,
  ...aliases: string[]
): ScreenAgentOperable {
  return { targetRef, type: 'input', label, value, aliases }
}

/**
 * These stand first on each screen that open builds, and the fixed day keeps what tests read from
 * it the same on every run.
 */
const DOCUMENT = [
  field('document/remark', '备注', ''),
  field('document/businessDate', '单据日期', '2026-07-18', '日期'),
  button('search/openSelection', '选多款'),
]

/**
 * The prefix differs by screen, so paid amounts are settlement/paidAmount on a sale and
 * document/paidAmount on a purchase. Each entry of PAYMENT_METHOD_LABELS becomes a button, so a
 * method added there turns up here as well.
 */
function settlement(prefix: string, paidLabel: string): readonly ScreenAgentOperable[] {
  return [
    field(`${prefix}/discount`, '优惠', 0, '抹零', '便宜'),
    field(`${prefix}/paidAmount`, paidLabel, 0, '定金'),
    field(`${prefix}/total`, '合计金额', null),
    button(`${prefix}/roundOff`, '抹零', '抹个零'),
    button(`${prefix}/payInFull`, '付清', '付清了'),
    ...Object.entries(PAYMENT_METHOD_LABELS).map(([method, label]) =>
      button(`${prefix}/paymentMethod/${method}`, label, `${label}付`),
    ),
  ]
}

interface Screen {
  readonly tools: readonly ScreenAgentToolName[]
  readonly operables?: readonly ScreenAgentOperable[]
  /**
   * Spread last in open, so a key given here wins over the one that open sets.
   */
  readonly context?: object
  /**
   * Without it neither the lines nor the context name a collection, and the context holds no
   * rights: so it is on a sale and a purchase.
   */
  readonly list?: string
}

function open(screenId: ScreenAgentScreenId, screen: Screen, lines: readonly Line[] = []) {
  const { tools, operables = [], context, list } = screen
  const productLines = lines.map((line) => ({
    ...line,
    ...(list && { collectionRef: list }),
    specMode: 'multi',
    isNewProductDraft: false,
    canRegisterSpecs: true,
    quantity: 0,
  }))
  const rights = { canEdit: true, canViewPrice: true, canViewInventory: true }
  // Rows count from 1: the second line, b, gets cart/lines/b/delete and a label that begins with
  // 删除第2行.
  const ofLines = lines.map(({ lineRef, label }, index) => ({
    ...button(`cart/lines/${lineRef}/delete`, `删除第${index + 1}行 ${label}`),
    lineRef,
  }))
  return buildScreenAgentRequestPayload(screenId, {
    context: { productLines, ...(list && { activeCollectionRef: list, ...rights }), ...context },
    operables: [...DOCUMENT, ...operables, ...ofLines],
    toolNames: [...tools],
  })
}

const SALE: Screen = {
  tools: ['changeSalePrices', 'addSalesProduct', 'resolveSalesCustomer', 'configureProductLine'],
  operables: [
    ...settlement('settlement', '实收金额'),
    button('toolbar/clearCart', '清空销售列表', '清空'),
    button('header/customer', '选择客户', '客户'),
  ],
}
const PURCHASE: Screen = {
  tools: ['changeCostPrices', 'addProduct', 'configureProductLine'],
  operables: [
    ...settlement('document', '实付'),
    button('toolbar/ocr', '拍进货单', '拍照识别'),
    button('header/supplier', '选择供应商', '供应商'),
    field('search/keyword', '搜索商品', '', '搜索'),
  ],
}
/**
 * Shared by the four screens that name a list; each adds its own tools behind these.
 */
const LIST_TOOLS: readonly ScreenAgentToolName[] = [
  'addExistingProduct',
  'setLineQuantities',
  'removeLines',
  'clearCollection',
  'configureProductLine',
]
const RETURN: Screen = {
  list: 'purchaseReturn',
  tools: [...LIST_TOOLS, 'changeDealPrices', 'resolvePurchaseReturnSupplier'],
  context: { supplierId: null, supplierLocked: false },
}
/**
 * Two lists stand here, but open marks only the returned goods as active; the two activate buttons
 * lead to either.
 */
const EXCHANGE: Screen = {
  list: 'salesExchangeReturn',
  tools: [...LIST_TOOLS, 'changeDealPrices', 'resolveSalesCustomer'],
  context: { customerId: null, customerLocked: false },
  operables: [
    button('collections/salesExchangeReturn/activate', '退回商品', '退回', '退货'),
    button('collections/salesExchangeOut/activate', '换出商品', '换出', '换货'),
    field('settlement/difference/collected', '补差价', null),
  ],
}
const STOCKTAKE: Screen = {
  list: 'inventoryCheck',
  tools: [...LIST_TOOLS, 'restoreInventoryCheckBookQuantities'],
}
const TRANSFER: Screen = {
  list: 'inventoryTransfer',
  tools: [...LIST_TOOLS, 'resolveTransferShop', 'fillTransferQuantitiesFromStock'],
  context: {
    currentShopId: 'own',
    sourceShopId: 'own',
    sourceShopName: '总店',
    targetShopId: null,
    targetShopName: null,
  },
}

/**
 * Built once when the module loads and shared by all tests that import it. `as const` doesn't
 * freeze anything at run time, so a test that needs another value must copy what it changes.
 */
export const SCREENS = {
  sale: open('sales', SALE),
  listedSale: open('sales', SALE, LINES),
  purchase: open('purchase', PURCHASE),
  purchaseReturn: open('purchaseReturn', RETURN),
  exchange: open('salesReturnExchange', EXCHANGE),
  stocktake: open('inventoryCheck', STOCKTAKE),
  transfer: open('inventoryTransfer', TRANSFER),
} as const

/** Goods say by themselves which of their values is which. */
const UNNAMED = [
  'productCode',
  'productName',
  'axis1Value',
  'axis2Value',
  'quantity',
  'identity',
  'name',
]
/** Where they stand goes without saying. */
const UNSAID = ['unit', 'specMode', 'scope', 'lineRef', 'kind', 'op', 'axis']
/**
 * Where a screen has one list its name tells nothing; the two lists of an exchange are told apart
 * in the text.
 */
const ONLY_LISTS = ['purchaseReturn', 'inventoryCheck', 'inventoryTransfer']

/** "26012 杏色 S 1 salePrice=100": a step in the words of the one who reads the test. */
export function tellStep(step: ScreenAgentStep): string {
  if (step.op === 'tap') return step.targetRef
  if (step.op === 'setValue') return `${step.targetRef}=${step.value}`
  const { toolName, args } = step
  const told = tell(args)
  // Tools that add or resolve are told by their arguments alone, so two of them with the same
  // arguments read alike. Others keep the name in front, as changeSalePrices does.
  return /^(?:add|resolve)/.test(toolName) ? told : `${toolName} ${told}`
}

function tell(value: unknown, name = ''): string {
  if (Array.isArray(value)) return value.map((each) => tell(each)).join(' ')
  // Has to come before the plain values, which would write collectionRef= in front of the list.
  if (name === 'collectionRef') return ONLY_LISTS.includes(String(value)) ? '' : String(value)
  if (typeof value !== 'object' || value === null) {
    return UNNAMED.includes(name) || name === '' ? String(value) : `${name}=${value}`
  }
  // Parts follow the order of the keys in the step, so an expected text changes when a plan builds
  // its arguments in another order.
  const told = Object.entries(value).map(([key, each]) =>
    UNSAID.includes(key) ? '' : tell(each, key),
  )
  // Drops what was left unsaid, or double spaces would remain. A quantity of 0 stays, since it is
  // the text "0" by now.
  return told.filter(Boolean).join(' ')
}

/** What a cart line shows and lets be edited in each scene, and the words and colours of its badges. */

import { ownValue } from '@corvane/shared/sync'
import type { CartLineBadge } from '../../line'
import type { CartScene } from '../../scenes'

export interface LineItemConfig {
  readonly showInventory: boolean
  /** Stock by colour and size. */
  readonly showSkuInventory: boolean
  readonly enablePriceEdit: boolean
  /** Without it the line offers neither colours and sizes nor a choice of spec mode. */
  readonly enableSkuRefinement: boolean
  readonly autoSumSkuQuantity: boolean
  readonly priceLabel: string
  readonly quantityLabel: string
  readonly showSubtotal: boolean
  readonly showImage: boolean
  readonly defaultExpanded: boolean
  /** How sure the recognition of a slip is of the line. */
  readonly showAccuracyWarning: boolean
  /**
   * nameLineFields builds the ids of the inputs from this, so a new value also needs an entry in
   * its VOICE_OWNERS.
   */
  readonly businessType: 'sales' | 'inventory_check' | 'inventoryTransfer'
  readonly showDelete: boolean
}

/**
 * The resolvers below return such parts and not a full config; whoever needs every setting has to
 * lay them over DEFAULT_UNIFIED_ITEM_CONFIG.
 */
export type LineItemOverrides = Partial<LineItemConfig>

export interface LineBadge extends CartLineBadge {
  /**
   * Read only when the type is 'data_issue'; on other badges it has no effect on the label.
   */
  readonly issueType?: string | undefined
}

export interface BadgeColors {
  readonly background: string
  readonly text: string
  readonly border: string
}

export const DEFAULT_UNIFIED_ITEM_CONFIG: LineItemConfig = {
  showInventory: true,
  showSkuInventory: false,
  enablePriceEdit: true,
  enableSkuRefinement: true,
  autoSumSkuQuantity: false,
  priceLabel: '单价',
  quantityLabel: '数量',
  showSubtotal: true,
  showImage: true,
  defaultExpanded: false,
  showAccuracyWarning: false,
  businessType: 'sales',
  showDelete: true,
}

/**
 * Shared by the five scenes that deal in prices, so a change here reaches sales, purchases,
 * returns and both sides of an exchange.
 */
const TRADE: LineItemOverrides = {
  showInventory: true,
  showSkuInventory: true,
  enablePriceEdit: true,
  showSubtotal: true,
  autoSumSkuQuantity: true,
}

/**
 * For the scenes that move or count goods without selling them: no price to edit and no subtotal.
 */
const STOCK: LineItemOverrides = {
  showInventory: true,
  showSkuInventory: true,
  enablePriceEdit: false,
  showSubtotal: false,
  autoSumSkuQuantity: false,
}

/**
 * The Record type demands an entry for each CartScene, so a new scene doesn't compile until it is
 * given one. Keys after a spread replace those of the shared part.
 */
const SCENE_CONFIGS: Readonly<Record<CartScene, LineItemOverrides>> = {
  sales: TRADE,
  purchase: { ...TRADE, quantityLabel: '进货数量' },
  purchaseReturn: TRADE,
  salesExchangeReturn: { ...TRADE, priceLabel: '退回单价' },
  salesExchangeOut: { ...TRADE, priceLabel: '换出单价' },
  inventoryCheck: {
    ...STOCK,
    quantityLabel: '实际',
    businessType: 'inventory_check',
    defaultExpanded: false,
  },
  inventoryTransfer: { ...STOCK, quantityLabel: '调拨数量', businessType: 'inventoryTransfer' },
}

/**
 * It names no labels, so those of the defaults are left to stand.
 */
const SELECTION_ROW: LineItemOverrides = {
  showInventory: true,
  enablePriceEdit: false,
  showSubtotal: false,
  showImage: true,
  showSkuInventory: false,
  showAccuracyWarning: false,
  defaultExpanded: false,
  autoSumSkuQuantity: true,
  showDelete: false,
}

/**
 * Only issues with words of their own are listed; another issue falls back to the label of
 * data_issue in BADGES.
 */
const ISSUE_LABELS: Readonly<Record<string, string>> = {
  invalid_quantity: '数量异常',
  invalid_price: '单价异常',
}

const RED: BadgeColors = { background: '#FFEBEE', text: '#C62828', border: '#EF5350' }
const GREEN: BadgeColors = { background: '#E8F5E9', text: '#2E7D32', border: '#4CAF50' }
const GREY: BadgeColors = { background: '#F5F5F5', text: '#616161', border: '#9E9E9E' }

/**
 * Keyed by the type of the badge. In data_issue the background must follow the spread of RED, or
 * the common red would replace it; text and border stay those of RED.
 */
const BADGES: Readonly<Record<string, BadgeColors & { readonly label: string }>> = {
  new_product: { label: '新产品', ...GREEN },
  new_sku: { label: '新规格', background: '#FFF3E0', text: '#E65100', border: '#FF9800' },
  restock: { label: '补货', background: '#E3F2FD', text: '#1565C0', border: '#2196F3' },
  return: { label: '退', ...RED },
  exchange: { label: '换', ...GREEN },
  data_issue: { label: '数据异常', ...RED, background: '#FFE5E5' },
  inventory_sale: { label: '库存售货', background: '#E5F2FF', text: '#007AFF', border: '#007AFF' },
}

/** What the scene sets apart from the defaults. */
export function resolveProductItemSceneConfig(
  scene: CartScene | undefined,
  overrides?: LineItemOverrides,
): LineItemOverrides {
  // Overrides come last and win over the scene. A scene that is missing or has no entry adds no
  // keys, so { showImage: false } comes back as it went in.
  return { ...ownValue(SCENE_CONFIGS, scene ?? ''), ...overrides }
}

/** A row of the product selection looks the same in every scene. */
export function resolveProductSelectionRowConfig(overrides?: LineItemOverrides): LineItemOverrides {
  return { ...SELECTION_ROW, ...overrides }
}

/**
 * The badge's own label goes first, then the words for its issue, then those for its type, and at
 * last an empty text. So a restock with the label 补 reads 补 and not 补货, and a data issue with
 * 'invalid_price' reads 单价异常. An empty label counts as none.
 */
export function getBadgeLabel({ type, label, issueType = '' }: LineBadge): string {
  const issue = type === 'data_issue' ? ownValue(ISSUE_LABELS, issueType) : undefined
  return label || issue || (ownValue(BADGES, type)?.label ?? '')
}

/**
 * Picks the three colours one by one, so that the label in the table doesn't travel along. Unknown
 * types get grey.
 */
export function getBadgeColors({ type }: LineBadge): BadgeColors {
  const { background, text, border } = ownValue(BADGES, type) ?? GREY
  return { background, text, border }
}

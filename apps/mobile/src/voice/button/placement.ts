/** Where a floating voice button may be on a screen, and where it is first shown. */

import type { ScreenAgentScreenId } from '@corvane/shared/ai'
import { findPlaceBesideColumn, VOICE_FAB_GAP, VOICE_FAB_SIZE } from '../../ui/entry/voiceFabDock'

/** Of the button: its upper left corner. */
export interface Point {
  readonly x: number
  readonly y: number
}

export interface Size {
  readonly width: number
  readonly height: number
}

export interface Rect extends Point, Size {}

export interface Insets {
  readonly top: number
  readonly right: number
  readonly bottom: number
  readonly left: number
}

/** How far the upper left corner may go. */
export interface Bounds {
  readonly minX: number
  readonly maxX: number
  readonly minY: number
  readonly maxY: number
}

export interface VoiceButtonPlace {
  readonly viewport: Size
  readonly insets: Insets
  readonly routeName?: string | undefined
  readonly buttonSize?: Size | undefined
  /** Of the bars at the bottom of the screen. 0 while nobody has measured them, like the next one. */
  readonly dockHeight?: number | undefined
  /** Of the view that the button lies in. */
  readonly hostHeight?: number | undefined
}

export interface FirstVoiceButtonPlace extends VoiceButtonPlace {
  /** In the window. */
  readonly homeRest?: Point | undefined
  readonly homeRestSource?: string | undefined
  readonly hostOrigin?: Point | undefined
  /** Of the column at the right in whose middle the bars keep room for the button. */
  readonly columnWidth?: number | undefined
}

export const GLOBAL_VOICE_BUTTON_SIZE: Size = { width: VOICE_FAB_SIZE, height: VOICE_FAB_SIZE }
export const GLOBAL_VOICE_BUTTON_LABEL = '+ 商品'
export const GLOBAL_VOICE_BUTTON_TARGET_LABEL = '语音开单'
const GLOBAL_VOICE_BUTTON_INITIAL_LIFT = 28
export const HOME_VOICE_BUTTON_ROUTE = 'Home'
export const HOME_VOICE_FAB_REST_GAP = 8
/** The entry of the home beside which the button rests. */
export const HOME_VOICE_FAB_REST_ANCHOR_ID = 'business-analysis'

const EDGE_MARGIN = 12
const TOP_MARGIN = 16
const DEFAULT_CLEARANCE = 56
const LEAST_BOTTOM_GAP = 72

/** What stands at the bottom of each screen, as long as nobody has measured it. */
const CLEARANCES: ReadonlyMap<string, number> = new Map([
  ['AiChat', 88],
  ['Sales', 132],
  ['Purchase', 132],
  ['SalesReturnExchange', 136],
  ['PurchaseReturnCreate', 120],
  ['InventoryTransferCreate', 120],
  ['CustomerCreate', 72],
  ['SupplierCreate', 72],
  ['NewArrivalsFeed', 88],
  ['ScreenAgentPurchase', 132],
  ['ScreenAgentPurchaseDraft', 72],
  ['ScreenAgentPurchaseOcr', 120],
  ['ScreenAgentSales', 132],
  ['ScreenAgentSalesDraft', 72],
  ['ScreenAgentSalesReturnExchange', 136],
  ['ScreenAgentPurchaseReturn', 120],
  ['ScreenAgentInventoryCheck', 120],
  ['ScreenAgentInventoryTransfer', 120],
])

const CENTERED_ROUTES: ReadonlySet<string | undefined> = new Set([
  'PurchaseReturnCreate',
  'SalesReturnExchange',
  'ScreenAgentPurchase',
  'ScreenAgentSales',
  'ScreenAgentSalesReturnExchange',
  'ScreenAgentPurchaseReturn',
  'ScreenAgentInventoryCheck',
  'ScreenAgentInventoryTransfer',
])

const AGENT_ROUTES: Readonly<Record<ScreenAgentScreenId, string>> = {
  purchase: 'ScreenAgentPurchase',
  purchaseDraft: 'ScreenAgentPurchaseDraft',
  purchaseOcr: 'ScreenAgentPurchaseOcr',
  sales: 'ScreenAgentSales',
  salesDraft: 'ScreenAgentSalesDraft',
  salesReturnExchange: 'ScreenAgentSalesReturnExchange',
  purchaseReturn: 'ScreenAgentPurchaseReturn',
  inventoryCheck: 'ScreenAgentInventoryCheck',
  inventoryTransfer: 'ScreenAgentInventoryTransfer',
}

/** Not a screen to navigate to: only the name under which these tables know the agent's screen. */
export function getScreenAgentFabLayoutRoute(screenId: ScreenAgentScreenId): string {
  return AGENT_ROUTES[screenId]
}

export function getGlobalVoiceButtonBounds(place: VoiceButtonPlace): Bounds {
  const { viewport, insets, routeName, buttonSize = GLOBAL_VOICE_BUTTON_SIZE } = place
  const minX = insets.left + EDGE_MARGIN
  const minY = insets.top + TOP_MARGIN
  const right = viewport.width - insets.right - buttonSize.width - EDGE_MARGIN
  return {
    minX,
    maxX: Math.max(minX, right),
    minY,
    maxY: Math.max(minY, lowestPlace(place, buttonSize, routeName)),
  }
}

export function getInitialGlobalVoiceButtonPosition(place: FirstVoiceButtonPlace): Point {
  const bounds = getGlobalVoiceButtonBounds(place)
  const { minX, maxX, maxY } = bounds
  const { routeName, homeRest, hostOrigin, viewport, columnWidth } = place
  const isOnBars = hasVoiceFabDockMeasurement(place)
  if (isOnBars && columnWidth !== undefined) {
    return { x: viewport.width - (columnWidth + GLOBAL_VOICE_BUTTON_SIZE.width) / 2, y: maxY }
  }
  const besideColumn = isOnBars ? findPlaceBesideColumn(viewport) : undefined
  if (besideColumn !== undefined) return clampInto(bounds, { x: besideColumn, y: maxY })
  if (isCenteredVoiceButtonRoute(routeName)) return { x: (minX + maxX) / 2, y: maxY }
  if (homeRest && isHomeVoiceButtonRoute(routeName) && hasMeasuredHomeVoiceFabRest(place)) {
    return clampInto(bounds, toHostLocalVoiceFabPosition(homeRest, hostOrigin))
  }
  // On measured bars there is room for it, and fields above.
  const lift = isOnBars ? 0 : GLOBAL_VOICE_BUTTON_INITIAL_LIFT
  return clampInto(bounds, { x: maxX, y: maxY - lift })
}

/** To the right of the entry, at the height of its middle. */
export function getHomeVoiceFabRestFromAnchor(
  anchor: Rect,
  buttonSize: Size = GLOBAL_VOICE_BUTTON_SIZE,
): Point {
  return {
    x: anchor.x + anchor.width + HOME_VOICE_FAB_REST_GAP,
    y: anchor.y + (anchor.height - buttonSize.height) / 2,
  }
}

function toHostLocalVoiceFabPosition(point: Point, hostOrigin: Point = { x: 0, y: 0 }): Point {
  return { x: point.x - hostOrigin.x, y: point.y - hostOrigin.y }
}

export function clampInto({ minX, maxX, minY, maxY }: Bounds, { x, y }: Point): Point {
  return { x: Math.min(Math.max(x, minX), maxX), y: Math.min(Math.max(y, minY), maxY) }
}

function isHomeVoiceButtonRoute(route: string | undefined): boolean {
  return route === HOME_VOICE_BUTTON_ROUTE
}

/** There the button stands in the middle, on the bars at the bottom, unless the screen has room beside the lines. */
function isCenteredVoiceButtonRoute(route: string | undefined): boolean {
  return CENTERED_ROUTES.has(route)
}

function hasVoiceFabDockMeasurement({
  dockHeight = 0,
  hostHeight = 0,
}: Pick<VoiceButtonPlace, 'dockHeight' | 'hostHeight'>): boolean {
  return dockHeight > 0 && hostHeight > 0
}

/** Shown earlier, it would jump to its place before the user's eyes. */
export function shouldHideVoiceButtonUntilParked(
  place: Pick<FirstVoiceButtonPlace, 'routeName' | 'dockHeight' | 'hostHeight' | 'homeRestSource'>,
): boolean {
  const { routeName, homeRestSource } = place
  if (isCenteredVoiceButtonRoute(routeName)) return !hasVoiceFabDockMeasurement(place)
  return isHomeVoiceButtonRoute(routeName) && !homeRestSource
}

function hasMeasuredHomeVoiceFabRest({
  homeRestSource,
  homeRest,
}: Pick<FirstVoiceButtonPlace, 'homeRestSource' | 'homeRest'>): boolean {
  if (homeRestSource !== HOME_VOICE_FAB_REST_ANCHOR_ID || !homeRest) return false
  return Number.isFinite(homeRest.x) && Number.isFinite(homeRest.y)
}

function lowestPlace(
  { viewport, insets, dockHeight = 0, hostHeight = 0 }: VoiceButtonPlace,
  { height }: Size,
  routeName: string | undefined,
): number {
  const aboveSystemBar = viewport.height - insets.bottom - height
  if (isHomeVoiceButtonRoute(routeName)) return aboveSystemBar - EDGE_MARGIN
  if (hasVoiceFabDockMeasurement({ dockHeight, hostHeight })) {
    return hostHeight - dockHeight - VOICE_FAB_GAP - height
  }
  const clearance = CLEARANCES.get(routeName ?? '') ?? DEFAULT_CLEARANCE
  return aboveSystemBar - Math.max(LEAST_BOTTOM_GAP, insets.bottom + clearance)
}

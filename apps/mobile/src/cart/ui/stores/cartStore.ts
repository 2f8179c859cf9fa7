/** The open carts of the shop. Every change of a cart is an operation of this store and holds at once. */

import { allCells, type SpecAxisValue } from '@corvane/shared/catalog'
import isEqual from 'fast-deep-equal'
import { create } from 'zustand'
import { getSessionUser } from '../../../services/session/authState'
import {
  type CartSceneState,
  type CartsRecord,
  createEmptyCartSceneState,
  createEmptyCartsRecord,
  normalizeCartScene,
  removeCartSceneItem,
  toCartSceneItems,
} from '../../carts'
import type { CartItem } from '../../line'
import { toggleCartItemViewUnit } from '../../packs'
import { applyPartnerQuotePatchToCartItem } from '../../pricing/partnerQuotes'
import { ALL_CART_SCENES, type CartScene } from '../../scenes'
import {
  applyProductLineSpecCommandToCartItem,
  type ProductLineSpecCommand,
  type ProductLineSpecResult,
} from '../../spec/commands'
import { setCartLineQuantity } from '../../spec/lineQuantity'
import {
  applyAddColor,
  applyAddSize,
  applyDeleteColor,
  applyDeleteSize,
  applySetItemSpecMode,
  applySetRefinementExpanded,
  applyUpdateColorName,
  applyUpdateColorTotal,
  applyUpdateSizeName,
  applyUpdateSkuQuantity,
} from '../../spec/matrixEdits'
import { writeAllocationPrices, writeLineDealPrice } from './linePrices'

/** Whose carts are open. They are kept apart by all three. */
export interface ShopContext {
  readonly tenantId: string
  readonly shopId: string
  readonly userId: string
}

/** What the document says beside its lines: partner, remark, money. Only its screen knows the fields. */
export type CartForm = Readonly<Record<string, unknown>>

/** A product that is being entered is kept like a document. */
export const FORM_NAMES = [...ALL_CART_SCENES, 'product'] as const
export type FormName = (typeof FORM_NAMES)[number]

export interface CartState {
  readonly carts: CartsRecord
  readonly forms: { readonly [Name in FormName]?: CartForm | undefined }
  /** How many documents of a scene were written, parked or replaced. */
  readonly finished: { readonly [Scene in CartScene]?: number }
  /** How often lists were emptied as a whole: with their document, or by somebody who begins anew. */
  readonly cleared: number
  /** Missing while nobody works in a shop. */
  readonly shopContext: ShopContext | undefined
  /** What the user has left open is still being read: an empty cart may not be empty. */
  readonly isRestoring: boolean
  /** A cart is being filled anew, line by line: a restart finds what was there before. */
  readonly isBeingReplaced: boolean
}

export interface CartLineCommit {
  readonly scene: CartScene
  readonly itemId: string
  /** The line as the caller has read it. */
  readonly expected?: CartItem | undefined
  /** Null removes the line. */
  readonly candidate: CartItem | null
}

/** Each takes the scene and the id of the line first. A line that has gone is not brought back. */
const lineActions = {
  /** A field that is named without a value is cleared. */
  updateItem: forLine((line, patch: Partial<CartItem>) => {
    Object.assign(line, patch, { id: line.id, scene: line.scene })
  }),
  setCartQuantity: forLine(setCartLineQuantity),
  setLineDealPrice: forLine(writeLineDealPrice),
  setAllocationPrices: forLine(writeAllocationPrices),
  updateSkuQuantity: forLine(applyUpdateSkuQuantity),
  updateColorTotal: forLine(applyUpdateColorTotal),
  addColorToItem: forLine(applyAddColor),
  addSizeToItem: forLine((line, size: SpecAxisValue, _colorId?: string) =>
    applyAddSize(line, size),
  ),
  deleteColorFromItem: forLine(applyDeleteColor),
  deleteSizeFromItem: forLine((line, _colorId: string, sizeId: string) =>
    applyDeleteSize(line, sizeId),
  ),
  updateColorNameInItem: forLine(applyUpdateColorName),
  updateSizeNameInItem: forLine((line, _colorId: string, sizeId: string, name: string) =>
    applyUpdateSizeName(line, sizeId, name),
  ),
  setItemRefinementExpanded: forLine(applySetRefinementExpanded),
  setItemSpecMode: forLine(applySetItemSpecMode),
  setItemPackPriceMode: forLine(toggleCartItemViewUnit),
  applyPartnerQuotePatch: forLine(applyPartnerQuotePatchToCartItem),
}

const sceneActions = {
  applySpecCommand(
    scene: CartScene,
    itemId: string,
    command: ProductLineSpecCommand,
  ): ProductLineSpecResult {
    const change = (line: CartItem) => applyProductLineSpecCommandToCartItem(line, command)
    return (
      editLine(scene, itemId, change) ?? {
        ok: false,
        error: { code: 'no_effect', detail: 'missing_cart_line' },
      }
    )
  },
  removeItem(scene: CartScene, itemId: string): void {
    setScene(scene, removeCartSceneItem(sceneOf(scene), itemId))
  },
  clearScene(scene: CartScene): void {
    const { carts, cleared } = useCartStore.getState()
    const emptied = { ...carts, [scene]: createEmptyCartSceneState() }
    useCartStore.setState({ carts: emptied, cleared: cleared + 1 })
  },
  /** Nothing takes the form back to its beginning. */
  setForm(name: FormName, form: CartForm | undefined): void {
    useCartStore.setState(({ forms }) => ({ forms: { ...forms, [name]: form } }))
  },
  /** Once the document is written: lines and form go in one step, and so they are stored. */
  finishScenes(...written: readonly CartScene[]): void {
    const { carts, forms, finished, cleared } = useCartStore.getState()
    const empty = Object.fromEntries(written.map((scene) => [scene, createEmptyCartSceneState()]))
    const blank = Object.fromEntries(written.map((scene) => [scene, undefined]))
    const counts = Object.fromEntries(written.map((scene) => [scene, (finished[scene] ?? 0) + 1]))
    useCartStore.setState({
      carts: { ...carts, ...empty },
      forms: { ...forms, ...blank },
      finished: { ...finished, ...counts },
      cleared: cleared + 1,
    })
  },
  /** For lines from elsewhere: an order that is copied, or the cart as it was before. */
  replaceSceneItems(scene: CartScene, lines: readonly CartItem[]): void {
    sceneActions.takeLines(scene, toCartSceneItems(normalizeCartScene(lines)))
  },
  /** For what a rule of carts has made of the lines of this one. */
  takeLines(scene: CartScene, lines: readonly CartItem[]): void {
    setScene(scene, withLines(sceneOf(scene), lines))
  },
  /** Goes through all carts in one change. */
  changeLines(change: (line: CartItem) => CartItem): void {
    const { carts } = useCartStore.getState()
    const changed: Record<CartScene, CartSceneState> = { ...carts }
    for (const scene of ALL_CART_SCENES) {
      changed[scene] = withLines(carts[scene], toCartSceneItems(carts[scene]).map(change))
    }
    const isChanged = ALL_CART_SCENES.some((scene) => changed[scene] !== carts[scene])
    if (isChanged) useCartStore.setState({ carts: changed })
  },
  /** All or nothing: false when a line has gone or is no longer what the caller expected. */
  commitLines(commits: readonly CartLineCommit[]): boolean {
    const { carts } = useCartStore.getState()
    const isCurrent = commits.every(({ scene, itemId, expected }) => {
      const line = carts[scene].byId[itemId]
      return line !== undefined && (expected === undefined || isEqual(line, expected))
    })
    if (isCurrent) useCartStore.setState({ carts: commits.reduce(commitLine, carts) })
    return isCurrent
  },
  /** Another shop, tenant or user begins with their own carts. */
  setShopContext(shopId: string, tenantId: string): void {
    const shopContext = { tenantId, shopId, userId: getSessionUser()?.id ?? '' }
    if (isEqual(shopContext, useCartStore.getState().shopContext)) return
    useCartStore.setState({ shopContext, carts: createEmptyCartsRecord(), forms: {} })
  },
  /** Somebody else may be the next to hold the device. */
  leaveShop(): void {
    useCartStore.setState({ shopContext: undefined, carts: createEmptyCartsRecord(), forms: {} })
  },
}

export type CartStore = CartState & typeof lineActions & typeof sceneActions

export const useCartStore = create<CartStore>()(() => ({
  carts: createEmptyCartsRecord(),
  forms: {},
  finished: {},
  cleared: 0,
  shopContext: undefined,
  isBeingReplaced: false,
  isRestoring: false,
  ...lineActions,
  ...sceneActions,
}))

let latestLineId: string | undefined
useCartStore.subscribe(({ carts }, { carts: before }) => {
  // A remark changes with every letter.
  if (carts === before) return
  const [changed, another] = ALL_CART_SCENES.flatMap((scene) => {
    const { byId } = before[scene]
    return toCartSceneItems(carts[scene]).filter(
      (line) =>
        line !== byId[line.id] && !isEqual(whatWasSaidOf(line), whatWasSaidOf(byId[line.id])),
    )
  })
  if (changed && !another) latestLineId = changed.id
})

function whatWasSaidOf(line: CartItem | undefined) {
  const priced = [line?.linePricing, ...allCells(line?.skuState)]
  return [line?.quantity, ...priced.map((pricing) => pricing?.entered)]
}

/** Whether it was the last to be counted or priced, by hand or by word, of all that are entered. */
export function isLatestLine({ id }: CartItem): boolean {
  return id === latestLineId
}

export function getCartSceneItems(scene: CartScene): readonly CartItem[] {
  return toCartSceneItems(sceneOf(scene))
}

/** Whether any of these carts has a line. */
export function hasGoods(
  scenes: readonly CartScene[],
  { carts } = useCartStore.getState(),
): boolean {
  return scenes.some((scene) => carts[scene].ids.length > 0)
}

/** For rules that change the line they are given; they get a copy. */
function forLine<Args extends readonly unknown[]>(
  rule: (line: CartItem, ...args: Args) => void,
): (scene: CartScene, itemId: string, ...args: Args) => void {
  return (scene, itemId, ...args) => {
    editLine(scene, itemId, (line) => rule(line, ...args))
  }
}

/** Undefined when the scene has no such line. */
function editLine<Answer>(
  scene: CartScene,
  itemId: string,
  rule: (line: CartItem) => Answer,
): Answer | undefined {
  const state = sceneOf(scene)
  const line = state.byId[itemId]
  if (!line) return undefined
  const changed = { ...line }
  const answer = rule(changed)
  if (!isEqual(changed, line)) setScene(scene, withLine(state, changed))
  return answer
}

function commitLine(carts: CartsRecord, { scene, itemId, candidate }: CartLineCommit): CartsRecord {
  const state = carts[scene]
  return {
    ...carts,
    [scene]: candidate
      ? withLine(state, { ...candidate, id: itemId, scene })
      : removeCartSceneItem(state, itemId),
  }
}

function withLine(state: CartSceneState, line: CartItem): CartSceneState {
  return { ...state, byId: { ...state.byId, [line.id]: line } }
}

/** What is as it was keeps its record, so that screens draw only what has changed. */
function withLines(before: CartSceneState, lines: readonly CartItem[]): CartSceneState {
  const kept = lines.map((line) => {
    const known = before.byId[line.id]
    return known && isEqual(known, line) ? known : line
  })
  const ids = kept.map(({ id }) => id)
  const isSameOrder = isEqual(ids, before.ids)
  if (isSameOrder && kept.every((line) => line === before.byId[line.id])) return before
  const byId = Object.fromEntries(kept.map((line) => [line.id, line]))
  return { ids: isSameOrder ? before.ids : ids, byId }
}

function sceneOf(scene: CartScene): CartSceneState {
  return useCartStore.getState().carts[scene]
}

function setScene(scene: CartScene, state: CartSceneState): void {
  const { carts } = useCartStore.getState()
  if (state !== carts[scene]) useCartStore.setState({ carts: { ...carts, [scene]: state } })
}

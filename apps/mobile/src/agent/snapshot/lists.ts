/** What the screens with lists of goods have in common for the agent: lines, remark, and the tools that work on a list. */

import {
  SCREEN_TARGETS,
  type ScreenAgentCollectionRef,
  type ScreenAgentScreenId,
} from '@corvane/shared/ai'
import { getCartSceneItems, useCartStore } from '../../cart/ui/stores/cartStore'
import type { SpokenProducts } from '../tools/productSearch'
import { registerScopedCartTools, type ScopedCartPorts } from '../tools/scopedCart'
import { productSpecContext } from '../tools/specAxes'
import { createEmptySnapshotBundle, finalizeSnapshotWithTools, type SnapshotBundle } from './bundle'
import { type DocumentDay, registerDocumentDay } from './documentDay'
import {
  cartLineControls,
  describeHeldGoods,
  describeProductLine,
  registerCartDealLineOperables,
} from './lineOperables'
import { registerStringInputField, registerTapButton } from './operables'
import { completeSnapshot, type ToolRegistry } from './toolRegistry'

/** What every screen with lists gives. */
export interface ListScreenPorts
  extends SpokenProducts,
    DocumentDay,
    Pick<ScopedCartPorts, 'configureLine'> {
  /** Otherwise the agent sees the lines and can do nothing. */
  readonly canEdit: boolean
  readonly canViewPrice: boolean
  readonly canViewInventory: boolean
  readonly remark: string
  readonly setRemark: (text: string) => void
  readonly onOpenSelection: () => void
}

/** How one of them differs. */
export interface ListScreen
  extends Pick<ScopedCartPorts, 'collections' | 'prices' | 'readAddOptions'> {
  readonly screenId: ScreenAgentScreenId
  /** The list that is shown. */
  readonly active: ScreenAgentCollectionRef
  /** Shows another of them. */
  readonly activate?: ((collection: ScreenAgentCollectionRef) => void) | undefined
  readonly remarkLabel: string
  /** For the screen's own part of the context. */
  readonly context: object
  /** Quantities tell what the shop has: they are kept from who may not see it. */
  readonly quantitiesAreStock?: boolean | undefined
  readonly registerControls?: ((bundle: SnapshotBundle) => void) | undefined
  readonly registerTools?: ((registry: ToolRegistry) => void) | undefined
}

export function buildListSnapshot(ports: ListScreenPorts, screen: ListScreen): SnapshotBundle {
  const { canEdit, canViewPrice, canViewInventory, remark } = ports
  const { screenId, collections, active, context, prices } = screen
  const lists = collections.map((ref) => ({ ref, lines: getCartSceneItems(ref) }))
  const sees = prices === 'shown' ? prices : 'hidden'
  const described = createEmptySnapshotBundle({
    activeCollectionRef: active,
    ...productSpecContext(),
    canEdit,
    canViewPrice,
    canViewInventory,
    productLines: lists.flatMap(({ ref, lines }) =>
      lines.map((line) => ({
        ...describeProductLine(line),
        // What was counted of each SKU the screen tells by itself, to those who may see it.
        ...(screen.quantitiesAreStock !== true && describeHeldGoods(line, sees)),
        collectionRef: ref,
      })),
    ),
    ...context,
  })
  const { carts } = useCartStore.getState()
  const dependencies = { carts: collections.map((ref) => revisionOf(carts[ref])), remark }
  if (!canEdit) return finalizeSnapshotWithTools(described, screenId, [], dependencies)

  const hidesQuantities = screen.quantitiesAreStock === true && !canViewInventory
  const bundle = hidesQuantities
    ? withoutNumbers(withLineControls(described, active, prices))
    : withLineControls(described, active, prices)
  const { remarkLabel } = screen
  registerStringInputField(bundle, SCREEN_TARGETS.remark, remarkLabel, remark, ports.setRemark, {
    aliases: ['备注'],
  })
  registerDocumentDay(bundle, ports)
  registerTapButton(bundle, 'search/openSelection', '选多款', ports.onOpenSelection)
  screen.registerControls?.(bundle)
  const showCollection = (collection: ScreenAgentCollectionRef) => {
    if (collection !== active) screen.activate?.(collection)
  }
  bundle.handlers.quoteGoods = async () => {
    for (const { ref } of lists) await ports.configureLine.quoteCart?.(ref)
  }
  const registerTools = (registry: ToolRegistry) => {
    registerScopedCartTools(registry, { ...ports, ...screen, showCollection })
    screen.registerTools?.(registry)
  }
  return completeSnapshot(bundle, screenId, registerTools, dependencies)
}

const revisions = new WeakMap<object, number>()
let lastRevision = 0

/** Another number after every change of a cart: to read all its cells for the id took longer than all the rest. */
function revisionOf(cart: object): number {
  const revision = revisions.get(cart) ?? ++lastRevision
  revisions.set(cart, revision)
  return revision
}

function withLineControls(
  bundle: SnapshotBundle,
  scene: ScreenAgentCollectionRef,
  prices: ListScreen['prices'],
): SnapshotBundle {
  const controls = cartLineControls(scene)
  const setPrice = prices === 'shown' ? controls.setPrice : undefined
  registerCartDealLineOperables(bundle, getCartSceneItems(scene), { ...controls, setPrice })
  return bundle
}

function withoutNumbers(bundle: SnapshotBundle): SnapshotBundle {
  const operables = bundle.operables.map((operable) =>
    typeof operable.value === 'number' ? { ...operable, value: null } : operable,
  )
  return { ...bundle, operables }
}

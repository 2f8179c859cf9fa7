/**
 * Keeps open carts on the device, so that a purchase that took an hour to type is there after a restart. Each
 * user finds their own in each shop.
 */

import { parseStoredJson } from '@corvane/shared/records'
import { z } from 'zod'
import { reconcilePersistedSalesDraftCarts } from '../../../documents/write/salesDraft/restore'
import { createLogger } from '../../../log/logger'
import type { watchAppState } from '../../../platform/appState'
import type { KeyValueStore } from '../../../platform/keyValue'
import { authEvents } from '../../../services/session/authEvents'
import {
  type CartSceneState,
  type CartsRecord,
  createEmptyCartSceneState,
  createEmptyCartsRecord,
  normalizeCartScene,
  toCartSceneItems,
} from '../../carts'
import type { CartItem } from '../../line'
import { ALL_CART_SCENES, type CartScene } from '../../scenes'
import { type CartState, type ShopContext, useCartStore } from './cartStore'

const KEY_PREFIX = 'open-cart:'
const QUIET_MS = 300

const lineSchema = z.object({
  id: z.string(),
  productBusinessId: z.string(),
  productCode: z.string(),
  specMode: z.enum(['single', 'multi']),
  quantity: z.number(),
})
const sceneSchema = z.object({
  ids: z.array(z.string()),
  byId: z.record(
    z.string(),
    z.custom<CartItem>((line) => lineSchema.safeParse(line).success),
  ),
})

const log = createLogger('KeptCarts')

/** The answer ends it. */
export function keepCarts(storage: KeyValueStore, watch: typeof watchAppState): () => void {
  /** What storage has of the open carts; missing while that is being read. */
  let kept: CartsRecord | undefined
  let timer: ReturnType<typeof setTimeout> | undefined

  const save = ({ carts, shopContext }: CartState) => {
    clearTimeout(timer)
    if (!kept || !shopContext) return
    const before = kept
    kept = carts
    for (const scene of ALL_CART_SCENES) {
      if (carts[scene] !== before[scene])
        writeCart(storage, keyOf(shopContext, scene), carts[scene])
    }
  }

  const restore = async (shopContext: ShopContext | undefined) => {
    kept = undefined
    if (!shopContext) return
    const atFirst = useCartStore.getState().carts
    const found = await readCarts(storage, shopContext)
    const now = useCartStore.getState()
    if (now.shopContext !== shopContext) return
    kept = found
    // What the user has begun meanwhile stays.
    const carts = ALL_CART_SCENES.map((scene) => {
      const isUntouched = now.carts[scene] === atFirst[scene]
      return [scene, isUntouched ? found[scene] : now.carts[scene]] as const
    })
    useCartStore.setState({ carts: { ...found, ...Object.fromEntries(carts) } })
  }

  const stops = [
    useCartStore.subscribe((state, before) => {
      if (state.shopContext !== before.shopContext) {
        save(before)
        void restore(state.shopContext)
      } else if (hasEmptiedCart(state.carts, before.carts)) save(state)
      else if (state.carts !== before.carts) {
        clearTimeout(timer)
        timer = setTimeout(() => save(useCartStore.getState()), QUIET_MS)
      }
    }),
    watch((state) => {
      if (state === 'background') save(useCartStore.getState())
    }),
    authEvents.on('accessRevoked', () => void removeAllCarts(storage)),
  ]
  void restore(useCartStore.getState().shopContext)
  return () => {
    clearTimeout(timer)
    for (const stop of stops) stop()
  }
}

/** Written at once: a restart must not bring back the lines of a document that has been submitted. */
function hasEmptiedCart(carts: CartsRecord, before: CartsRecord): boolean {
  return ALL_CART_SCENES.some(
    (scene) => carts[scene].ids.length === 0 && before[scene].ids.length > 0,
  )
}

function keyOf({ tenantId, shopId, userId }: ShopContext, scene: CartScene): string {
  return `${KEY_PREFIX}${tenantId}:${shopId}:${userId}:${scene}`
}

function writeCart(storage: KeyValueStore, key: string, cart: CartSceneState): void {
  const isWritten =
    cart.ids.length === 0 ? storage.remove(key) : storage.set(key, JSON.stringify(cart))
  isWritten.catch((error: unknown) => log.warn('A cart could not be stored', error))
}

async function readCarts(storage: KeyValueStore, context: ShopContext): Promise<CartsRecord> {
  const scenes = await Promise.all(
    ALL_CART_SCENES.map(async (scene) => [scene, await readCart(storage, context, scene)] as const),
  )
  return { ...createEmptyCartsRecord(), ...Object.fromEntries(scenes) }
}

/** One that can't be read is given up: the others still can. */
async function readCart(
  storage: KeyValueStore,
  context: ShopContext,
  scene: CartScene,
): Promise<CartSceneState> {
  try {
    const text = await storage.get(keyOf(context, scene))
    if (text === null) return createEmptyCartSceneState()
    const stored = sceneSchema.parse(parseStoredJson(text))
    const carts = { ...createEmptyCartsRecord(), [scene]: stored }
    const lines = toCartSceneItems(reconcilePersistedSalesDraftCarts(carts)[scene])
    return normalizeCartScene(lines.map((line) => ({ ...line, scene })))
  } catch (error) {
    log.error('A stored cart can’t be read', { scene, error })
    return createEmptyCartSceneState()
  }
}

async function removeAllCarts(storage: KeyValueStore): Promise<void> {
  try {
    await storage.removeMany(await storage.listKeys(KEY_PREFIX))
  } catch (error) {
    log.error('Stored carts could not be removed', error)
  }
}

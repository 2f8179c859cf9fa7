/**
 * Keeps open carts on the device, so that a purchase that took an hour to type is there after a restart. Each
 * user finds their own in each shop. Every line is stored by itself: a cart of 200 has megabytes.
 */

import type { Database } from '@nozbe/watermelondb'
import { z } from 'zod'
import { readLastingValues, removeLastingValues } from '../../../database/objectLayer/lastingValues'
import { createLogger } from '../../../log/logger'
import type { watchAppState } from '../../../platform/appState'
import { authEvents } from '../../../services/session/authEvents'
import {
  type CartSceneState,
  type CartsRecord,
  createEmptyCartsRecord,
  normalizeCartScene,
  toCartSceneItems,
} from '../../carts'
import type { CartItem } from '../../line'
import { reconcilePersistedSalesDraftCarts } from '../../salesDraft/restore'
import { ALL_CART_SCENES, type CartScene } from '../../scenes'
import { finalizeOpenEditors } from '../edit/inlineEdits'
import {
  type CartForm,
  type CartState,
  FORM_NAMES,
  type FormName,
  type ShopContext,
  useCartStore,
} from './cartStore'
import { createValueWriter, type Journal, type StoredValue } from './valueWriter'
import {
  findWrittenLineIds,
  KEPT_CARTS_PREFIX,
  keptCartKey,
  keptCartsPrefix,
  noteKey,
} from './writtenCarts'

type KeptCarts = Pick<CartState, 'carts' | 'forms'>

const QUIET_MS = 300

const idsSchema = z.array(z.string())
const formSchema = z.record(z.string(), z.unknown()).optional().catch(undefined)
const lineSchema = z.object({
  id: z.string(),
  productBusinessId: z.string(),
  productCode: z.string(),
  specMode: z.enum(['single', 'multi']),
  quantity: z.number(),
})

const log = createLogger('KeptCarts')

/** The answer ends it. */
export function keepCarts(
  database: Database,
  watch: typeof watchAppState,
  journal: Journal,
): () => void {
  const writer = createValueWriter(database, journal)
  /** What is stored of the open carts; missing while that is being read. */
  let kept: KeptCarts | undefined
  let timer: ReturnType<typeof setTimeout> | undefined

  const save = ({ carts, forms, shopContext, isBeingReplaced }: CartState) => {
    clearTimeout(timer)
    if (!kept || !shopContext || isBeingReplaced) return
    const before = kept
    kept = { carts, forms }
    const values = [
      ...ALL_CART_SCENES.flatMap((scene) =>
        findChanges(keptCartKey(shopContext, scene), before.carts[scene], carts[scene]),
      ),
      ...FORM_NAMES.filter((name) => forms[name] !== before.forms[name]).map(
        (name) => [formKey(shopContext, name), forms[name]] as const,
      ),
    ]
    if (values.length > 0) writer.write(values)
  }

  const restore = async (shopContext: ShopContext | undefined) => {
    kept = undefined
    useCartStore.setState({ isRestoring: shopContext !== undefined })
    if (!shopContext) return
    await writer.isReady
    const found = await readCarts(database, shopContext)
    const now = useCartStore.getState()
    if (now.shopContext !== shopContext) return
    kept = found
    // What the user has begun meanwhile stays.
    const begun = ALL_CART_SCENES.filter(
      (scene) => now.carts[scene].ids.length > 0 || now.forms[scene],
    )
    const carts = Object.fromEntries(begun.map((scene) => [scene, now.carts[scene]]))
    const forms = Object.fromEntries(begun.map((scene) => [scene, now.forms[scene]]))
    useCartStore.setState({
      carts: { ...found.carts, ...carts },
      forms: { ...found.forms, ...forms },
      isRestoring: false,
    })
  }

  const stops = [
    useCartStore.subscribe((state, before) => {
      if (state.shopContext !== before.shopContext) {
        save(before)
        void restore(state.shopContext)
      } else if (state.isBeingReplaced && !before.isBeingReplaced) save(before)
      else if (before.isBeingReplaced || hasOtherLines(state.carts, before.carts)) save(state)
      else if (state.carts !== before.carts || state.forms !== before.forms) {
        clearTimeout(timer)
        timer = setTimeout(() => save(useCartStore.getState()), QUIET_MS)
      }
    }),
    watch((state) => {
      if (state !== 'background') return
      finalizeOpenEditors()
      save(useCartStore.getState())
      writer.secure()
    }),
    authEvents.on('accessRevoked', () => {
      const removed = [removeLastingValues(database, KEPT_CARTS_PREFIX), writer.forget()]
      Promise.all(removed).catch((error: unknown) =>
        log.error('Stored carts could not be removed', error),
      )
    }),
  ]
  void restore(useCartStore.getState().shopContext)
  return () => {
    clearTimeout(timer)
    for (const stop of stops) stop()
  }
}

/** Stored at once: a line that was scanned is there, and one that was sold is not. */
function hasOtherLines(carts: CartsRecord, before: CartsRecord): boolean {
  return ALL_CART_SCENES.some((scene) => carts[scene].ids !== before[scene].ids)
}

function findChanges(key: string, before: CartSceneState, cart: CartSceneState): StoredValue[] {
  if (cart === before) return []
  const changed = toCartSceneItems(cart).filter((line) => line !== before.byId[line.id])
  const gone = before.ids.filter((id) => !Object.hasOwn(cart.byId, id))
  return [
    [key, cart.ids.length > 0 ? cart.ids : undefined],
    ...changed.map((line) => [`${key}:${line.id}`, line] as const),
    ...gone.map((id) => [`${key}:${id}`, undefined] as const),
  ]
}

async function readCarts(database: Database, context: ShopContext): Promise<KeptCarts> {
  const reading = readLastingValues(database, keptCartsPrefix(context))
  const stored = await reading.catch((error: unknown) => {
    log.error('The stored carts can’t be read', error)
    return new Map<string, unknown>()
  })
  const restore = (scene: CartScene) => restoreCart(database, stored, context, scene)
  const scenes = await Promise.all(
    ALL_CART_SCENES.map(async (scene) => [scene, await restore(scene)] as const),
  )
  const carts = Object.fromEntries(scenes.map(([scene, { cart }]) => [scene, cart]))
  const forms = Object.fromEntries(scenes.map(([scene, { form }]) => [scene, form]))
  const product = formSchema.parse(stored.get(formKey(context, 'product')))
  return { carts: { ...createEmptyCartsRecord(), ...carts }, forms: { ...forms, product } }
}

/** What can't be read is given up: the other lines and carts still can. */
async function restoreCart(
  database: Database,
  stored: ReadonlyMap<string, unknown>,
  context: ShopContext,
  scene: CartScene,
): Promise<{ readonly cart: CartSceneState; readonly form?: CartForm | undefined }> {
  const key = keptCartKey(context, scene)
  const empty = createEmptyCartsRecord()
  try {
    const ids = idsSchema.optional().parse(stored.get(key)) ?? []
    const note = stored.get(noteKey(context, scene))
    const written = await findWrittenLineIds(database, note, context, scene)
    if (ids.some((id) => written.has(id))) return { cart: empty[scene] }
    const values = ids.map((id) => stored.get(`${key}:${id}`))
    const lines = values.filter(isLine).map((line) => ({ ...line, scene }))
    const byId = Object.fromEntries(lines.map((line) => [line.id, line]))
    const carts = reconcilePersistedSalesDraftCarts({ ...empty, [scene]: { ids, byId } })
    const cart = normalizeCartScene(toCartSceneItems(carts[scene]))
    return { cart, form: formSchema.parse(stored.get(formKey(context, scene))) }
  } catch (error) {
    log.error('A stored cart can’t be read', { scene, error })
    return { cart: empty[scene] }
  }
}

function formKey(context: ShopContext, name: FormName): string {
  return `${keptCartsPrefix(context)}${name}:form`
}

function isLine(value: unknown): value is CartItem {
  return lineSchema.safeParse(value).success
}

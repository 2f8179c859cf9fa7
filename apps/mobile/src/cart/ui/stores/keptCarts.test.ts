import { afterAll, beforeEach, expect, it, vi } from 'vitest'
import { readLastingValues, writeLastingValues } from '../../../database/objectLayer/lastingValues'
import { wipeDatabase } from '../../../database/objectLayer/wipe'
import { openTestDatabase, storeRows } from '../../../database/testDatabase'
import type { ApplicationState } from '../../../platform/appState'
import { authEvents } from '../../../services/session/authEvents'
import { setSessionUser } from '../../../services/session/authState'
import { bindAllUserScopedStores } from '../../../services/session/userScopedStores'
import { announceMergedRow } from '../../../services/sync/intents/repair/mergedRows'
import { clerk } from '../../../services/testDevice'
import { salesDraftLine } from '../../salesDraft/testDrafts'
import { lineOf } from '../../testLines'
import { createInlineEditController, InlineEdit } from '../edit/inlineEdits'
import { getCartSceneItems, useCartStore } from './cartStore'
import { connectCarts } from './connectCarts'
import { keepCarts } from './keptCarts'
import { noteCarts } from './writtenCarts'

const database = await openTestDatabase()
const store = useCartStore.getState()
let tell: (state: ApplicationState) => void = () => {}
const journal = new Map<string, string>()
const start = () =>
  keepCarts(
    database,
    (listener) => {
      tell = listener
      return () => {}
    },
    {
      get: async (key) => journal.get(key) ?? null,
      set: async (key, text) => void journal.set(key, text),
      remove: async (key) => void journal.delete(key),
    },
  )

connectCarts()
let stop = start()

beforeEach(() => vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }))
afterAll(() => vi.useRealTimers())

/** The database answers in turn: first what there is, then the order it was written as, then the lines. */
async function settle(): Promise<void> {
  await vi.advanceTimersByTimeAsync(300)
  for (let turn = 0; turn < 5; turn += 1) await readLastingValues(database, 'any')
}

async function signIn(id: string, shopId = 'west'): Promise<void> {
  setSessionUser({ ...clerk, id, shopId, token: 'token' })
  bindAllUserScopedStores(id)
  store.setShopContext(shopId, clerk.tenantId)
  await settle()
}

function signOut(): void {
  setSessionUser(undefined)
  bindAllUserScopedStores(undefined)
}

/** The process dies: nothing is written any more, and the memory is empty. */
async function restart(id: string): Promise<void> {
  stop()
  store.leaveShop()
  stop = start()
  await signIn(id)
}

const idsIn = (scene: Parameters<typeof getCartSceneItems>[0]) =>
  getCartSceneItems(scene).map(({ id }) => id)

it('gives each user their own carts in each shop, also after a restart', async () => {
  await signIn('li')
  const lines = [lineOf({ id: 'a' }), salesDraftLine({ id: 'draft', sold: { '红/S': 2 } })]
  store.replaceSceneItems('sales', lines)
  await settle()
  store.replaceSceneItems('purchase', [lineOf({ id: 'b', scene: 'purchase' })])
  const before = useCartStore.getState().carts
  tell('background')
  await restart('li')
  expect(JSON.stringify(useCartStore.getState().carts)).toBe(JSON.stringify(before))

  store.setCartQuantity('sales', 'a', 7)
  signOut()
  expect(idsIn('sales')).toEqual([])
  await signIn('wang')
  expect(idsIn('sales')).toEqual([])
  signOut()
  await signIn('li', 'east')
  expect(idsIn('sales')).toEqual([])
  await signIn('li')
  expect(getCartSceneItems('sales')[0]).toMatchObject({ id: 'a', quantity: 7 })
})

it('never brings back the lines of a document that has been submitted', async () => {
  await signIn('li')
  store.replaceSceneItems('sales', [lineOf({ id: 'sold' })])
  await settle()
  store.clearScene('sales')
  await restart('li')
  expect(idsIn('sales')).toEqual([])
})

it('keeps what is begun while the carts are still being read, and the other carts too', async () => {
  await signIn('li')
  store.replaceSceneItems('sales', [lineOf({ id: 'old' })])
  store.replaceSceneItems('purchase', [lineOf({ id: 'bought', scene: 'purchase' })])
  await settle()
  signOut()
  const isIn = signIn('li')
  store.takeLines('sales', [lineOf({ id: 'new' })])
  await isIn
  expect([idsIn('sales'), idsIn('purchase')]).toEqual([['new'], ['bought']])
})

it('outlives the emptying for another user and a line that can’t be read, not a lost account', async () => {
  const key = `cart:${clerk.tenantId}:west:li:sales`
  await signIn('li')
  store.replaceSceneItems('sales', [lineOf({ id: 'a' }), lineOf({ id: 'b' })])
  await settle()
  signOut()
  await wipeDatabase(database)
  await writeLastingValues(database, [[`${key}:a`, { id: 'a' }]])
  await signIn('li')
  expect(idsIn('sales')).toEqual(['b'])
  signOut()
  authEvents.emit('accessRevoked')
  await settle()
  expect([...(await readLastingValues(database, key))]).toEqual([])
})

it('keeps whom the goods are for with them, under the id that the server has given meanwhile', async () => {
  await signIn('li')
  store.replaceSceneItems('sales', [lineOf({ id: 'a' })])
  store.setForm('sales', { selectedCustomer: { id: 'new', name: '王姐' }, discount: '5' })
  store.setForm('product', { supplierId: 'new' })
  announceMergedRow({ table: 'customers', localId: 'new', serverId: 'old' })
  await settle()
  await restart('li')
  const { forms } = useCartStore.getState()
  expect(forms.product).toEqual({ supplierId: 'old' })
  expect(forms.sales).toEqual({ selectedCustomer: { id: 'old', name: '王姐' }, discount: '5' })
})

it('does not sell a cart again whose order was written when the application ended', async () => {
  await signIn('li')
  const begin = async (id: string, billNo: string) => {
    store.replaceSceneItems('sales', [lineOf({ id })])
    store.setForm('sales', { remark: id })
    await settle()
    await noteCarts(database, { billNo }, ['sales'])
  }
  await begin('unsold', 'SO-1')
  await restart('li')
  expect(idsIn('sales')).toEqual(['unsold'])

  await begin('sold', 'SO-2')
  const order = { tenant_id: clerk.tenantId, bill_no: 'SO-2', is_latest: true }
  await storeRows(database, { sales_orders: [order] })
  await restart('li')
  expect([idsIn('sales'), useCartStore.getState().forms.sales]).toEqual([[], undefined])

  store.replaceSceneItems('sales', [lineOf({ id: 'parked' })])
  await settle()
  await noteCarts(database, { parkedOrderId: 'D1' }, ['sales'])
  await storeRows(database, { sales_drafts: [{ tenant_id: clerk.tenantId, id: 'D1' }] })
  await restart('li')
  expect(idsIn('sales')).toEqual([])

  // The next cart is another one, whatever was noted.
  store.replaceSceneItems('sales', [lineOf({ id: 'next' })])
  await settle()
  await restart('li')
  expect(idsIn('sales')).toEqual(['next'])
})

it('finds what a page that was closed could not store any more, and what still stood in a field', async () => {
  await signIn('li')
  store.replaceSceneItems('sales', [lineOf({ id: 'typed', quantity: 1 })])
  await settle()
  const quantity = new InlineEdit()
  quantity.commit = (text) => {
    store.setCartQuantity('sales', 'typed', Number(text))
    return true
  }
  const leave = createInlineEditController().register(quantity)
  quantity.type('8')
  // The database never gets to it.
  const write = vi.spyOn(database.adapter, 'unsafeExecute').mockReturnValue(new Promise(() => {}))
  tell('background')
  write.mockRestore()
  leave()
  await restart('li')
  expect(getCartSceneItems('sales')[0]).toMatchObject({ id: 'typed', quantity: 8 })
  expect(journal.size).toBe(0)
})

it('finds the old cart when the application ends while another is being loaded, and the new one after', async () => {
  await signIn('li')
  store.replaceSceneItems('sales', [lineOf({ id: 'old' })])
  await settle()
  const load = (id: string) => {
    useCartStore.setState({ isBeingReplaced: true })
    store.replaceSceneItems('sales', [lineOf({ id })])
  }
  load('half')
  await settle()
  useCartStore.setState({ shopContext: undefined, isBeingReplaced: false })
  await restart('li')
  expect(idsIn('sales')).toEqual(['old'])
  load('new')
  useCartStore.setState({ isBeingReplaced: false })
  await restart('li')
  expect(idsIn('sales')).toEqual(['new'])
})

import { readFile } from 'node:fs/promises'
import { generateId } from '@corvane/shared/catalog'
import { API_ENDPOINTS } from '@corvane/shared/records'
import { PUSH_LIMIT, type SyncPushRequest, type SyncRecord } from '@corvane/shared/sync'
import type { Measurement } from '../../../../tools/bench'
import type { Caller } from '../accounts/caller'
import { makeTemporaryPlace } from '../database/temporaryPlace'
import {
  type BenchServer,
  createDevice,
  openBusinesses,
  type Seller,
  startBenchServer,
} from './benchDevices'
import { makeCustomer, makeLargeCheck, makeRow, pushOf } from './testRows'

const GUESSERS = 300
const GUESSES = 3

/** How long a shop waits for its pulls while somebody else keeps the server busy. */
export async function measure(): Promise<readonly Measurement[]> {
  const place = await makeTemporaryPlace()
  const [shop, other] = await openBusinesses(place, ['13800000001', '13800000002'])
  if (!shop || !other) throw new Error('Two businesses were wanted')
  const server = await startBenchServer(place)
  const results = [
    {
      what: `seconds that a pull waits while ${GUESSERS} strangers guess passwords`,
      value: await findSlowestPull(server, shop, () => guessPasswords(server)),
      wanted: 1,
    },
  ]
  for (const [what, makePush] of PUSHES) {
    const body = JSON.stringify(makePush(other))
    results.push({
      what: `seconds that a pull waits while another shop pushes ${what}`,
      value: await findSlowestPull(server, shop, () => push(server, other, body)),
      wanted: 1,
    })
  }
  results.push({
    what: 'megabytes that the server has taken for it',
    value: await readPeakMemory(server),
    wanted: 700,
  })
  await server.stop()
  await place.remove()
  return results
}

async function findSlowestPull(
  { url }: BenchServer,
  shop: Seller,
  keepBusy: () => Promise<unknown>,
): Promise<number> {
  let isBusy = true
  const busy = keepBusy().finally(() => {
    isBusy = false
  })
  let slowest = 0
  while (isBusy) {
    const start = performance.now()
    // A new device each time: the first pull is the one that is compressed.
    await createDevice(url, shop).pull()
    slowest = Math.max(slowest, (performance.now() - start) / 1000)
  }
  await busy
  return slowest
}

async function guessPasswords({ url }: BenchServer): Promise<void> {
  const headers = { 'content-type': 'application/json' }
  const guess = async (number: number) => {
    const body = JSON.stringify({ username: String(13_700_000_000 + number), password: 'guess' })
    for (let guesses = 0; guesses < GUESSES; guesses += 1) {
      await fetch(`${url}${API_ENDPOINTS.AUTH}/login`, { method: 'POST', headers, body })
    }
  }
  await Promise.all(Array.from({ length: GUESSERS }, (_, number) => guess(number)))
}

async function push({ url }: BenchServer, { token }: Seller, body: string): Promise<void> {
  const headers = { 'content-type': 'application/json', authorization: `Bearer ${token}` }
  const answer = await fetch(url + API_ENDPOINTS.SYNC.PUSH, { method: 'POST', headers, body })
  if (!answer.ok) throw new Error(`The push was answered with ${answer.status}`)
  await answer.arrayBuffer()
}

const RENAMED_COLOURS = 60_000
const REMOVED_PRODUCTS = 25_000
const CATEGORIES = 70_000

/** What honest shops send at most, and what only somebody sends who wants to keep the others waiting. */
const PUSHES: readonly (readonly [string, (seller: Seller) => SyncPushRequest])[] = [
  [
    'as many customers as it may',
    ({ caller }) =>
      pushOf({
        customers: makeMostCustomers(caller),
      }),
  ],
  ['the stocktake of 10,000 SKUs', ({ caller }) => pushOf(makeLargeCheck(caller, 10_000))],
  [
    `${RENAMED_COLOURS} renamed colours`,
    () =>
      pushOf({}, { colors: Array.from({ length: RENAMED_COLOURS }, () => ({ id: generateId() })) }),
  ],
  [
    `${REMOVED_PRODUCTS} removed products with their stocktake`,
    () => {
      const removed = Array.from({ length: REMOVED_PRODUCTS }, generateId)
      const lines = removed.map((productBusinessId) => ({
        id: generateId(),
        billNo: 'IC1',
        productBusinessId,
      }))
      return pushOf({ inventory_check_details: lines }, {}, { products: removed })
    },
  ],
  [
    `${CATEGORIES} categories, each below the next`,
    ({ caller }) =>
      pushOf({
        product_categories: Array.from({ length: CATEGORIES }, (_, place) =>
          makeRow(caller, { id: `${place}`, name: `${place}`, parentId: `${place + 1}` }),
        ),
      }),
  ],
]

/** As many as fit into one push. */
function makeMostCustomers(caller: Caller): readonly SyncRecord[] {
  const makeOne = (place: number) => makeCustomer(caller, { phone: String(13_700_000_000 + place) })
  const most = Math.floor(PUSH_LIMIT / (Buffer.byteLength(JSON.stringify(makeOne(0))) + 1)) - 1
  return Array.from({ length: most }, (_, place) => makeOne(place))
}

async function readPeakMemory({ processId }: BenchServer): Promise<number> {
  const status = await readFile(`/proc/${processId}/status`, 'utf8')
  return Number(/VmHWM:\s+(\d+)/.exec(status)?.[1]) / 1024
}

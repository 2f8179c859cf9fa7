import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { setTimeout } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { generateId } from '@corvane/shared/catalog'
import { API_ENDPOINTS } from '@corvane/shared/records'
import { syncPullAnswerSchema, syncPushAnswerSchema } from '@corvane/shared/sync'
import { z } from 'zod'
import type { Measurement } from '../../../../tools/bench'
import type { Caller } from '../accounts/caller'
import { createBusiness } from '../accounts/newBusiness'
import { openSession } from '../accounts/sessions'
import { migrate } from '../database/migrate'
import { migrations } from '../database/migrations'
import { type DatabasePlace, openDatabase } from '../database/openDatabase'
import { addSyncedTables } from '../database/syncedTables'
import { makeTemporaryPlace } from '../database/temporaryPlace'
import { makeCaller, makeSale, pushOf } from './testRows'

const DEVICES = 50
const DURATION = 60_000

/**
 * All devices of a business sell and synchronise without a pause. A PostgreSQL server, where there is one for
 * tests, is shared by two servers of ours.
 */
export async function measure(): Promise<readonly Measurement[]> {
  const place = await makeTemporaryPlace()
  const { caller, token, goods } = await openBusiness(place)
  const servers = (place.databaseUrl ? [place, place] : [place]).map(startServer)
  const urls = await Promise.all(servers.map(readUrl))
  const devices = Array.from({ length: DEVICES }, (_, number) =>
    createDevice(urls[number % urls.length] ?? '', token, { caller, goods }),
  )

  const end = Date.now() + DURATION
  const healthChecks: number[] = []
  await Promise.all([
    ...devices.map(async (device) => {
      while (Date.now() < end) await device.sync()
    }),
    ...urls.map(async (url) => {
      while (Date.now() < end) healthChecks.push(await askForHealth(url))
    }),
  ])
  // What was sold last reaches the others with their next pull.
  for (const device of devices) await device.pull()
  for (const server of servers) {
    server.kill()
    await once(server, 'exit')
  }
  await place.remove()

  const sold = devices.flatMap((device) => device.sold)
  const lost = devices.flatMap(({ held }) => sold.filter((id) => !held.has(id)))
  const seconds = devices.flatMap((device) => device.seconds)
  const details = `${sold.length} rows written, ${seconds.length} times synchronised`
  return [
    { what: `rows lost on ${DEVICES} devices in a minute`, value: lost.length, wanted: 0, details },
    { what: 'seconds for the slowest synchronisation', value: Math.max(...seconds), wanted: 5 },
    {
      what: 'seconds until the server says that it is there',
      value: Math.max(...healthChecks),
      // Then devices take themselves for offline.
      wanted: 1.5,
    },
  ]
}

/** What a new business has to sell, and the customer without a name. */
interface Goods {
  readonly customerId?: string
  readonly skuBusinessId?: string
  readonly productBusinessId?: string
}

interface Seller {
  readonly caller: Caller
  readonly goods: Goods
}

async function openBusiness(place: DatabasePlace) {
  const database = await openDatabase(place)
  await migrate(database, migrations)
  await database.transaction(addSyncedTables)
  const owner = { name: '王芳', phone: '13800000001' }
  const business = await createBusiness(database, { name: '芳芳服饰', shopName: '芳芳', owner })
  if (!business) throw new Error('An empty database has room for a business')
  const token = await openSession(database, business.ownerId)
  const [goods = {}] = await database.query<Goods>(
    `select c.id as "customerId", s.business_id as "skuBusinessId",
       s.product_business_id as "productBusinessId" from customers c, product_skus s`,
  )
  await database.close()
  return { token, goods, caller: makeCaller({ ...business, userId: business.ownerId }) }
}

/** In a process of its own, as the devices are elsewhere too. */
function startServer({ dataFolder, databaseUrl = '' }: DatabasePlace): ChildProcess {
  const main = fileURLToPath(new URL('../main.ts', import.meta.url))
  const settings = { CORVANE_PORT: '0', CORVANE_DATA: dataFolder, DATABASE_URL: databaseUrl }
  return spawn(process.execPath, ['--import', 'tsx', main], {
    env: { ...process.env, ...settings },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
}

async function readUrl({ stdout }: ChildProcess): Promise<string> {
  if (!stdout) throw new Error('The server says nothing')
  const [message] = await once(stdout, 'data')
  return /http:\S+/.exec(String(message))?.[0] ?? ''
}

async function askForHealth(url: string): Promise<number> {
  await setTimeout(500)
  const start = performance.now()
  const { ok } = await fetch(`${url}/health`)
  return ok ? (performance.now() - start) / 1000 : Number.POSITIVE_INFINITY
}

function createDevice(url: string, token: string, { caller, goods }: Seller) {
  const held = new Set<string>()
  const sold: string[] = []
  const seconds: number[] = []
  let lastPulledAt: number | null = null

  async function sync(): Promise<void> {
    const start = performance.now()
    if (lastPulledAt !== null) await sell(lastPulledAt)
    await pull()
    seconds.push((performance.now() - start) / 1000)
  }

  async function sell(pulledAt: number): Promise<void> {
    const sale = makeSale(caller, { ...goods, billNo: `SO-${generateId()}`, paid: 200 })
    await push(sale, pulledAt)
    sold.push(...Object.values(sale).flatMap((rows) => rows.map(({ id }) => id)))
    // Now and then the answer gets lost, and the device sends everything again.
    if (seconds.length % 10 === 0) await push(sale, pulledAt)
  }

  async function push(sale: ReturnType<typeof makeSale>, pulledAt: number): Promise<void> {
    const body = { ...pushOf(sale), lastPulledAt: pulledAt }
    const answer = syncPushAnswerSchema.parse(await ask(API_ENDPOINTS.SYNC.PUSH, body))
    if (answer.conflicts.length > 0) throw new Error('A sale was refused')
  }

  async function pull(): Promise<void> {
    let cursor: string | null = null
    do {
      const body = { schemaVersion: 20, lastPulledAt, cursor }
      const page = syncPullAnswerSchema.parse(await ask(API_ENDPOINTS.SYNC.PULL, body))
      for (const { updated } of Object.values(page.changes)) {
        for (const { id } of updated) held.add(id)
      }
      cursor = page.cursor
      if (cursor === null) lastPulledAt = page.until
    } while (cursor !== null)
  }

  async function ask(path: string, body: object): Promise<unknown> {
    const answer = await fetch(url + path, {
      method: 'POST',
      headers: { 'content-type': 'application/json', authorization: `Bearer ${token}` },
      body: JSON.stringify(body),
    })
    return successSchema.parse(await answer.json()).data
  }

  return { sync, pull, held, sold, seconds }
}

const successSchema = z.object({ success: z.literal(true), data: z.unknown() })

/** For measurements: a server in a process of its own, and devices that reach it over HTTP. */

import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { fileURLToPath } from 'node:url'
import { generateId } from '@corvane/shared/catalog'
import { API_ENDPOINTS } from '@corvane/shared/records'
import { syncPullAnswerSchema, syncPushAnswerSchema } from '@corvane/shared/sync'
import { z } from 'zod'
import type { Caller } from '../accounts/caller'
import { createBusiness } from '../accounts/newBusiness'
import { openSession } from '../accounts/sessions'
import type { Database } from '../database/database'
import { migrate } from '../database/migrate'
import { type DatabasePlace, openDatabase } from '../database/openDatabase'
import { makeCaller, makeSale, pushOf, type RowsByTable } from './testRows'

/** Somebody signed in, with what their new business has to sell and the customer without a name. */
export interface Seller {
  readonly token: string
  readonly caller: Caller
  readonly goods: Goods
}

/**
 * The fields are optional because a business without a matching customer and product yields no
 * row.
 */
interface Goods {
  readonly customerId?: string
  readonly skuBusinessId?: string
  readonly productBusinessId?: string
}

/**
 * Has to finish before a server is started on the same place: it brings the tables up to date,
 * fills them and closes the database again. The businesses are made one after another, in the
 * order of the phones.
 */
export async function openBusinesses(
  place: DatabasePlace,
  phones: readonly string[],
): Promise<readonly Seller[]> {
  const database = await openDatabase(place)
  await migrate(database)
  const sellers: Seller[] = []
  for (const phone of phones) sellers.push(await openBusiness(database, phone))
  await database.close()
  return sellers
}

async function openBusiness(database: Database, phone: string): Promise<Seller> {
  const owner = { name: '王芳', phone }
  const business = await createBusiness(database, { name: '芳芳服饰', shopName: '芳芳', owner })
  if (!business) throw new Error('An empty database has room for a business')
  const token = await openSession(database, business.ownerId)
  // The join pairs customers with the goods of the same tenant, and the first pair is enough for a
  // sale.
  const [goods = {}] = await database.query<Goods>(
    `select c.id as "customerId", s.business_id as "skuBusinessId",
       s.product_business_id as "productBusinessId"
     from customers c join product_skus s on s.tenant_id = c.tenant_id where c.tenant_id = $1`,
    [business.tenantId],
  )
  return { token, goods, caller: makeCaller({ ...business, userId: business.ownerId }) }
}

export interface BenchServer {
  readonly url: string
  readonly processId: number
  stop(): Promise<void>
}

/** In a process of its own, as the devices are elsewhere too. */
export async function startBenchServer({
  dataFolder,
  databaseUrl = '',
}: DatabasePlace): Promise<BenchServer> {
  const main = fileURLToPath(new URL('../main.ts', import.meta.url))
  // With port 0 the system picks a free one, so the address is known only from what the server
  // prints. These settings are spread last and win over the same names in the environment.
  const settings = { CORVANE_PORT: '0', CORVANE_DATA: dataFolder, DATABASE_URL: databaseUrl }
  const server = spawn(process.execPath, ['--import', 'tsx', main], {
    env: { ...process.env, ...settings },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  // Waits for the first output, which has to contain the address. Errors go straight to the
  // terminal, as stderr is inherited.
  const [message] = await once(server.stdout, 'data')
  return {
    url: /http:\S+/.exec(String(message))?.[0] ?? '',
    processId: Number(server.pid),
    // Resolves once the process is gone, not when the signal is sent. The exit is reported in a
    // later turn, so listening after the kill doesn't miss it.
    stop: async () => {
      server.kill()
      await once(server, 'exit')
    },
  }
}

/**
 * A fresh bill number for each call keeps the sales of many devices apart.
 */
export function makeSaleOf({ caller, goods }: Seller): RowsByTable {
  return makeSale(caller, { ...goods, billNo: `SO-${generateId()}`, paid: 200 })
}

/**
 * Keeps a device's state between calls: the ids it has pulled, the ids it has sold, how long each
 * finished sync took, and the time from which the next pull goes on. The collections are handed
 * out themselves, so a caller sees them grow.
 */
export function createDevice(url: string, seller: Seller) {
  const held = new Set<string>()
  const sold: string[] = []
  const seconds: number[] = []
  let lastPulledAt: number | null = null

  async function sync(): Promise<void> {
    const start = performance.now()
    // A device that hasn't pulled yet has no time to send with a push, so its first sync only
    // pulls.
    if (lastPulledAt !== null) await sell(lastPulledAt)
    await pull()
    seconds.push((performance.now() - start) / 1000)
  }

  // The ids are noted after the first push has succeeded, and a repeat sends the same rows without
  // noting them again. A sync counts once it is over: with nine finished the sale goes out once,
  // with ten it goes out twice.
  async function sell(pulledAt: number): Promise<void> {
    const sale = makeSaleOf(seller)
    await push(sale, pulledAt)
    sold.push(...Object.values(sale).flatMap((rows) => rows.map(({ id }) => id)))
    // Now and then the answer gets lost, and the device sends everything again.
    if (seconds.length % 10 === 0) await push(sale, pulledAt)
  }

  // The default time serves callers that push without having pulled. A conflict ends the
  // measurement with an error, as a refused row would make the figures worthless.
  async function push(rows: RowsByTable, pulledAt = 1): Promise<void> {
    const body = { ...pushOf(rows), lastPulledAt: pulledAt }
    const answer = syncPushAnswerSchema.parse(await ask(API_ENDPOINTS.SYNC.PUSH, body))
    if (answer.conflicts.length > 0) throw new Error('Rows were refused')
  }

  // Pages are fetched until the cursor is null. The starting time stays the same throughout and
  // moves on with the last page alone, so a pull that fails halfway begins again from the old
  // time. Rows that come twice do no harm, as held is a set.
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
      headers: { 'content-type': 'application/json', authorization: `Bearer ${seller.token}` },
      body: JSON.stringify(body),
    })
    // An answer that doesn't report success fails to parse and throws, so the HTTP status needs no
    // check of its own.
    return successSchema.parse(await answer.json()).data
  }

  return { sync, push, pull, held, sold, seconds }
}

/**
 * Stands below its use, which is fine because ask reads it when called, after the module has
 * loaded.
 */
const successSchema = z.object({ success: z.literal(true), data: z.unknown() })

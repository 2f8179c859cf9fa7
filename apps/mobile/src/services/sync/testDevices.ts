/** For tests: devices of one shop around the real server. */

import {
  DEFAULT_SKU_IDENTIFIERS,
  generateId,
  UNCATEGORIZED_CATEGORY_NAME,
} from '@corvane/shared/catalog'
import { API_ENDPOINTS, keysToSnakePlain, REQUEST_HEADERS } from '@corvane/shared/records'
import {
  isSyncTable,
  type SyncPullReason,
  type SyncPushRequest,
  syncPullRequestSchema,
  syncPushRequestSchema,
} from '@corvane/shared/sync'
import type { Database, RawRecord } from '@nozbe/watermelondb'
import { sanitizedRaw } from '@nozbe/watermelondb/RawRecord'
import type { Caller } from '../../../../server/src/accounts/caller'
import { insertRows } from '../../../../server/src/accounts/sharedRows'
import { UNFOUNDED } from '../../../../server/src/sync/documents/unfoundedRows'
import { TAKEN } from '../../../../server/src/sync/documents/wrongMoney'
import { pullChanges } from '../../../../server/src/sync/pull/pull'
import { storeInParts } from '../../../../server/src/sync/storeInParts'
import type { TestDatabase } from '../../../../server/src/sync/testDatabase'
import { pushChanges } from '../../../../server/src/sync/testPush'
import {
  makeCaller,
  makeCustomer,
  makeProduct,
  makeRow,
  makeSku,
  pushOf,
} from '../../../../server/src/sync/testRows'
import { createMissingIndexes } from '../../database/heldIndexes'
import { migrations } from '../../database/migrations'
import { MOBILE_MODEL_CLASSES } from '../../database/models'
import { openDatabase } from '../../database/openDatabase'
import { schema } from '../../database/schema'
import type { OpenSqlite } from '../../platform/sqlite/connection'
import { openNodeSqlite } from '../../platform/sqlite/nodeSqlite'
import { buildHttpError } from '../network/apiError'
import { createSyncApiClient, type SyncHttpRequest } from './apiClient'
import type { SoldGoods } from './orders/testOrders'
import { sellIn, type TestShop } from './orders/testRows'
import { SyncManager } from './syncManager'

/** What the network does to one request; by default it arrives and its answer comes back. */
export type Network = (deliver: () => Promise<unknown>, url: string) => Promise<unknown>

export interface TestDevice {
  readonly database: Database
  readonly caller: Caller
  readonly sync: (options?: SyncAttempt) => Promise<void>
}

export interface SyncAttempt {
  readonly reason?: SyncPullReason
  readonly network?: Network
  readonly signal?: AbortSignal
  readonly onRowsStored?: (rows: number) => void
  readonly onPulled?: () => void
}

export interface StockedShop extends TestShop {
  /** A customer, a shirt and its one SKU. */
  readonly goods: SoldGoods
}

/** A shop that the server knows, with something to sell, somebody to sell it to and somebody to buy it from. */
export async function openShop({ database: server }: TestDatabase): Promise<StockedShop> {
  const owner = makeCaller()
  const { tenantId, shopId, userId } = owner
  const customer = makeCustomer(owner)
  const supplier = makeRow(owner, { name: '广州制衣', phone: '' })
  const product = makeProduct(owner, { code: 'A1' })
  const sku = makeSku(owner, product)
  const partners = { customers: [customer], suppliers: [supplier] }
  const rows = { ...partners, products: [product], product_skus: [sku] }
  await pushChanges(server, owner, pushOf(rows))
  const goods = {
    customerId: customer.id,
    productBusinessId: String(product.businessId),
    skuBusinessId: String(sku.businessId),
  }
  return { tenantId, shopId, userId, goods }
}

/** What the server gives every business, and every product refers to. */
export async function addFirstRecords(
  server: TestDatabase,
  shop: TestShop,
  shopIds: readonly string[],
): Promise<void> {
  const owner = makeCaller(shop)
  const named = (name: string) => [makeRow(owner, { name })]
  const words = {
    product_categories: named(UNCATEGORIZED_CATEGORY_NAME),
    colors: named(DEFAULT_SKU_IDENTIFIERS.COLOR_NAME),
    sizes: named(DEFAULT_SKU_IDENTIFIERS.SIZE_NAME),
  }
  await server.push(owner, pushOf(words))
  const shops = shopIds.map((id) => ({
    id,
    name: id,
    is_default: false,
    is_headquarters: false,
    status: 'active',
  }))
  await insertRows(server.database, shop.tenantId, 'shops', shops)
}

/** Others may send the work of those who are or were of the business. */
export async function employ(
  { database }: TestDatabase,
  { tenantId, shopId, userId, permissions }: Caller,
): Promise<void> {
  const id = generateId()
  const rights = JSON.stringify(permissions)
  await insertRows(database, tenantId, 'roles', [
    { id, name: '', permissions: rights, is_system: false },
  ])
  await insertRows(database, tenantId, 'user_shops', [
    { user_id: userId, shop_id: shopId, role_id: id, is_default: true },
  ])
}

export interface DeviceOptions {
  /** Asked with each request: an owner may have changed them. */
  readonly permissions?: readonly string[] | (() => readonly string[])
  /** Where the clerk may work, with the same rights; only here unless given. */
  readonly shopIds?: readonly string[]
  /** A clerk who has worked on the device before. */
  readonly userId?: string
  /** A file, for a device that is started again. */
  readonly name?: string
  readonly openSqlite?: OpenSqlite
  /** The server's own unless given. */
  readonly pageSize?: number | undefined
}

/** Far fewer than the server's own, so that many pushes are cut. */
const ROWS_PER_PART = 10

/** A device in the shop, with a clerk of its own. */
export async function openDevice(
  server: TestDatabase,
  shop: TestShop,
  {
    permissions = ['*'],
    shopIds = [shop.shopId],
    userId = generateId(),
    name = ':memory:',
    openSqlite = openNodeSqlite,
    pageSize,
  }: DeviceOptions = {},
): Promise<TestDevice> {
  const modelClasses = MOBILE_MODEL_CLASSES
  const database = await openDatabase({ name, schema, migrations, modelClasses, openSqlite })
  // As at every start of the application.
  await createMissingIndexes(database, console)
  const readCaller = () => {
    const present = typeof permissions === 'function' ? permissions() : permissions
    const permissionsByShop = Object.fromEntries(shopIds.map((shopId) => [shopId, present]))
    return makeCaller({ ...shop, userId, permissions: present, permissionsByShop })
  }
  sellIn(database, { ...shop, userId })
  let network: Network = (deliver) => deliver()
  const send = ({ url, body, headers }: SyncHttpRequest) =>
    network(() => answer(url, body, headers[REQUEST_HEADERS.shopId]), url)

  /** As it arrives over HTTP. */
  async function answer(url: string, body: unknown, shopId = shop.shopId): Promise<unknown> {
    if (!shopIds.includes(shopId)) throw buildHttpError(403, { code: 'AUTH_UNAUTHORIZED' })
    const request: object = JSON.parse(JSON.stringify(body))
    const caller = { ...readCaller(), shopId }
    const { database: stored } = server
    const data =
      url === API_ENDPOINTS.SYNC.PULL
        ? await pullChanges(stored, caller, syncPullRequestSchema.parse({ ...request, pageSize }))
        : await push(caller, syncPushRequestSchema.parse(request))
    if (!data) throw Object.assign(new Error('refused'), { code: 'E_SYNC_INVALID_PULL_CURSOR' })
    return JSON.parse(JSON.stringify({ success: true, data }))
  }

  async function push(caller: Caller, { changes, ...request }: SyncPushRequest) {
    const answer = await storeInParts(changes, ROWS_PER_PART, (part) =>
      pushChanges(server.database, caller, { ...request, changes: part }),
    )
    // Whatever a clerk's rights, the device has written the rows as they have to be.
    const { conflicts } = answer
    const forged = [UNFOUNDED.message, TAKEN.message]
    const taken = conflicts.find((one) => 'message' in one && forged.includes(`${one.message}`))
    if (taken) throw new Error(`Taken for forged: ${JSON.stringify(taken)}`)
    return answer
  }

  const manager = new SyncManager(database, createSyncApiClient(send))
  return {
    database,
    caller: readCaller(),
    sync: (attempt = {}) => {
      network = attempt.network ?? ((deliver) => deliver())
      const { reason = 'manual', signal = new AbortController().signal } = attempt
      const { onRowsStored, onPulled } = attempt
      return manager.sync({
        reason,
        signal,
        sessionToken: 'token',
        userId,
        onRowsStored,
        onPulled,
      })
    },
  }
}

/** Where the device and the server disagree once nothing is left to send. */
export async function findDifferences(
  server: TestDatabase,
  { database, caller }: TestDevice,
): Promise<readonly string[]> {
  const tables = Object.keys(database.schema.tables)
    .filter(isSyncTable)
    .filter((table) => table !== 'tenants')
  const differences = await Promise.all(
    tables.map(async (table) => {
      const { schema: tableSchema } = database.get(table)
      const stored = (await server.readTable(caller, table)).filter(isLive)
      const expected = stored.map((row) => sanitizedRaw(keysToSnakePlain(row), tableSchema))
      const own = (await database.get(table).query().fetch()).map(({ _raw }) => _raw).filter(isLive)
      return compareRows(table, expected, own)
    }),
  )
  return differences.flat()
}

function compareRows(
  table: string,
  expected: readonly RawRecord[],
  own: readonly RawRecord[],
): readonly string[] {
  const ids = new Set([...expected, ...own].map(({ id }) => id))
  const textOf = (rows: readonly RawRecord[], id: string) => {
    const row = rows.find((one) => one.id === id)
    return JSON.stringify({ ...row, _status: '', _changed: '', last_modified: 0 })
  }
  return [...ids]
    .filter((id) => textOf(expected, id) !== textOf(own, id))
    .map((id) => `${table}: server ${textOf(expected, id)}, device ${textOf(own, id)}`)
}

/** A first pull leaves deleted rows out. */
function isLive(row: object): boolean {
  return !Reflect.get(row, 'isDeleted') && !Reflect.get(row, 'is_deleted')
}

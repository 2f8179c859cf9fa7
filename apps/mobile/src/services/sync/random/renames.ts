/** For tests: colours, sizes, packs and codes change by chance while two tills have open carts. Each sells what it showed. */

import { allCells, filledCells, type SkuAllocation } from '@corvane/shared/catalog'
import { type Database, Q } from '@nozbe/watermelondb'
import { afterAll, beforeAll, expect, it, onTestFailed } from 'vitest'
import {
  openTestDatabase as openServer,
  type TestDatabase,
} from '../../../../../server/src/sync/testDatabase'
import type { CartItem } from '../../../cart/line'
import type { CartScene } from '../../../cart/scenes'
import { recordsOf } from '../../../database/models'
import { latest } from '../../../database/queries/versionedRows'
import { masterDataQuery } from '../../../screens/settings/masterData'
import { followIds } from '../intents/repair/followIds'
import { onMergedRow } from '../intents/repair/mergedRows'
import {
  changeGoods,
  createGoods,
  findProduct,
  pickGoods,
  removeWord,
  renameWord,
  shelfOf,
  submit,
  typeGoods,
} from '../orders/testGoods'
import { addFirstRecords, openDevice, openShop, type TestDevice } from '../testDevices'
import { expectAgreement } from '../testOutcome'
import { type Chance, createChance, pickShared, type Shares } from './chance'
import { beginWorld, endWorld, passTime } from './world'

interface OpenCart {
  readonly scene: CartScene
  readonly line: CartItem
}

interface Till {
  readonly device: TestDevice
  readonly database: Database
  readonly chance: Chance
  carts: readonly OpenCart[]
}

type Deed = (till: Till) => Promise<unknown>

const ACTIONS = 40
const CODE = 'K1'
const WORDS = { color: ['红', '玫红', '枣红', '绿'], size: ['S', 'M', 'L'] } as const
const SCENES = ['sales', 'sales', 'purchase', 'inventoryCheck'] as const

const DEEDS: Shares<Deed> = [
  [4, pick],
  [4, checkOut],
  [2, type],
  [3, rename],
  [1, remove],
  [1, resizePack],
  [3, synchronize],
]

/** To search on: another file that asks for more seeds. */
export function testRenames(first: number, last: number): void {
  let server: TestDatabase

  beforeAll(async () => {
    server = await openServer()
  })
  afterAll(async () => {
    endWorld()
    await server.close()
  })

  const seeds = Array.from({ length: last - first + 1 }, (_, index) => first + index)
  it.each(seeds)('seed %i', async (seed) => {
    beginWorld(seed)
    const diary: string[] = []
    onTestFailed(() => console.log(diary.join('\n')))
    const tills = await openTills(server, createChance(seed))
    const close = onMergedRow(({ localId, serverId }) => {
      const ids = new Map([[localId, serverId]])
      for (const till of tills) till.carts = followIds(till.carts, ids)
    })
    await work(tills, diary)
    close()
    await expectAgreement(server, ...tills.map(({ device }) => device))
    for (const { device } of tills) await expectSoundShelf(device.database)
  })
}

async function openTills(server: TestDatabase, chance: Chance): Promise<readonly Till[]> {
  const shop = await openShop(server)
  await addFirstRecords(server, shop, [shop.shopId])
  const a = await openDevice(server, shop)
  await a.sync()
  await createGoods(a.database, CODE, { '红/S': 5, '玫红/S': 5, '玫红/M': 5 })
  await a.sync()
  const b = await openDevice(server, shop)
  await b.sync()
  return [a, b].map((device) => ({ device, database: device.database, chance, carts: [] }))
}

async function work(tills: readonly Till[], diary: string[]): Promise<void> {
  for (let action = 0; action < ACTIONS; action++) {
    passTime(1)
    const till = tills[0]?.chance.pick(tills)
    if (!till) return
    const deed = pickShared(till.chance, DEEDS)
    diary.push(`${tills.indexOf(till)} ${deed.name}`)
    await attempt(deed, till)
  }
  // Each has to see what became of the other's work.
  for (const { device } of [...tills, ...tills, ...tills]) await device.sync()
}

/** What the application refuses, it says in Chinese. */
async function attempt(deed: Deed, till: Till): Promise<void> {
  try {
    await deed(till)
  } catch (error) {
    if (!(error instanceof Error && /\p{Script=Han}/u.test(error.message))) throw error
  }
}

async function pick(till: Till): Promise<void> {
  const { database, chance } = till
  const scene = chance.pick(SCENES) ?? 'sales'
  const empty = await pickGoods(database, scene, CODE, {})
  const cell = chance.pick(allCells(empty.skuState))
  if (!cell) return
  const pieces = { [`${cell.colorName}/${cell.sizeName}`]: 1 + chance.below(3) }
  const line = await pickGoods(database, scene, CODE, pieces)
  till.carts = [...till.carts, { scene, line }]
}

async function checkOut(till: Till): Promise<void> {
  const [cart, ...others] = till.carts
  if (!cart) return
  till.carts = others
  const billNo = await submit(till.database, cart.scene, cart.line)
  const moved = await readMoved(till.database, billNo)
  for (const cell of cart.scene === 'inventoryCheck' ? [] : filledCells(cart.line.skuState)) {
    const isSold = await Promise.all(moved.map((sku) => isSame(till, sku, cell)))
    if (!isSold.includes(true)) {
      throw new Error(`${cell.colorId}/${cell.sizeId} was shown, ${JSON.stringify(moved)} written`)
    }
  }
}

interface Specs {
  readonly colorId: string | null
  readonly sizeId: string | null
}

async function readMoved(database: Database, billNo: string): Promise<readonly Specs[]> {
  const movements = await recordsOf(database, 'stock_movements')
    .query(Q.where('reference_no', billNo))
    .fetch()
  const ids = movements.map(({ skuBusinessId }) => skuBusinessId)
  const skus = await latest(database, 'product_skus', Q.where('business_id', Q.oneOf(ids))).fetch()
  return skus.map(({ colorId, sizeId }) => ({ colorId, sizeId }))
}

async function isSame(till: Till, sku: Specs, cell: SkuAllocation): Promise<boolean> {
  return (
    (await isSameWord(till, 'colors', sku.colorId, cell.colorId)) &&
    (await isSameWord(till, 'sizes', sku.sizeId, cell.sizeId))
  )
}

/** A product keeps the colour that was removed and made again. */
async function isSameWord(
  { database }: Till,
  table: 'colors' | 'sizes',
  written: string | null,
  shown: string,
): Promise<boolean> {
  if (written === shown) return true
  const words = await recordsOf(database, table)
    .query(Q.where('id', Q.oneOf([written ?? '', shown])))
    .fetch()
  const [one, other] = words
  return one !== undefined && one.name === other?.name
}

async function type({ database, chance }: Till): Promise<void> {
  const scene = chance.pick(['sales', 'purchase'] as const) ?? 'sales'
  const cell = `${chance.pick(WORDS.color)}/${chance.pick(WORDS.size)}`
  await submit(
    database,
    scene,
    await typeGoods(database, scene, CODE, { [cell]: 1 + chance.below(3) }),
  )
}

function synchronize({ device }: Till): Promise<void> {
  return device.sync()
}

async function pickWord({ database, device, chance }: Till) {
  const kind = chance.pick(['color', 'color', 'size'] as const) ?? 'color'
  const words = await masterDataQuery(database, kind, device.caller.tenantId).fetch()
  const names = words.map(({ name }) => name).sort()
  return { kind, from: chance.pick(names) ?? '', to: chance.pick(WORDS[kind]) ?? '' }
}

async function rename(till: Till): Promise<void> {
  const { kind, from, to } = await pickWord(till)
  await renameWord(till.database, kind, from, to)
}

async function remove(till: Till): Promise<void> {
  const { kind, from } = await pickWord(till)
  await removeWord(till.database, kind, from)
}

async function resizePack({ database, chance }: Till): Promise<void> {
  const packConversion = chance.below(3)
    ? { packUnitName: '手', packRatio: 2 + chance.below(5) }
    : null
  await changeGoods(database, CODE, { packConversion })
}

/** No colour and size twice, and none that a new device wouldn't get. */
async function expectSoundShelf(database: Database): Promise<void> {
  const ofProduct = Q.where('product_business_id', await findProduct(database, CODE))
  const skus = await latest(database, 'product_skus', ofProduct).fetch()
  const specs = skus.map(({ colorId, sizeId }) => `${colorId}/${sizeId}`)
  expect(new Set(specs).size).toBe(specs.length)
  const cells = Object.keys(await shelfOf(database, CODE))
  expect(cells).toHaveLength(specs.length)
  expect(cells.filter((cell) => /[(?]/.test(cell))).toEqual([])
}

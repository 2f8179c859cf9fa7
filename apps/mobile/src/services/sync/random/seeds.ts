/** For tests: whatever clerks, networks and failing batteries do, in the end all agree, and the books are sound. */

import { cpSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { generateId } from '@corvane/shared/catalog'
import { ALL_PERMISSIONS, SYSTEM_ROLE_PERMISSIONS } from '@corvane/shared/records'
import { logger } from '@nozbe/watermelondb/utils/common'
import { afterAll, beforeAll, expect, it, onTestFailed } from 'vitest'
import {
  openTestDatabase as openServer,
  type TestDatabase,
} from '../../../../../server/src/sync/testDatabase'
import { PROJECTION_BUILDERS } from '../../../database/projections/engine/builders'
import { readWorkSetAside, takeUpWorkSetAside } from '../../session/workSetAside/workSetAside'
import { unsentRows } from '../orders/testOrders'
import { addFirstRecords, employ, findDifferences, openShop, type TestDevice } from '../testDevices'
import { findFaults, readBooks } from './books'
import { createChance } from './chance'
import { act, keepBackup, putBackupBack, type Shift } from './deeds'
import { findDifferentFigures } from './figures'
import { openTill } from './till'
import { createWitness, type Witness } from './witness'
import { beginWorld, endWorld, passTime } from './world'

const ACTIONS = 30
/** Of which the last works in the second shop. */
const CLERKS = [['*'], SYSTEM_ROLE_PERMISSIONS.salesperson, ['*']]
/** May write everything, and void neither sales nor purchases, stocktakes or transfers. */
const WITHOUT_VOIDING = ALL_PERMISSIONS.filter((permission) => !permission.endsWith('.void'))

/** To run one again: `npx vitest run --project apps sync/random -t 'seed 17$'` */
export function testSeeds(first: number, last: number): void {
  let server: TestDatabase
  let folder: string

  beforeAll(async () => {
    // It warns of the writes that a dead application has left waiting.
    logger.silence()
    folder = mkdtempSync(join(tmpdir(), 'corvane-random-'))
    server = await openServer()
    const empty = await openTill(server, await openShop(server), { name: join(folder, 'empty') })
    await empty.close()
  })
  afterAll(async () => {
    endWorld()
    await server.close()
    rmSync(folder, { recursive: true })
  })

  const seeds = Array.from({ length: last - first + 1 }, (_, index) => first + index)
  it.each(seeds)('seed %i', async (seed) => {
    beginWorld(seed)
    const shift = await beginShift(server, folder, seed)
    onTestFailed(() => console.log(shift.diary.join('\n')))
    const witness = createWitness()
    // Every shop is put back to a backup, and every other one once more.
    await work(shift, witness, 1 + (seed % 2))
    await expectAgreement(shift, witness)
    witness.close()
    for (const till of shift.tills) await till.close()
  })
}

async function beginShift(server: TestDatabase, folder: string, seed: number): Promise<Shift> {
  const chance = createChance(seed)
  const shop = await openShop(server)
  const shopIds = [shop.shopId, generateId()]
  await addFirstRecords(server, shop, shopIds)
  const tills = await Promise.all(
    CLERKS.map((rights, place) => {
      const permissions = place === 2 && seed % 2 === 0 ? WITHOUT_VOIDING : rights
      const name = join(folder, generateId())
      // Faster than to create all tables once more.
      cpSync(join(folder, 'empty'), name)
      const shopId = shopIds[Math.max(0, place - 1)] ?? shop.shopId
      const pageSize = chance.pick([undefined, 7, 40])
      return openTill(server, { ...shop, shopId }, { name, permissions, pageSize, shopIds })
    }),
  )
  // Owners send again what their clerks may not any more.
  for (const till of tills) await employ(server, till.device().caller)
  return { server, tills, chance, shopIds, backups: [], diary: [] }
}

async function work(shift: Shift, witness: Witness, restorations: number): Promise<void> {
  const { tills, chance, diary } = shift
  for (const till of tills) await till.synchronize()
  const backedUpAt = chance.below(ACTIONS / 2)
  const putBackAt = Array.from(
    { length: restorations },
    () => ACTIONS / 2 + chance.below(ACTIONS / 2),
  )
  diary.push(`The server is backed up before ${backedUpAt} and put back before ${putBackAt}`)
  for (let action = 0; action < ACTIONS; action++) {
    passTime(7)
    if (action === backedUpAt) await keepBackup(shift)
    if (putBackAt.includes(action)) await putBackupBack(shift)
    await act(shift)
    for (const till of tills) await witness.note(till.device().database)
  }
  // Each has to see what became of the others' work.
  for (const till of [...tills, ...tills]) await till.synchronize()
  await sendWorkSetAside(shift)
}

/** Where clerks may not send what they have written, an owner signs in. */
async function sendWorkSetAside({ tills, diary }: Shift): Promise<void> {
  for (const till of tills) {
    const left = await readWorkSetAside(till.device().database)
    if (left.length === 0) continue
    diary.push(`An owner sends what was left on ${tills.indexOf(till)}`)
    till.setRights(['*'])
    for (const work of left) await takeUpWorkSetAside(till.device().database, work)
    for (const each of [till, ...tills, ...tills]) await each.synchronize()
  }
}

async function expectAgreement({ server, tills }: Shift, witness: Witness): Promise<void> {
  for (const till of tills) {
    const device = till.device()
    expect(await unsentRows(device.database)).toEqual([])
    expect(await findDifferences(server, device)).toEqual([])
    expect(await findWrongProjections(device)).toEqual([])
    expect(await findDifferentFigures(server, device)).toEqual([])
  }
  const [till] = tills
  if (!till) return
  const books = await readBooks(server, till.device().caller)
  expect(findFaults(books, witness.removed)).toEqual([])
  const databases = tills.map((one) => one.device().database)
  expect(await witness.findUntold(books, databases)).toEqual([])
}

async function findWrongProjections({ database, caller }: TestDevice): Promise<readonly string[]> {
  const wrong: string[] = []
  for (const kind of ['inventory', 'partnerAccount'] as const) {
    const isWrong = await PROJECTION_BUILDERS[kind].differsFromLedger(database, caller.tenantId)
    if (isWrong) wrong.push(kind)
  }
  return wrong
}

/*
 * Checks that a crash at any step leaves neither half a sale nor figures that contradict the
 * ledgers. A shop is filled once into a database file; each round works on a copy of it in a
 * process that may take only so many steps, then opens the same copy and the same key-value texts
 * in a process without that limit. The figures are compared with the ledgers right after the
 * restart and again once the projections are ready. Each round allows one step more, until the
 * work gets through alive.
 */
import { cpSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Database } from '@nozbe/watermelondb'
import { logger } from '@nozbe/watermelondb/utils/common'
import { afterEach, beforeAll, beforeEach, expect, it } from 'vitest'
import { type MortalProcess, startMortalProcess } from '../../mortalSqlite'
import { openTestDatabase } from '../../testDatabase'
import { createProjectionHintStore } from '../hints'
import { setUpProjections } from './engine'
import { invalidateProjection } from './invalidate'
import { createProjectionService } from './service'
import { commit, commitLarge, fillShop, readFigures, readLedgers, sell, TENANT } from './testShop'

// It warns of the writes that a dead application has left waiting.
beforeAll(() => logger.silence())

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'corvane-crash-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

/**
 * Outlives the process that uses it: the next process gets the same map of texts, so hints written
 * before a crash are still there after it.
 */
interface Storage {
  readonly texts: Map<string, string>
  isUnreadable: boolean
}

/** The application on this device: its database file and its key-value storage. */
async function startApplication(
  { openSqlite, takeStep }: MortalProcess,
  file: string,
  storage: Storage,
): Promise<Database> {
  const database = await openTestDatabase(join(folder, file), openSqlite)
  const hints = createProjectionHintStore({
    storage: {
      async get(key) {
        await takeStep()
        if (storage.isUnreadable) throw new Error('unreadable')
        return storage.texts.get(key) ?? null
      },
      async set(key, text) {
        // The step comes before the change, so a death here leaves the stored text as it was.
        await takeStep()
        storage.texts.set(key, text)
      },
      async remove(key) {
        await takeStep()
        storage.texts.delete(key)
      },
    },
    warn: () => {},
    recordSessionDiagnostic: () => {},
  })
  // Has to come before the first write, because engineOf would otherwise give this database an
  // engine without a hint store.
  setUpProjections(database, { hints, log: { info() {}, warn() {}, error() {} } })
  return database
}

async function makeReady(database: Database): Promise<void> {
  await createProjectionService(database, 'inventory').ensureProjectionReadyForTenant(TENANT)
  await createProjectionService(database, 'partnerAccount').ensureProjectionReadyForTenant(TENANT)
}

async function rebuildPending(database: Database): Promise<void> {
  await createProjectionService(database, 'inventory').rebuildPendingTenants()
  await createProjectionService(database, 'partnerAccount').rebuildPendingTenants()
}

interface Write {
  readonly write: string
  work(database: Database, storage: Storage): Promise<void>
}

it.each<Write>([
  {
    write: 'a sale',
    async work(database) {
      await commit(database, () => sell(database, 'red', 2))
    },
  },
  {
    write: 'a sale too large to be added up at once',
    async work(database) {
      await commitLarge(database, () => sell(database, 'red', 2))
    },
  },
  {
    write: 'a sale whose hints could not be read for a while',
    async work(database, storage) {
      await commitLarge(database, () => sell(database, 'red', 2))
      // Set after the commit: the sale itself meets a readable storage, and only the catching up
      // that follows fails to read it.
      storage.isUnreadable = true
    },
  },
  {
    write: 'a sale while the stock is being built anew',
    async work(database) {
      await invalidateProjection(database, 'inventory', TENANT)
      // Not awaited, so that the sale below is committed while the rebuild is under way.
      const rebuilding = rebuildPending(database)
      // By the time that the figures are read, the rebuild has begun.
      await readFigures(database)
      await commit(database, () => sell(database, 'red', 2))
      await rebuilding
    },
  },
])('$write is whole and counted right after a crash at any step', async ({ work }) => {
  const first = startMortalProcess(Number.POSITIVE_INFINITY)
  await first.run(async () => {
    const storage = { texts: new Map(), isUnreadable: false }
    const database = await startApplication(first, 'before.db', storage)
    await fillShop(database)
    await makeReady(database)
  })

  const outcomes = new Set<string>()
  for (let steps = 0, outcome = 'died'; outcome === 'died'; steps++) {
    const file = `after-${steps}.db`
    cpSync(join(folder, 'before.db'), join(folder, file))
    const storage: Storage = { texts: new Map(), isUnreadable: false }
    const dying = startMortalProcess(steps)
    outcome = await dying.run(async () => {
      const database = await startApplication(dying, file, storage)
      await work(database, storage)
      await rebuildPending(database)
    })

    const next = startMortalProcess(Number.POSITIVE_INFINITY)
    await next.run(async () => {
      const database = await startApplication(next, file, { ...storage, isUnreadable: false })
      const ledgers = await readLedgers(database)
      outcomes.add(JSON.stringify(ledgers))
      // A projection still marked outdated is answered from the ledger, so this finds one that is
      // marked ready with wrong figures.
      expect(await readFigures(database)).toEqual(ledgers)
      await makeReady(database)
      expect(await readFigures(database)).toEqual(ledgers)
    })
    rmSync(join(folder, file))
  }
  // Two pieces sold turn 5 red into 3, and 100 owed into 100 + 2 * 10 = 120. Half a sale, such as
  // 3 red with 100 owed, would add a third text. A set keeps the order of insertion, so the state
  // before the sale must come first.
  expect([...outcomes]).toEqual([
    JSON.stringify({ stock: { red: 5, blue: 5 }, owed: 100 }),
    JSON.stringify({ stock: { red: 3, blue: 5 }, owed: 120 }),
  ])
})

/*
 * Checks that a document is written whole or not at all when the application dies partway. A
 * prepared shop is copied for each attempt, and the write runs in a process that is allowed one
 * step more each time, until it survives. After every attempt a fresh process opens the same file
 * and notes what it finds. The notes may show only two states, before and after.
 */
import { cpSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Database } from '@nozbe/watermelondb'
import { logger } from '@nozbe/watermelondb/utils/common'
import { afterEach, beforeAll, beforeEach, expect, it } from 'vitest'
import { type MortalProcess, startMortalProcess } from '../../database/mortalSqlite'
import { setUpProjections } from '../../database/projections/engine/engine'
import { openTestDatabase } from '../../database/testDatabase'
import { createEventStore } from '../eventStore'
import { CUSTOMER, fillTestShop, SHOP, SUPPLIER, sentRows, shirtsOf } from '../testShop'
import { createPurchaseOrderService } from './purchaseOrder'
import { createSalesOrderService } from './salesOrder'

// It warns of the writes that a dead application has left waiting.
beforeAll(() => logger.silence())

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'corvane-write-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

/**
 * Opens the file through the SQLite of the given process, so that the database stops when that
 * process dies. The projections are set up as well, which makes them part of what the crash
 * interrupts.
 */
async function startApplication({ openSqlite }: MortalProcess, file: string): Promise<Database> {
  const database = await openTestDatabase(join(folder, file), openSqlite)
  setUpProjections(database, { log: { info() {}, warn() {}, error() {} } })
  return database
}

const cells = { '红/M': 2, '绿/M': 1 }
const purchasePricingConfig = { markupRatePercent: 50, tailDigit: null, configured: true }

it.each([
  {
    document: 'a sale of a new colour',
    write(database: Database) {
      const items = [shirtsOf('sales', cells, 50)]
      const sale = { ...SHOP, customerId: CUSTOMER.id, billNo: 'SO-1', items, paidAmount: 20 }
      return createSalesOrderService(createEventStore(database)).create(sale)
    },
  },
  {
    document: 'a purchase that changes prices',
    write(database: Database) {
      const items = [shirtsOf('purchase', cells, 25)]
      const purchase = { ...SHOP, supplierId: SUPPLIER.id, billNo: 'PO-1', items }
      const service = createPurchaseOrderService(createEventStore(database))
      return service.create({ ...purchase, purchasePricingConfig })
    },
  },
])('$document is there whole or not at all after a crash at any step', async ({ write }) => {
  // With no limit on its steps, this process can fill the shop that all attempts start from.
  const first = startMortalProcess(Number.POSITIVE_INFINITY)
  await first.run(async () => fillTestShop(await startApplication(first, 'before.db')))

  const outcomes: string[] = []
  // Attempt 0 may take no step, attempt 1 a single one, and so on. The loop ends with the first
  // attempt that does not die.
  for (let steps = 0, outcome = 'died'; outcome === 'died'; steps++) {
    const file = `after-${steps}.db`
    // Each attempt gets its own copy, as leftovers of an earlier crash would blur the result.
    cpSync(join(folder, 'before.db'), join(folder, file))
    const dying = startMortalProcess(steps)
    outcome = await dying.run(async () => {
      await write(await startApplication(dying, file))
    })
    const next = startMortalProcess(Number.POSITIVE_INFINITY)
    await next.run(async () => {
      const rows = await sentRows(await startApplication(next, file))
      // A new version of a price takes the place of the old one in its row.
      const versions = [...rows.values()].map((row) => Number(Reflect.get(row, 'sequence') ?? 0))
      // The row count alone would miss a price that is replaced in its row, so the sum of the
      // sequences is noted beside it. Rows without a sequence add 0.
      outcomes.push([rows.size, versions.reduce((sum, version) => sum + version, 0)].join())
    })
    rmSync(join(folder, file))
  }
  // Guards against a run that survives almost at once and so would prove little.
  expect(outcomes.length).toBeGreaterThan(10)
  // Two different notes mean untouched and complete. A third would be a document written in part,
  // and a single one a write that never showed.
  expect(new Set(outcomes).size).toBe(2)
})

/*
 * Runs the hook against a real test database, with only the database provider and the session
 * replaced. Each template carries a greeting in its footer, by which the test tells which one was
 * picked.
 */
import type { Database } from '@nozbe/watermelondb'
import { expect, it, vi } from 'vitest'
import { openTestDatabase, storeRows } from '../database/testDatabase'
import { openTestScreen } from '../platform/testScreen'
import type { PaperSize } from './paper/templates'
import { usePrintTemplate } from './usePrintTemplate'

/**
 * Vitest moves vi.mock above the imports, so what its factories use has to be hoisted as well. The
 * database is opened later, which is why they read it from a holder at each call.
 */
const device = vi.hoisted(() => ({ database: undefined as Database | undefined }))
vi.mock('../database/DatabaseProvider', () => ({ useDatabase: () => device.database }))
vi.mock('../services/session/useAppSession', () => ({ useAppSession: () => ({ tenantId: 'a' }) }))

const template = (paperSize: PaperSize, greeting: string, more: object = {}) => ({
  tenant_id: 'a',
  template_type: 'sales_orders',
  content: JSON.stringify({ paperSize, footer: { customLines: [greeting] } }),
  ...more,
})

it("prints with the business's latest template for the paper, or else with its usual one", async () => {
  device.database = await openTestDatabase()
  await storeRows(device.database, {
    print_templates: [
      template('80mm', 'old', { last_modified: 1 }),
      template('80mm', 'new', { last_modified: 2 }),
      template('110mm', 'usual', { last_modified: 1, is_default: true }),
      template('58mm', 'deleted', { last_modified: 3, is_deleted: true }),
    ],
  })
  const greetings = (['80mm', '58mm', 'widest'] as const).map(async (paper) => {
    const screen = openTestScreen(() => usePrintTemplate('sales_orders', paper))
    return (await screen.until(() => true))?.footer?.customLines
  })
  // For 80mm the newer of two wins, though the usual one is sorted before both. For 58mm the
  // deleted one doesn't count, so the usual one steps in; at 110mm that is also the widest.
  expect(await Promise.all(greetings)).toEqual([['new'], ['usual'], ['usual']])
})

/** For tests: what devices show once they have synchronised. */

import { Q } from '@nozbe/watermelondb'
import { expect } from 'vitest'
import type { TestDatabase } from '../../../../server/src/sync/testDatabase'
import type { TableName } from '../../database/schema/tables'
import { readWorkSetAside } from '../session/workSetAside/workSetAside'
import { readDiscardedWork } from './discardedWork'
import { unsentRows } from './orders/testOrders'
import { findDifferences, type TestDevice } from './testDevices'

/** All show what the server has, and have nothing left to send. */
export async function expectAgreement(
  server: TestDatabase,
  ...devices: readonly TestDevice[]
): Promise<void> {
  for (const device of devices) {
    expect(await findDifferences(server, device)).toEqual([])
    expect(await unsentRows(device.database)).toEqual([])
  }
}

/** What the user of the device will hear of. */
export async function told({ database }: TestDevice): Promise<readonly string[]> {
  const works = await readDiscardedWork(database)
  return works.map(({ what, name }) => `${what} ${name}`)
}

/** What waits on the device for somebody who may send it. */
export async function left({ database }: TestDevice): Promise<readonly string[]> {
  const works = (await readWorkSetAside(database)).flatMap((own) => own.works)
  return works.map(({ what, name }) => `${what} ${name}`)
}

/** What one partner or all of them owe. */
export function owed(device: TestDevice, ...partnerIds: readonly string[]): Promise<number> {
  const ofPartner = partnerIds.map((id) => Q.where('partner_id', id))
  return sumOf(device, 'partner_ar_flows', 'amount', ofPartner)
}

/** How many pieces there are of one SKU or of all. */
export function stock(device: TestDevice, ...skus: readonly string[]): Promise<number> {
  const ofSku = skus.map((id) => Q.where('sku_business_id', id))
  return sumOf(device, 'stock_movements', 'quantity', ofSku)
}

async function sumOf(
  { database }: TestDevice,
  table: TableName,
  column: string,
  clauses: readonly Q.Clause[],
): Promise<number> {
  const rows = await database
    .get(table)
    .query(Q.where('is_deleted', false), ...clauses)
    .fetch()
  return rows.reduce((sum, row) => sum + Number(row._getRaw(column)), 0)
}

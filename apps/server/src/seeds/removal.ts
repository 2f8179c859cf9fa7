/** Starting over with the demo shop: the old one goes with all that it had. */

import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { SYNCED_TABLES } from '@corvane/shared/sync'
import { dismissUser } from '../accounts/users'
import type { Database, Sql } from '../database/database'
import { DEMO_BUSINESS, DEMO_PHONES } from './staff'

export interface Occupant {
  readonly tenantId: string
  /** Otherwise somebody has opened a business of their own under one of the demo's numbers. */
  readonly isDemoShop: boolean
}

/** Who has the phone numbers of the demo shop now. */
export async function findOccupant(sql: Sql): Promise<Occupant | undefined> {
  const [occupant] = await sql.query<Occupant>(
    `select t.id as "tenantId", t.name = $1 as "isDemoShop"
     from account a join users u on u.id = a.user_id join tenants t on t.id = u.tenant_id
     where a.phone in ($2, $3, $4) order by "isDemoShop"`,
    [DEMO_BUSINESS, DEMO_PHONES.owner, DEMO_PHONES.manager, DEMO_PHONES.salesperson],
  )
  return occupant
}

export async function removeDemoShop(
  database: Database,
  mediaFolder: string,
  tenantId: string,
): Promise<void> {
  await database.transaction(async (sql) => {
    const members = await sql.query<{ readonly id: string }>(
      'select id from users where tenant_id = $1 and not is_deleted',
      [tenantId],
    )
    for (const { id } of members) await dismissUser(sql, tenantId, id)
    for (const table of TABLES) {
      await sql.query(`delete from ${table} where tenant_id = $1`, [tenantId])
    }
    await sql.query('delete from tenants where id = $1', [tenantId])
  })
  await rm(join(mediaFolder, tenantId), { recursive: true, force: true })
}

/** The users stay, marked as deleted: by that their devices learn to forget the shop. */
const TABLES = [
  ...Object.keys(SYNCED_TABLES).filter((table) => table !== 'tenants' && table !== 'users'),
  'media_asset',
  'invitation',
  'tenant_settings',
]

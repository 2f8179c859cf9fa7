/**
 * One device removes a customer or supplier while another writes something on credit for them. The debt would be in no
 * list, so the partner stays, or comes back.
 */

import { inPartnerTerms } from '@corvane/shared/ledger'
import { safeAdd } from '@corvane/shared/money'
import { groupBy, parseStoredJson } from '@corvane/shared/records'
import {
  PARTNER_RETURN_ACTIONS,
  PARTNERS,
  type PartnerRemoval,
  type PartnerReturnChanges,
  partnerRemovalSchema,
  type SyncRecord,
} from '@corvane/shared/sync'
import type { Caller } from '../accounts/caller'
import type { Sql } from '../database/database'
import { findPhoneSpellings } from './phoneSpellings'
import type { PushedRow } from './pushedRows'
import { findFreeName, logReturn } from './returningProducts'
import { findRows, type Write } from './rows'

type PartnerTable = keyof typeof PARTNER_RETURN_ACTIONS
/** What they owe, and what they have paid in advance. */
const ACCOUNTS = ['partner_ar_flows', 'partner_wallet_flows'] as const

/** Of the partners that the push removes, those who owe or are owed more than the device knew. */
export async function findOwing(
  sql: Sql,
  tenantId: string,
  rows: readonly PushedRow[],
): Promise<ReadonlySet<string>> {
  const owing = new Set<string>()
  const logs = rows.filter(({ table }) => table === 'operation_logs').map(({ next }) => next)
  const pushed = rows.map(({ table, next: row }) => ({ table, row }))
  for (const { table, next } of rows.filter(isPartnerRemoval)) {
    const known = readRemoval(logs, next.id)?.balance
    if (known === undefined) continue
    const { after } = await readAccount(sql, tenantId, 'partner_ar_flows', next.id, pushed)
    const kind = PARTNERS.find(([partners]) => partners === table)?.[1] ?? ''
    if (hasGrown(known, inPartnerTerms(kind, after))) owing.add(next.id)
  }
  return owing
}

export function isPartnerRemoval({ table, stored, next }: PushedRow): boolean {
  const isPartner = PARTNERS.some(([partners]) => partners === table)
  return isPartner && stored?.isDeleted === false && next.isDeleted === true
}

/** Partners who were removed before the push, and who owe or are owed more by it. */
export async function findReturningPartners(
  sql: Sql,
  caller: Caller,
  writes: readonly Write[],
): Promise<readonly Write[]> {
  const { tenantId } = caller
  const flows = writes.filter(({ table }) => ACCOUNTS.some((account) => account === table))
  const returning: Write[] = []
  for (const [table, kind] of PARTNERS) {
    const own = flows.filter(({ row }) => row.partnerType === kind)
    const partners = await findRows(sql, table, tenantId, 'id', findUnsettled(own))
    for (const partner of partners.filter(({ isDeleted }) => isDeleted === true)) {
      if (!(await owesMore(sql, tenantId, partner.id, own))) continue
      // Older devices kept no name of a removed supplier, but their documents do.
      const { row: named } = writes.find(({ row }) => row.supplierId === partner.id) ?? {}
      const values = await readFormerValues(sql, tenantId, table, {
        id: partner.id,
        name: named?.supplierName,
      })
      const row: SyncRecord = { ...partner, ...values, isDeleted: false }
      const changes = { name: String(row.name) } satisfies PartnerReturnChanges
      const action = PARTNER_RETURN_ACTIONS[table]
      const back = { module: kind, action, resourceId: partner.id, changes }
      returning.push({ table, row }, logReturn(caller, back))
    }
  }
  return returning
}

/** Most partners of a push have paid at once, and nothing needs to be read for them. */
function findUnsettled(flows: readonly Write[]): readonly string[] {
  const byPartner = groupBy(flows, ({ row }) => String(row.partnerId))
  return [...byPartner].flatMap(([id, own]) => (sumOf(own) === 0 ? [] : id))
}

async function owesMore(
  sql: Sql,
  tenantId: string,
  partnerId: string,
  written: readonly Write[],
): Promise<boolean> {
  for (const account of ACCOUNTS) {
    const { before, after } = await readAccount(sql, tenantId, account, partnerId, written)
    if (hasGrown(before, after)) return true
  }
  return false
}

/** Further from nothing, on either side: what is settled or voided brings nobody back. */
function hasGrown(before: number, after: number): boolean {
  return after > Math.max(before, 0) || after < Math.min(before, 0)
}

/** Before and after the rows are stored, some of which may be there already. */
async function readAccount(
  sql: Sql,
  tenantId: string,
  account: (typeof ACCOUNTS)[number],
  partnerId: string,
  written: readonly Write[],
): Promise<{ readonly before: number; readonly after: number }> {
  const rows = await findRows(sql, account, tenantId, 'partner_id', [partnerId])
  const stored = rows.map((row) => ({ table: account, row }))
  const own = written.filter(({ table, row }) => table === account && row.partnerId === partnerId)
  const all = new Map([...stored, ...own].map((flow) => [flow.row.id, flow]))
  return { before: sumOf(stored), after: sumOf([...all.values()]) }
}

function sumOf(flows: readonly Write[]): number {
  const live = flows.filter(({ row }) => row.isDeleted !== true)
  return safeAdd(...live.map(({ row }) => Number(row.amount)))
}

/** What the partner gave up, unless somebody else has it now. */
async function readFormerValues(
  sql: Sql,
  tenantId: string,
  table: PartnerTable,
  partner: { readonly id: string; readonly name: unknown },
): Promise<Partial<SyncRecord>> {
  const logs = await findRows(sql, 'operation_logs', tenantId, 'resource_id', [partner.id])
  const removal = readRemoval(logs, partner.id)
  if (table === 'suppliers') {
    const name = removal?.name ?? String(partner.name ?? '')
    return name ? { name: await findFreeName(sql, tenantId, table, name) } : {}
  }
  const { phone = '', memberNo = null } = removal ?? {}
  const spellings = await findPhoneSpellings(sql, tenantId, [phone])
  const others = await findRows(sql, table, tenantId, 'phone', spellings)
  return { memberNo, phone: others.some(({ isDeleted }) => isDeleted !== true) ? '' : phone }
}

function readRemoval(logs: readonly SyncRecord[], partnerId: string): PartnerRemoval | undefined {
  const removals = logs.filter(
    ({ resourceId, operationType }) => resourceId === partnerId && operationType === 'delete',
  )
  const last = removals.sort((a, b) => Number(b.operatedAt) - Number(a.operatedAt))[0]
  return partnerRemovalSchema.safeParse(parseStoredJson(String(last?.changes ?? ''))).data
}

/**
 * One device removes a customer or supplier while another writes something on credit for them. The debt would be in no
 * list, so the partner stays, or comes back.
 */

import { isCancellationReferenceType } from '@corvane/shared/ledger'
import { safeAdd } from '@corvane/shared/money'
import { parseStoredJson } from '@corvane/shared/records'
import {
  PARTNER_RETURN_ACTIONS,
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
const PARTNERS = [
  ['customers', 'customer'],
  ['suppliers', 'supplier'],
] as const

/** Of the partners that the push removes, those for whom others have written what the device doesn't know. */
export async function findOwing(
  sql: Sql,
  tenantId: string,
  rows: readonly PushedRow[],
): Promise<ReadonlySet<string>> {
  const removed = rows.filter(isPartnerRemoval).map(({ next }) => next.id)
  if (removed.length === 0) return new Set()
  const logs = rows.filter(({ table }) => table === 'operation_logs').map(({ next }) => next)
  const flows = await findRows(sql, 'partner_ar_flows', tenantId, 'partner_id', removed)
  const unseen = flows.filter(({ partnerId, lastModified }) => {
    const removal = readRemoval(logs, String(partnerId))
    return removal && Number(lastModified) > removal.seenUntil
  })
  return findIndebted(unseen)
}

export function isPartnerRemoval({ table, stored, next }: PushedRow): boolean {
  const isPartner = PARTNERS.some(([partners]) => partners === table)
  return isPartner && stored?.isDeleted === false && next.isDeleted === true
}

/** Partners who were removed before the push, and for whom it brings a debt or a credit. */
export async function findReturningPartners(
  sql: Sql,
  caller: Caller,
  writes: readonly Write[],
): Promise<readonly Write[]> {
  const flows = writes.filter(({ table }) => /^partner_(ar|wallet)_flows$/.test(table))
  const returning: Write[] = []
  for (const [table, kind] of PARTNERS) {
    const own = flows.filter(({ row }) => row.partnerType === kind)
    const indebted = findIndebted(own.map(({ row }) => row))
    const partners = await findRows(sql, table, caller.tenantId, 'id', indebted)
    for (const partner of partners.filter(({ isDeleted }) => isDeleted === true)) {
      // Older devices kept no name of a removed supplier, but their documents do.
      const { row: named } = writes.find(({ row }) => row.supplierId === partner.id) ?? {}
      const values = await readFormerValues(sql, caller.tenantId, table, {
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

/** Whoever has paid at once owes nothing, and what is voided goes back to what it was. */
function findIndebted(flows: readonly SyncRecord[]): ReadonlySet<string> {
  const sums = new Map<string, number>()
  for (const { partnerId, referenceType, amount } of flows) {
    if (isCancellationReferenceType(String(referenceType))) continue
    const id = String(partnerId)
    sums.set(id, safeAdd(sums.get(id) ?? 0, Number(amount)))
  }
  return new Set([...sums].flatMap(([id, sum]) => (sum === 0 ? [] : id)))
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

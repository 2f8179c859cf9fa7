/**
 * One device removes a customer or supplier while another writes something on credit for them. The debt would be in no
 * list, so the partner stays, or comes back.
 */

import { inPartnerTerms, sumBy } from '@corvane/shared/ledger'
import { canonicalPhoneNumber, groupBy, parseStoredJson } from '@corvane/shared/records'
import {
  PARTNER_RETURN_ACTIONS,
  PARTNERS,
  type PartnerRemoval,
  type PartnerReturnChanges,
  partnerRemovalSchema,
  type SyncRecord,
} from '@corvane/shared/sync'
import type { Caller } from '../../accounts/caller'
import type { Sql } from '../../database/database'
import { findPhoneSpellings } from '../rows/phoneSpellings'
import type { PushedRow } from '../rows/pushedRows'
import { findRows, type Write } from '../rows/storedRows'
import { loadFreeNames, logReturn } from './returningProducts'

/** What they owe, and what they have paid in advance. */
const ACCOUNTS = ['partner_ar_flows', 'partner_wallet_flows'] as const

/** Of the partners that the push removes, those who owe or are owed more than the device knew. */
export async function findOwing(
  sql: Sql,
  tenantId: string,
  rows: readonly PushedRow[],
): Promise<ReadonlySet<string>> {
  const removals = rows.filter(isPartnerRemoval)
  if (removals.length === 0) return new Set()
  const readRemoval = indexRemovals(
    rows.filter(({ table }) => table === 'operation_logs').map(({ next }) => next),
  )
  const ids = removals.map(({ next }) => next.id)
  const pushed = rows.map(({ table, next: row }) => ({ table, row }))
  const readAccount = await loadAccounts(sql, tenantId, 'partner_ar_flows', ids, pushed)
  const isOwing = ({ table, next }: PushedRow) => {
    const kind = PARTNERS.find(([partners]) => partners === table)?.[1] ?? ''
    const known = readRemoval(kind, next.id)?.balance
    return known !== undefined && hasGrown(known, inPartnerTerms(kind, readAccount(next.id).after))
  }
  return new Set(removals.filter(isOwing).map(({ next }) => next.id))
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
    const removed = partners.filter(({ isDeleted }) => isDeleted === true)
    const owing = await findOwingMore(sql, tenantId, removed, own)
    if (owing.length === 0) continue
    const ids = owing.map(({ id }) => id)
    const logs = await findRows(sql, 'operation_logs', tenantId, 'resource_id', ids)
    const readRemoval = indexRemovals(logs)
    const named =
      table === 'suppliers'
        ? await withFormerNames(sql, tenantId, owing, readRemoval, writes)
        : await withFormerPhones(sql, tenantId, owing, readRemoval)
    for (const partner of named) {
      const row: SyncRecord = { ...partner, isDeleted: false }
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
  return [...byPartner].flatMap(([id, own]) => (sumOf(own.map(({ row }) => row)) === 0 ? [] : id))
}

async function findOwingMore(
  sql: Sql,
  tenantId: string,
  partners: readonly SyncRecord[],
  written: readonly Write[],
): Promise<readonly SyncRecord[]> {
  const ids = partners.map(({ id }) => id)
  const owing = new Set<string>()
  for (const account of ACCOUNTS) {
    const readAccount = await loadAccounts(sql, tenantId, account, ids, written)
    for (const id of ids) {
      const { before, after } = readAccount(id)
      if (hasGrown(before, after)) owing.add(id)
    }
  }
  return partners.filter(({ id }) => owing.has(id))
}

/** Further from nothing, on either side: what is settled or voided brings nobody back. */
function hasGrown(before: number, after: number): boolean {
  return after > Math.max(before, 0) || after < Math.min(before, 0)
}

interface Account {
  readonly before: number
  readonly after: number
}

/** Before and after the rows are stored, some of which may be there already. */
async function loadAccounts(
  sql: Sql,
  tenantId: string,
  account: (typeof ACCOUNTS)[number],
  partnerIds: readonly string[],
  written: readonly Write[],
): Promise<(partnerId: string) => Account> {
  const partnerOf = (row: SyncRecord) => String(row.partnerId)
  const rows = await findRows(sql, account, tenantId, 'partner_id', partnerIds)
  const stored = groupBy(rows, partnerOf)
  const own = groupBy(
    written.filter(({ table }) => table === account).map(({ row }) => row),
    partnerOf,
  )
  return (partnerId) => {
    const before = stored.get(partnerId) ?? []
    const all = new Map([...before, ...(own.get(partnerId) ?? [])].map((row) => [row.id, row]))
    return { before: sumOf(before), after: sumOf([...all.values()]) }
  }
}

function sumOf(flows: readonly SyncRecord[]): number {
  const live = flows.filter(({ isDeleted }) => isDeleted !== true)
  return sumBy(live, ({ amount }) => Number(amount))
}

/** Somebody else may have the name now. */
async function withFormerNames(
  sql: Sql,
  tenantId: string,
  suppliers: readonly SyncRecord[],
  readRemoval: ReadRemoval,
  writes: readonly Write[],
): Promise<readonly SyncRecord[]> {
  // Older devices kept no name of a removed supplier, but their documents do.
  const written = new Map(
    writes.flatMap(({ row }) => (row.supplierName ? [[row.supplierId, row.supplierName]] : [])),
  )
  const nameOf = ({ id }: SyncRecord) =>
    readRemoval('supplier', id)?.name ?? String(written.get(id) ?? '')
  const takeName = await loadFreeNames(sql, tenantId, 'suppliers', suppliers.map(nameOf))
  return suppliers.map((supplier) => {
    const name = nameOf(supplier)
    return name ? { ...supplier, name: takeName(name) } : supplier
  })
}

/** Without the phone when somebody else has it now. */
async function withFormerPhones(
  sql: Sql,
  tenantId: string,
  customers: readonly SyncRecord[],
  readRemoval: ReadRemoval,
): Promise<readonly SyncRecord[]> {
  const phones = customers.map(({ id }) => readRemoval('customer', id)?.phone ?? '')
  const spellings = await findPhoneSpellings(sql, tenantId, phones)
  const others = await findRows(sql, 'customers', tenantId, 'phone', spellings)
  const taken = new Set(
    others
      .filter(({ isDeleted }) => isDeleted !== true)
      .map(({ phone }) => canonicalPhoneNumber(String(phone))),
  )
  return customers.map((customer) => {
    const { phone = '', memberNo = null } = readRemoval('customer', customer.id) ?? {}
    const key = canonicalPhoneNumber(phone)
    const isFree = !taken.has(key)
    taken.add(key)
    return { ...customer, memberNo, phone: isFree ? phone : '' }
  })
}

type ReadRemoval = (kind: string, partnerId: string) => PartnerRemoval | undefined

/** What the last removal of each partner has kept. Other entries with their id may be from people who can't remove any. */
function indexRemovals(logs: readonly SyncRecord[]): ReadRemoval {
  const inOrder = [...logs].sort((a, b) => Number(a.operatedAt) - Number(b.operatedAt))
  const last = new Map(
    inOrder.map(({ action, resourceId, changes }) => [`${action}/${resourceId}`, changes]),
  )
  return (kind, partnerId) => {
    const changes = last.get(`delete_${kind}/${partnerId}`)
    return partnerRemovalSchema.safeParse(parseStoredJson(String(changes ?? ''))).data
  }
}

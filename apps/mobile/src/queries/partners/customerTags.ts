/** Customers carry the names of their tags, not ids, so a tag that is renamed is renamed on each of them. */

import { parseStoredJson, ValidationError } from '@corvane/shared/records'
import { type Collection, type Database, Q } from '@nozbe/watermelondb'
import { type Customer, type CustomerTag, recordsOf } from '../../database/models'
import { uniqueStrings } from '../../database/projections/unique'
import { liveByTenant } from '../../database/queries/liveRows'

/**
 * Asks for no more than `push`, so a caller can pass the array it collects for its own batch.
 */
interface PreparedOperations {
  readonly push: (operation: CustomerTag) => unknown
}

export async function fetchActiveCustomerTagDefinitions(
  database: Database,
  tenantId: string,
): Promise<readonly CustomerTag[]> {
  return liveByTenant(database, 'customer_tags', tenantId).fetch()
}

/**
 * Names are compared here and not in the query, since a stored name may hold other blanks than the
 * wanted one. A blank name finds nothing.
 */
export async function findActiveCustomerTagByName(
  database: Database,
  tenantId: string,
  name: string,
  excludeId?: string,
): Promise<CustomerTag | undefined> {
  const wanted = normalizeCustomerTagName(name)
  if (wanted === '') return undefined
  const tags = await fetchActiveCustomerTagDefinitions(database, tenantId)
  return tags.find((tag) => tag.id !== excludeId && normalizeCustomerTagName(tag.name) === wanted)
}

/**
 * Passes a blank name, so it doesn't replace `requireCanonicalCustomerTagName`. The message shows
 * the name as stored, not as typed.
 */
export async function assertCustomerTagNameAvailable(
  database: Database,
  tenantId: string,
  name: string,
  {
    excludeId,
    duplicateSuffix = '不可重复',
  }: {
    readonly excludeId?: string | undefined
    readonly duplicateSuffix?: string | undefined
  } = {},
): Promise<void> {
  const taken = await findActiveCustomerTagByName(database, tenantId, name, excludeId)
  if (taken) throw new ValidationError(`「${taken.name}」已存在，${duplicateSuffix}`)
}

export function requireCanonicalCustomerTagName(name: string): string {
  const canonical = normalizeCustomerTagName(name)
  if (canonical === '') throw new ValidationError('标签名称不能为空')
  return canonical
}

export async function fetchCustomersReferencingTagName(
  database: Database,
  tenantId: string,
  name: string,
): Promise<readonly Customer[]> {
  const wanted = normalizeCustomerTagName(name)
  if (wanted === '') return []
  // Spares the parsing of customers without tags; the real match follows below.
  const isTagged = Q.where('tags', Q.notIn(['', '[]']))
  const customers = await liveByTenant(database, 'customers', tenantId, isTagged).fetch()
  // Whole names are compared, so a search for 客户 doesn't hit a customer tagged 老 客户.
  return customers.filter(({ tags }) => parseCustomerTagNames(tags).includes(wanted))
}

export async function countCustomersReferencingTagName(
  database: Database,
  tenantId: string,
  name: string,
  excludeCustomerId?: string,
): Promise<number> {
  const customers = await fetchCustomersReferencingTagName(database, tenantId, name)
  return customers.filter(({ id }) => id !== excludeCustomerId).length
}

/** A tag that was deleted once is known, and stays deleted. */
export async function resolveMissingCustomerTagDefinitions(
  database: Database,
  tenantId: string,
  tags: string | null | undefined,
): Promise<readonly string[]> {
  const names = parseCustomerTagNames(tags)
  if (names.length === 0) return []
  // Asks without a condition on `is_deleted`, unlike `fetchActiveCustomerTagDefinitions`, so that
  // deleted tags count as known.
  const definitions = await recordsOf(database, 'customer_tags')
    .query(Q.where('tenant_id', tenantId))
    .fetch()
  const known = new Set(definitions.map(({ name }) => normalizeCustomerTagName(name)))
  // With 老 客户 and a deleted 批发 on record, the names 新客, 新客, 批发 leave just one 新客.
  return uniqueStrings(names).filter((name) => !known.has(name))
}

/**
 * Only prepares the record. Nothing is stored until the caller hands it to `database.batch` within
 * a write.
 */
export function prepareCreateCustomerTagDefinition(
  table: Collection<CustomerTag>,
  tenantId: string,
  name: string,
): CustomerTag {
  return table.prepareCreate((tag) => {
    tag.tenantId = tenantId
    tag.name = normalizeCustomerTagName(name)
    tag.sortOrder = 0
    tag.isDeleted = false
  })
}

/**
 * Doesn't look for existing tags: `names` should come from `resolveMissingCustomerTagDefinitions`,
 * or a known tag is created a second time.
 */
export function appendMissingCustomerTagCreates(
  database: Database,
  operations: PreparedOperations,
  tenantId: string,
  names: readonly string[],
): void {
  const table = recordsOf(database, 'customer_tags')
  for (const name of names) {
    operations.push(prepareCreateCustomerTagDefinition(table, tenantId, name))
  }
}

/**
 * Expects customers from `fetchCustomersReferencingTagName`. Each one given gets an update, and
 * tags that can't be read would be written back as an empty list. The updates are only prepared,
 * so the caller can store them in one batch with the tag itself.
 */
export function prepareCustomerTagRenameCustomerUpdates(
  customers: readonly Customer[],
  oldName: string,
  newName: string,
): readonly Customer[] {
  return customers.map((customer) =>
    customer.prepareUpdate((row) => {
      const names = parseCustomerTagNames(row.tags)
      row.tags = serializeCustomerTagNames(rewriteCustomerTagNames(names, oldName, newName))
    }),
  )
}

/** A value that can't be read is no tags: one damaged customer must not keep the others from a new name. */
export function parseCustomerTagNames(tags: string | null | undefined): readonly string[] {
  const stored = parseStoredJson(tags)
  if (!Array.isArray(stored)) return []
  // Entries that are no text or only blanks are dropped, and the rest normalized: `["VIP","老
  // 客户",5," "]` gives VIP and 老 客户.
  return stored
    .filter((name) => typeof name === 'string')
    .map(normalizeCustomerTagName)
    .filter(Boolean)
}

/** The customer list finds a tag by exactly this text. */
export function serializeCustomerTagNames(names: readonly string[]): string {
  // Takes the names as they are, so they must be normalized before. No blanks are put between
  // them: `["VIP","零售"]`.
  return JSON.stringify(names)
}

/**
 * `\s` covers tabs, line breaks and the full-width blank as well. Upper and lower case stay
 * different names.
 */
export function normalizeCustomerTagName(name: string): string {
  return name.trim().replace(/\s+/g, ' ')
}

function rewriteCustomerTagNames(
  names: readonly string[],
  oldName: string,
  newName: string,
): readonly string[] {
  const [from, to] = [oldName, newName].map(normalizeCustomerTagName)
  // Renaming 老 客户 to VIP on a customer who has both gives VIP twice, so doubles are removed; the
  // first place in the order is kept.
  return uniqueStrings(names.map((name) => (name === from ? (to ?? name) : name)))
}

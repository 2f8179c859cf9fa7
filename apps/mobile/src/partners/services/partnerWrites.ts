/** Creates, changes and removes customers and suppliers, each in one batch with its entry in the operation log. */

import type { PartnerType } from '@corvane/shared/ledger'
import { pinyinLetters, tonelessPinyin } from '@corvane/shared/recognition'
import {
  assertValidationResult,
  assertValidChange,
  canonicalPhoneNumber,
  DEFAULT_CUSTOMER,
  isWalkInCustomerPhone,
  ValidationError,
} from '@corvane/shared/records'
import {
  buildDeletedCustomerMemberNo,
  buildDeletedCustomerPhone,
  buildDeletedSupplierName,
  type PartnerRemoval,
} from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { dbWriter } from '../../bookkeeping/dbWriter'
import { assertActivePartner, PARTNER_LINKS } from '../../bookkeeping/partnerGuards'
import { prepareOpeningBalance } from '../../bookkeeping/services/openingBalance'
import { createOperationLogService } from '../../bookkeeping/services/operationLog'
import { type Customer, recordsOf, type Supplier } from '../../database/models'
import { fetchFields } from '../../database/queries/fields'
import { setFields } from '../../database/recordClass'
import { queryPartnerAccountBalance } from '../../queries/partners/balances'
import {
  appendMissingCustomerTagCreates,
  resolveMissingCustomerTagDefinitions,
  serializeCustomerTagNames,
} from '../../queries/partners/customerTags'
import { livePartners } from '../../queries/partners/search'
import { buildRequiredUserSyncWriteOptions } from '../../services/rights/writeOptions'
import { validatePartner } from './partnerRules'

/**
 * Tenant and user go into the rows and the log, the shop goes with the opening balance entry, and
 * the whole author, permissions included, is what the write options are built from.
 */
export interface PartnerAuthor {
  readonly tenantId: string
  readonly shopId: string
  readonly userId: string
  readonly permissions: readonly string[]
}

export interface PartnerFields {
  readonly name: string
  readonly phone: string
  readonly address: string
  readonly remark: string
  /** Only customers have any. */
  readonly tags: readonly string[]
}

export interface NewPartner extends PartnerFields {
  readonly partnerType: PartnerType
  /** Of the author's shop; above 0 a debt, below 0 a prepayment. */
  readonly openingBalance: number
}

export interface WrittenPartner {
  readonly id: string
  readonly name: string
  readonly phone: string
}

/**
 * Both have a name and a phone, so the shared steps below work on either. Only a customer has a
 * member number, and formerValuesOf tells them apart by it.
 */
type PartnerRecord = Customer | Supplier

/**
 * A second customer with a phone, or a second supplier with a name, would be merged into the first one at the next
 * synchronisation, with debts and all.
 */
export class PartnerExistsError extends ValidationError {
  override name = 'PartnerExistsError'
  readonly partner: WrittenPartner

  /**
   * Carries the partner that already holds the value, so a caller can point to it. Only three
   * fields are copied, whatever else the argument has.
   */
  constructor(partnerType: PartnerType, { id, name, phone }: WrittenPartner) {
    super(partnerType === 'customer' ? `「${name}」已使用该手机号` : `已有供应商「${name}」`)
    this.partner = { id, name, phone }
  }
}

export function createPartner(
  database: Database,
  author: PartnerAuthor,
  { partnerType, openingBalance, ...fields }: NewPartner,
): Promise<WrittenPartner> {
  return writePartner(database, author, async () => {
    // Everything that can refuse runs before the first prepareCreate, so a refusal leaves no
    // half-prepared records behind.
    assertValidationResult(validatePartner(partnerType, fields))
    // The phone for a customer, the name for a supplier.
    const taken = fields[UNIQUE_FIELDS[partnerType]]
    await assertNobodyElse(database, author.tenantId, partnerType, taken)
    const missingTags = await findMissingTags(database, author.tenantId, partnerType, fields.tags)
    const { partnerTable } = PARTNER_LINKS[partnerType]
    // Preparing stores nothing yet, but the record gets its id here. The opening balance and the
    // log entry need that id to point to the partner in the same batch.
    const partner = recordsOf(database, partnerTable).prepareCreate((row: PartnerRecord) => {
      setFields(row, columnsOf(partnerType, fields), {
        tenantId: author.tenantId,
        createdBy: author.userId,
        isDeleted: false,
      })
    })
    const { userId: operatedBy, tenantId, shopId } = author
    const entry = { tenantId, shopId, operatedBy, occurredAt: new Date() }
    const owner = { type: partnerType, id: partner.id }
    // The partner, the opening balance and the log entry go together: if they were written one by
    // one, a failure between them would leave a partner without its debt or its log.
    const ops: Model[] = [
      partner,
      ...prepareOpeningBalance(database, entry, owner, openingBalance),
      prepareLog(database, author, partnerType, 'create', partner.id),
    ]
    // Adds to ops in place, so it has to run before ops is returned.
    appendMissingCustomerTagCreates(database, ops, tenantId, missingTags)
    return { ops, result: describe(partner) }
  })
}

/** Writes what differs: a field that another device changed meanwhile keeps its new value. */
export function updatePartner(
  database: Database,
  author: PartnerAuthor,
  partnerType: PartnerType,
  partnerId: string,
  changes: Partial<PartnerFields>,
): Promise<WrittenPartner> {
  return writePartner(database, author, async () => {
    const { tenantId } = author
    // Comes before the check for empty changes, so even an update that changes nothing goes
    // through assertActivePartner.
    const partner = await findPartner(database, tenantId, partnerType, partnerId)
    // No operations means no log entry either.
    if (Object.keys(changes).length === 0) return { ops: [], result: describe(partner) }
    assertValidChange(validatePartner(partnerType, changes), changes)
    const field = UNIQUE_FIELDS[partnerType]
    // A field missing from the changes falls back to its present value. With only an address in
    // the changes, taken equals the stored phone and the search for a twin is skipped.
    const { [field]: taken = partner[field] } = changes
    if (taken !== partner[field]) {
      // The walk-in customer is recognised by phone alone. With another phone isWalkIn would no
      // longer find it, and deletePartner would let it go. Its other fields may change.
      if (isWalkIn(partnerType, partner)) {
        throw new ValidationError(`「${DEFAULT_CUSTOMER.NAME}」的手机号不能修改`)
      }
      // The partner's own id is passed along because a phone merely rewritten in another form
      // would otherwise match the partner's own row.
      await assertNobodyElse(database, tenantId, partnerType, taken, partnerId)
    }
    const missingTags = await findMissingTags(database, tenantId, partnerType, changes.tags ?? [])
    // columnsOf returns only columns that follow from the changes, so the others are not touched.
    const updated = partner.prepareUpdate((row: PartnerRecord) => {
      setFields(row, columnsOf(partnerType, changes))
    })
    const ops: Model[] = [updated, prepareLog(database, author, partnerType, 'update', partnerId)]
    appendMissingCustomerTagCreates(database, ops, tenantId, missingTags)
    // prepareUpdate gives back the same record with the new values already set, so the result
    // shows the name and phone after the change.
    return { ops, result: describe(updated) }
  })
}

/** Documents and money stay. The name or phone is free for somebody new. */
export function deletePartner(
  database: Database,
  author: PartnerAuthor,
  partnerType: PartnerType,
  partnerId: string,
): Promise<void> {
  return writePartner(database, author, async () => {
    const partner = await findPartner(database, author.tenantId, partnerType, partnerId)
    if (isWalkIn(partnerType, partner)) {
      throw new ValidationError(`「${DEFAULT_CUSTOMER.NAME}」用于未选客户的销售，不能删除`)
    }
    const account = { tenantId: author.tenantId, partnerType, partnerId }
    const balance = await queryPartnerAccountBalance(database, account)
    // Must be read before prepareUpdate, which changes the record at once: afterwards the phone or
    // name would be the tombstone's.
    const removal = { ...formerValuesOf(partner), balance }
    const deleted = partner.prepareUpdate((row: PartnerRecord) => {
      // The row is marked and kept, not destroyed, so documents that name its id still find it.
      setFields(row, TOMBSTONES[partnerType](partnerId), { isDeleted: true })
    })
    const log = prepareLog(database, author, partnerType, 'delete', partnerId, removal)
    return { ops: [deleted, log], result: undefined }
  })
}

/**
 * Built from the partner's id and put in place of the values that must be free again. A customer's
 * name is not unique and stays as it was.
 */
const TOMBSTONES = {
  customer: (id: string) => ({
    phone: buildDeletedCustomerPhone(id),
    memberNo: buildDeletedCustomerMemberNo(id),
  }),
  supplier: (id: string) => ({ name: buildDeletedSupplierName(id) }),
} as const

/** What the partner gets back, should somebody else be writing a sale for them at this moment. */
function formerValuesOf(partner: PartnerRecord): PartnerRemoval {
  if (!('memberNo' in partner)) return { name: partner.name }
  return { phone: partner.phone, memberNo: partner.memberNo }
}

/**
 * The one way to the database for all three writes. The build callback does its checks and returns
 * the prepared records with the result for the caller.
 */
function writePartner<Result>(
  database: Database,
  author: PartnerAuthor,
  build: () => Promise<{ readonly ops: readonly Model[]; readonly result: Result }>,
): Promise<Result> {
  return dbWriter(database, build, buildRequiredUserSyncWriteOptions(author))
}

function findPartner(
  database: Database,
  tenantId: string,
  partnerType: PartnerType,
  partnerId: string,
): Promise<PartnerRecord> {
  return assertActivePartner({ database, tenantId, link: PARTNER_LINKS[partnerType], partnerId })
}

/** No two customers share a phone, no two suppliers a name. */
export const UNIQUE_FIELDS = { customer: 'phone', supplier: 'name' } as const

/**
 * Reads all live partners of the tenant and compares them here, since a query for the exact text
 * would miss a phone stored in another form.
 */
async function assertNobodyElse(
  database: Database,
  tenantId: string,
  partnerType: PartnerType,
  value: string,
  partnerId?: string,
): Promise<void> {
  // An empty value is not taken by anybody: any number of customers may have no phone.
  if (value === '') return
  const live = livePartners(database, tenantId, PARTNER_LINKS[partnerType].partnerTable)
  const partners = await fetchFields(live, ['id', 'name', 'phone'])
  const field = UNIQUE_FIELDS[partnerType]
  // Older customers may have their phone as it was typed: +86 138 0000 1004.
  const formOf = partnerType === 'customer' ? canonicalPhoneNumber : (name: string) => name
  // Both sides of the comparison go through formOf. Supplier names are compared as they are, so a
  // difference in capitals makes another name.
  const wanted = formOf(value)
  const twin = partners.find(
    (partner) => partner.id !== partnerId && formOf(partner[field]) === wanted,
  )
  if (twin) throw new PartnerExistsError(partnerType, twin)
}

/**
 * Suppliers have no tags, so nothing is looked up for them, even if some were passed.
 */
async function findMissingTags(
  database: Database,
  tenantId: string,
  partnerType: PartnerType,
  tags: readonly string[],
): Promise<readonly string[]> {
  if (partnerType === 'supplier') return []
  return resolveMissingCustomerTagDefinitions(database, tenantId, serializeCustomerTagNames(tags))
}

/**
 * Turns form fields into columns. The pinyin is derived again whenever a name is given, so the two
 * can't drift apart; without a name it is left alone. An empty tag list is still written, which
 * clears the tags, while absent tags stay as they are. A supplier's tags are dropped.
 */
function columnsOf(partnerType: PartnerType, { tags, ...fields }: Partial<PartnerFields>) {
  const { name } = fields
  return {
    ...fields,
    ...(name !== undefined && { pinyin: pinyinLetters(tonelessPinyin(name)) }),
    ...(tags && partnerType === 'customer' && { tags: serializeCustomerTagNames(tags) }),
  }
}

/**
 * The type is checked first: a supplier with the same phone is an ordinary supplier.
 */
function isWalkIn(partnerType: PartnerType, { phone }: PartnerRecord): boolean {
  return partnerType === 'customer' && isWalkInCustomerPhone(phone)
}

/**
 * Type and operation make the action, so deleting a customer gives delete_customer. Only a removal
 * passes changes: the former values and the balance.
 */
function prepareLog(
  database: Database,
  { tenantId, userId }: PartnerAuthor,
  partnerType: PartnerType,
  operationType: 'create' | 'update' | 'delete',
  resourceId: string,
  changes?: PartnerRemoval,
): Model {
  return createOperationLogService(database).prepareLogOp({
    userId,
    tenantId,
    operationType,
    module: partnerType,
    action: `${operationType}_${partnerType}`,
    resourceType: partnerType,
    resourceId,
    changes,
  })
}

function describe({ id, name, phone }: PartnerRecord): WrittenPartner {
  return { id, name, phone }
}

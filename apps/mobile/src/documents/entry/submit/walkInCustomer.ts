/** A sale always has a customer: who isn't named is the walk-in customer. */

import { pinyinLetters, tonelessPinyin } from '@corvane/shared/recognition'
import { DEFAULT_CUSTOMER } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import { dbWriter } from '../../../bookkeeping/dbWriter'
import { recordsOf } from '../../../database/models'
import { setFields } from '../../../database/recordClass'
import { buildUserSyncWriteOptions, type SyncContext } from '../../../services/rights/writeOptions'

/**
 * Both a customer picked on screen and a stored customer record fit this shape, so either can go
 * through withName.
 */
export interface RequiredCustomer {
  readonly id: string
  readonly name: string
  readonly phone: string
}

export interface CustomerFields {
  readonly shopId: string
  readonly name: string
  readonly phone: string
  readonly mobile: string
  readonly tags: readonly string[]
}

/**
 * May resolve to undefined, so resolveRequiredCustomer has to check the answer before it uses it.
 */
type CustomerService = (
  tenantId: string,
  customer: CustomerFields,
) => Promise<RequiredCustomer | undefined>

export async function resolveRequiredCustomer({
  selectedCustomer,
  tenantId,
  shopId,
  createOrGetCustomerByPhone,
}: {
  readonly selectedCustomer: RequiredCustomer | null | undefined
  readonly tenantId: string
  readonly shopId: string
  readonly createOrGetCustomerByPhone: CustomerService
}): Promise<RequiredCustomer> {
  // A selection with an empty id counts as none and leads to the default customer.
  if (selectedCustomer?.id) return withName(selectedCustomer)
  const { NAME: name, PHONE: phone, TAGS: tags } = DEFAULT_CUSTOMER
  // The one default phone fills both number fields. The lookup goes by phone, so this value is
  // what makes the next sale find the same customer.
  const fields = { shopId, phone, mobile: phone, name, tags }
  const customer = await createOrGetCustomerByPhone(tenantId, fields)
  if (!customer?.id) throw new Error('Failed to resolve default customer')
  return withName(customer)
}

/** The business has this customer from its first day on, so that a clerk need not be allowed to create any. */
export function createOrGetCustomerByPhone(
  database: Database,
  user: Pick<SyncContext, 'userId' | 'permissions'>,
): CustomerService {
  // The shop is no part of the search, so one such customer serves all shops of a tenant.
  const find = async (tenantId: string, phone: string) => {
    const ofPhone = [Q.where('phone', phone), Q.where('is_deleted', false), Q.take(1)]
    const customers = recordsOf(database, 'customers')
    const [customer] = await customers.query(Q.where('tenant_id', tenantId), ...ofPhone).fetch()
    return customer
  }
  // The first search runs outside the writer. Only when it finds nothing are the write options
  // built and the writer entered, so the usual sale does neither.
  return async (tenantId, { shopId, tags, ...fields }) =>
    (await find(tenantId, fields.phone)) ??
    dbWriter(
      database,
      async () => {
        // Another sale may have created it while this one waited.
        const known = await find(tenantId, fields.phone)
        // With no operations the writer has nothing to save and only hands on the customer found.
        if (known) return { ops: [], result: known }
        const created = recordsOf(database, 'customers').prepareCreate((row) => {
          // The shop id was taken out of the fields above and goes only into the write options.
          // Tags are stored as JSON text.
          setFields(row, fields, {
            tenantId,
            pinyin: pinyinLetters(tonelessPinyin(fields.name)),
            tags: JSON.stringify(tags),
            createdBy: user.userId,
            isDeleted: false,
          })
        })
        return { ops: [created], result: created }
      },
      buildUserSyncWriteOptions({ ...user, tenantId, shopId }),
    )
}

/**
 * Copies just the three fields, so that callers get a plain object even when a database record
 * came in.
 */
function withName({ id, name, phone }: RequiredCustomer): RequiredCustomer {
  return { id, name: name || DEFAULT_CUSTOMER.NAME, phone }
}

/** Opens the demo business with its two shops, and hires the people who work there. */

import { generateId } from '@corvane/shared/catalog'
import { DEFAULT_CUSTOMER, SYSTEM_ROLES } from '@corvane/shared/records'
import { createBusiness } from '../accounts/newBusiness'
import { hashSecret } from '../accounts/secrets'
import { insertRows } from '../accounts/sharedRows'
import { createUser } from '../accounts/users'
import type { Sql } from '../database/database'
import type { Shop } from './business'
import type { Customer } from './partners'
import { readIds } from './storedIds'

/**
 * findOccupant knows the demo shop by this name. With another name here, a shop seeded before
 * counts as somebody else's business, and seed refuses to run.
 */
export const DEMO_BUSINESS = '云裳女装'

/** Numbers that nobody has. */
export const DEMO_PHONES = {
  owner: '13900000000',
  manager: '13900000001',
  salesperson: '13900000002',
} as const

export interface OpenedShops {
  readonly tenantId: string
  readonly ownerId: string
  readonly main: Shop
  readonly branch: Shop
  /** Whoever buys without giving a name. */
  readonly walkIn: Customer
}

export async function openShops(sql: Sql, password: string): Promise<OpenedShops> {
  // One hash serves all three people, who therefore share the password.
  const passwordHash = await hashSecret(password)
  const owner = { name: '林老板', phone: DEMO_PHONES.owner, passwordHash }
  const business = await createBusiness(sql, { name: DEMO_BUSINESS, shopName: '总店', owner })
  // An empty answer is taken to mean that the number is in use, as it is in hire.
  if (!business) throw phoneTaken(owner.phone)
  const { tenantId, shopId, ownerId } = business
  const branchId = generateId()
  await insertRows(sql, tenantId, 'shops', [
    {
      id: branchId,
      name: '东街分店',
      is_default: false,
      is_headquarters: false,
      status: 'active',
      created_by: ownerId,
    },
  ])

  // Reads the roles of the new tenant, so it needs the tenantId from createBusiness; hire looks
  // them up by code.
  const roleIdOf = await readIds(sql, tenantId, 'roles', 'code')
  async function hire(name: string, phone: string, role: string, workplace: string) {
    const shopRoles = [{ shopId: workplace, roleId: roleIdOf(role), isDefault: true }]
    const work = { tenantId, shopRoles, createdBy: ownerId }
    const userId = await createUser(sql, { ...work, name, phone, passwordHash })
    if (!userId) throw phoneTaken(phone)
    return userId
  }
  const managerId = await hire('陈店长', DEMO_PHONES.manager, SYSTEM_ROLES.MANAGER, shopId)
  const salespersonId = await hire(
    '小周',
    DEMO_PHONES.salesperson,
    SYSTEM_ROLES.SALESPERSON,
    branchId,
  )

  const { NAME, PHONE } = DEFAULT_CUSTOMER
  // The walk-in customer isn't inserted here but found by the default phone number, so the row
  // must exist by now.
  const customerIdOf = await readIds(sql, tenantId, 'customers', 'phone')
  // The stockroom picks a writer from staff, so neither list may be empty: pick throws when there
  // is nothing to pick.
  return {
    tenantId,
    ownerId,
    main: { id: shopId, staff: [ownerId, managerId] },
    branch: { id: branchId, staff: [salespersonId] },
    walkIn: { type: 'customer', id: customerIdOf(PHONE), name: NAME, isReseller: false },
  }
}

/**
 * Returned, not thrown, so that the throw at the caller tells the type checker that the value
 * exists afterwards.
 */
function phoneTaken(phone: string): Error {
  return new Error(`${phone} was taken a moment ago`)
}

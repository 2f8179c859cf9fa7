/** What a business needs from its first minute: without these rows no sale is possible. */

import {
  DEFAULT_SKU_IDENTIFIERS,
  generateDefaultSkuCode,
  generateId,
  INVENTORY_SALE_PRODUCT_CODE,
  SYSTEM_SEED_CATEGORY_NAMES,
  SYSTEM_SEED_COLOR_NAMES,
  SYSTEM_SEED_SIZE_NAMES,
  UNCATEGORIZED_CATEGORY_NAME,
} from '@corvane/shared/catalog'
import { DEFAULT_CUSTOMER, SYSTEM_ROLE_CONFIGS, SYSTEM_ROLES } from '@corvane/shared/records'
import type { Sql } from '../database/database'
import { insertRows } from './sharedRows'
import { createUser, type NewUser } from './users'

export interface NewBusiness {
  readonly name: string
  readonly shopName: string
  readonly owner: Omit<NewUser, 'tenantId' | 'shopRoles'>
}

export interface Business {
  readonly tenantId: string
  readonly shopId: string
  readonly ownerId: string
}

/** Nothing when the owner's phone has an account already. */
export async function createBusiness(
  sql: Sql,
  { name, shopName, owner }: NewBusiness,
): Promise<Business | undefined> {
  const tenantId = generateId()
  const shopId = generateId()
  const roles = SYSTEM_ROLE_CONFIGS.map((role) => ({ ...role, id: generateId() }))
  const ownerRole = roles.find(({ code }) => code === SYSTEM_ROLES.SUPER_ADMIN)
  const shopRoles = ownerRole ? [{ shopId, roleId: ownerRole.id, isDefault: true }] : []
  const ownerId = await createUser(sql, { ...owner, tenantId, shopRoles })
  if (!ownerId) return undefined

  await insertRows(sql, tenantId, 'tenants', [
    { id: tenantId, name, status: 'active', voice_input_enabled: true },
  ])
  await insertRows(sql, tenantId, 'shops', [
    { id: shopId, name: shopName, is_default: true, is_headquarters: true, status: 'active' },
  ])
  await insertRows(
    sql,
    tenantId,
    'roles',
    roles.map((role) => ({ ...role, permissions: JSON.stringify(role.permissions) })),
  )
  await seedCatalogue(sql, tenantId)
  await insertRows(sql, tenantId, 'customers', [
    {
      name: DEFAULT_CUSTOMER.NAME,
      pinyin: 'sanhu',
      phone: DEFAULT_CUSTOMER.PHONE,
      tags: JSON.stringify(DEFAULT_CUSTOMER.TAGS),
    },
  ])
  return { tenantId, shopId, ownerId }
}

async function seedCatalogue(sql: Sql, tenantId: string): Promise<void> {
  const colors = named(SYSTEM_SEED_COLOR_NAMES)
  const sizes = named(SYSTEM_SEED_SIZE_NAMES)
  const categories = named(SYSTEM_SEED_CATEGORY_NAMES)
  await insertRows(sql, tenantId, 'colors', colors)
  await insertRows(sql, tenantId, 'sizes', sizes)
  await insertRows(sql, tenantId, 'product_categories', categories)

  const productId = generateId()
  const productBusinessId = generateId()
  await insertRows(sql, tenantId, 'products', [
    {
      id: productId,
      business_id: productBusinessId,
      code: INVENTORY_SALE_PRODUCT_CODE,
      pinyin: 'kucun',
      category_id: idOf(categories, UNCATEGORIZED_CATEGORY_NAME),
      is_pack_price: false,
      images: '[]',
      status: 'active',
      spec_mode: 'single',
      ...firstVersion(),
    },
  ])
  await insertRows(sql, tenantId, 'product_skus', [
    {
      product_id: productId,
      business_id: generateId(),
      product_business_id: productBusinessId,
      sku: generateDefaultSkuCode(INVENTORY_SALE_PRODUCT_CODE),
      color_id: idOf(colors, DEFAULT_SKU_IDENTIFIERS.COLOR_NAME),
      size_id: idOf(sizes, DEFAULT_SKU_IDENTIFIERS.SIZE_NAME),
      is_pack_price: false,
      ...firstVersion(),
    },
  ])
}

interface NamedRow {
  readonly id: string
  readonly name: string
  readonly sort_order: number
}

function named(names: readonly string[]): readonly NamedRow[] {
  return names.map((name, place) => ({ id: generateId(), name, sort_order: place }))
}

function idOf(rows: readonly NamedRow[], name: string): string {
  const row = rows.find((candidate) => candidate.name === name)
  if (!row) throw new Error(`A new business has no ${name}`)
  return row.id
}

function firstVersion() {
  return { sequence: 1, event_type: 'created', is_latest: true, event_id: generateId() }
}

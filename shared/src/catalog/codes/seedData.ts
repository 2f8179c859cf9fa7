/** The few catalogue records that the system itself creates and relies on. */

import { BusinessValidationError } from '../../records/validation/issues'
import { type AttributeKind, DEFAULT_SKU_IDENTIFIERS, SKIP_SKU_ATTRIBUTE_NAMES } from './codes'

export const UNCATEGORIZED_CATEGORY_NAME = '未分类'
/** The product under which stock is sold without naming a style. */
export const INVENTORY_SALE_PRODUCT_CODE = '库存'
export const SYSTEM_SEED_PROTECTED_ERROR_CODE = 'SYSTEM_SEED_PROTECTED'

/**
 * Both the default name and the "not split" name are reserved, each on its own axis only: 均码 is no
 * system colour.
 */
export const SYSTEM_SEED_COLOR_NAMES: readonly string[] = [
  DEFAULT_SKU_IDENTIFIERS.COLOR_NAME,
  SKIP_SKU_ATTRIBUTE_NAMES.COLOR,
]
export const SYSTEM_SEED_SIZE_NAMES: readonly string[] = [
  DEFAULT_SKU_IDENTIFIERS.SIZE_NAME,
  SKIP_SKU_ATTRIBUTE_NAMES.SIZE,
]
export const SYSTEM_SEED_CATEGORY_NAMES: readonly string[] = [UNCATEGORIZED_CATEGORY_NAME]

/** How far back a product's last sale and last stock-in in a shop count as recent. */
export const PRODUCT_SHOP_ACTIVITY_LOOKBACK_DAYS = 90
export const PRODUCT_SHOP_ACTIVITY_HINT_DAYS = [7, 30, 90] as const

type Name = string | null | undefined

/**
 * Compares the trimmed name exactly, so " 均色 " counts and a longer name that contains 均色 doesn't.
 */
export function isSystemSeedColorName(name: Name): boolean {
  return SYSTEM_SEED_COLOR_NAMES.includes(trimmed(name))
}

export function isSystemSeedSizeName(name: Name): boolean {
  return SYSTEM_SEED_SIZE_NAMES.includes(trimmed(name))
}

export function isSystemSeedCategoryName(name: Name): boolean {
  return SYSTEM_SEED_CATEGORY_NAMES.includes(trimmed(name))
}

/**
 * Whatever isn't a colour is looked up among the sizes, which holds only while AttributeKind has
 * two members.
 */
export function isSystemSeedAttributeName(kind: AttributeKind, name: Name): boolean {
  return kind === 'color' ? isSystemSeedColorName(name) : isSystemSeedSizeName(name)
}

/** False for kinds of master data without system records, such as brands. */
export function isSystemSeedMasterDataName(kind: string, name: Name): boolean {
  if (kind === 'color' || kind === 'size') return isSystemSeedAttributeName(kind, name)
  // Any other kind ends here as false, so the guards below never stop it.
  return kind === 'category' && isSystemSeedCategoryName(name)
}

export function isInventorySaleProductCode(productCode: Name): boolean {
  return trimmed(productCode) === INVENTORY_SALE_PRODUCT_CODE
}

/**
 * Goes by the name alone, without looking up a record. An ordinary name returns silently; a
 * reserved one throws with the trimmed name in the message.
 */
export function assertSystemSeedAttributeMutable(
  kind: AttributeKind,
  name: Name,
  action: 'create' | 'delete',
): void {
  if (!isSystemSeedAttributeName(kind, name)) return
  const verb = action === 'create' ? '创建' : '删除'
  throw new BusinessValidationError(`不允许${verb}系统预留的「${trimmed(name)}」`)
}

/**
 * Covers categories as well as colours and sizes. The message depends on the action only and
 * doesn't name the record.
 */
export function assertSystemSeedMasterDataMutable(
  kind: string,
  name: Name,
  action: 'update' | 'delete',
): void {
  if (!isSystemSeedMasterDataName(kind, name)) return
  throw new BusinessValidationError(
    action === 'update' ? '系统预置数据不可修改' : '系统预置数据不可删除',
  )
}

/**
 * Only words the message; whether the product is protected must be decided before, for example
 * with isInventorySaleProductCode.
 */
export function systemSeedProductProtectedMessage(productName: Name): string {
  return `「${trimmed(productName)}」是系统预置商品，不可修改或删除`
}

/**
 * A missing name becomes the empty text, which is in none of the reserved lists, so it is never
 * taken for a system record.
 */
function trimmed(name: Name): string {
  return name?.trim() ?? ''
}

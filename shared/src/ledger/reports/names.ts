/** Which name a report or a screen header shows for a supplier or a shop. */

import { ownValue } from '../../sync/rows/ownValue'
import { isDeletedSupplierName } from '../../sync/rows/tombstones'
import type { PartnerType } from '../balances/moneyFlows'

export const SHOP_DISPLAY_NAME_FALLBACK = '门店'

/** What people call a buyer who isn't on file. */
export const WALK_IN_DISPLAY_NAME = '散客'

const SUPPLIER_DISPLAY_NAME_FALLBACK = '未知供应商'

type MaybeText = string | null | undefined

interface NamedShop {
  readonly id: string
  readonly name?: MaybeText
}

interface SupplierRow {
  readonly supplierId: string
  readonly supplierName: string
}

/** Documents keep the name of their day; the supplier's current one is shown while there is one. */
export function resolveSupplierDisplayName(recordedName: string, currentName?: MaybeText): string {
  const names = [currentName?.trim() ?? '', recordedName.trim()]
  return (
    names.find((name) => name && !isDeletedSupplierName(name)) ?? SUPPLIER_DISPLAY_NAME_FALLBACK
  )
}

/** Whom a document was written for. */
export function resolvePartnerDisplayName(
  partnerType: PartnerType,
  recordedName: MaybeText,
): string {
  if (partnerType === 'supplier') return resolveSupplierDisplayName(recordedName ?? '')
  return recordedName?.trim() || WALK_IN_DISPLAY_NAME
}

export function applySupplierMasterNamesToRanking<Row extends SupplierRow>(
  rows: readonly Row[],
  currentNames: Readonly<Record<string, MaybeText>>,
): readonly Row[] {
  return rows.map((row) => ({
    ...row,
    supplierName: resolveSupplierDisplayName(
      row.supplierName,
      ownValue(currentNames, row.supplierId),
    ),
  }))
}

/** An empty fallback tells the caller that the shop has no name to show. */
export function resolveShopDisplayName(
  shops: readonly NamedShop[],
  shopId?: MaybeText,
  fallback: string = SHOP_DISPLAY_NAME_FALLBACK,
): string {
  if (!shopId) return fallback
  return shops.find((shop) => shop.id === shopId)?.name?.trim() || fallback
}

/** How many pieces a pack of the product holds: one row, which comes back when the unit is given anew. */

import { isValidPackRatio } from '@corvane/shared/catalog'
import { assertCanDeleteProductUnitConversion } from '@corvane/shared/records'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { type ProductUnitConversion, recordsOf } from '../../database/models'
import { setFields } from '../../database/recordClass'

export interface PackConversionInput {
  readonly packUnitName: string
  readonly packRatio: number
}

export interface PackConversionPatch {
  readonly tenantId: string
  readonly productBusinessId: string
  readonly existing: ProductUnitConversion | undefined
  readonly isPackPrice: boolean
  /** Left out it stays, null takes it away. */
  readonly packConversion?: PackConversionInput | null | undefined
}

/** The product's row, else the one that was removed last. */
export async function fetchPackConversionToPatch(
  database: Database,
  tenantId: string,
  productBusinessId: string,
): Promise<ProductUnitConversion | undefined> {
  const rows = await recordsOf(database, 'product_unit_conversions')
    .query(
      Q.where('tenant_id', tenantId),
      Q.where('product_business_id', productBusinessId),
      Q.sortBy('is_deleted', Q.asc),
      Q.sortBy('last_modified', Q.desc),
      Q.take(1),
    )
    .fetch()
  return rows[0]
}

export function resolvePackConversionPatchOps(
  database: Database,
  { packConversion, existing, isPackPrice, ...product }: PackConversionPatch,
): readonly Model[] {
  if (packConversion === undefined) return []
  if (packConversion === null) {
    if (!existing || existing.isDeleted) return []
    assertCanDeleteProductUnitConversion(isPackPrice)
    return [existing.prepareUpdate((row) => setFields(row, { isDeleted: true }))]
  }
  const packUnitName = packConversion.packUnitName.trim()
  const { packRatio } = packConversion
  if (packUnitName === '' || !isValidPackRatio(packRatio)) return []
  const conversion = { packUnitName, packRatio, isDeleted: false }
  if (!existing) {
    const { tenantId, productBusinessId } = product
    return [
      recordsOf(database, 'product_unit_conversions').prepareCreate((row) => {
        setFields(row, conversion, { tenantId, productBusinessId })
      }),
    ]
  }
  const isSame =
    !existing.isDeleted &&
    existing.packUnitName === packUnitName &&
    existing.packRatio === packRatio
  return isSame ? [] : [existing.prepareUpdate((row) => setFields(row, conversion))]
}

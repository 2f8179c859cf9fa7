/**
 * A document line keeps the product as it was written, so that an old sale reads the same after
 * the catalogue has changed.
 */

import { z } from 'zod'
import type { DocumentLineTable } from '../tables/manifest'
import { ownValue } from './ownValue'

const filledText = z.string().trim().min(1)

/** Stored rows hold null where nothing was known. */
const optionalBusinessId = z.guid().nullish()

export const documentLineSnapshotDisplaySchema = z.object({
  productCode: filledText,
  sku: filledText,
  colorName: filledText,
  sizeName: filledText,
})

export const documentLineSnapshotCoreSchema = documentLineSnapshotDisplaySchema.extend({
  skuBusinessId: z.guid(),
  productBusinessId: optionalBusinessId,
})

/** Goods may go back to a supplier without having been in the catalogue. */
export const documentLineSnapshotCoreWithoutSkuBusinessIdSchema =
  documentLineSnapshotDisplaySchema.extend({
    skuBusinessId: optionalBusinessId,
    productBusinessId: optionalBusinessId,
  })

export type DocumentLineSnapshotSchema =
  typeof documentLineSnapshotCoreSchema | typeof documentLineSnapshotCoreWithoutSkuBusinessIdSchema

export interface LineSnapshotIssue {
  readonly path: readonly PropertyKey[]
  readonly message: string
}

export type LineSnapshotCheck =
  { readonly ok: true } | { readonly ok: false; readonly issues: readonly LineSnapshotIssue[] }

const SCHEMAS: Readonly<Record<DocumentLineTable, DocumentLineSnapshotSchema>> = {
  sales_order_details: documentLineSnapshotCoreSchema,
  purchase_order_details: documentLineSnapshotCoreSchema,
  purchase_return_details: documentLineSnapshotCoreWithoutSkuBusinessIdSchema,
  sales_exchange_return_details: documentLineSnapshotCoreSchema,
  sales_exchange_out_details: documentLineSnapshotCoreSchema,
  inventory_check_details: documentLineSnapshotCoreSchema,
  inventory_transfer_details: documentLineSnapshotCoreSchema,
}

export function isDocumentLineSnapshotDetailTable(table: string): boolean {
  return Object.hasOwn(SCHEMAS, table)
}

export function getDocumentLineSnapshotSchemaForDetailTable(
  table: string,
): DocumentLineSnapshotSchema | undefined {
  return ownValue(SCHEMAS, table)
}

/** Throws for a table whose rows are not document lines. */
export function validateDocumentLineSnapshotForDetailTable(
  table: string,
  record: unknown,
): LineSnapshotCheck {
  const schema = getDocumentLineSnapshotSchemaForDetailTable(table)
  if (!schema) throw new Error(`[documentLineSnapshot] Unsupported detail table: ${table}`)
  const result = schema.safeParse(record)
  return result.success ? { ok: true } : { ok: false, issues: result.error.issues }
}

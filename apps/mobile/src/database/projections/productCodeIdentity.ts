/** A product is known by its code. Pulled records and document lines call it `productCode`, products `code`. */

import { readSyncRecordField } from '@corvane/shared/sync'

interface CodedRecord {
  readonly code?: unknown
  readonly productCode?: unknown
}

export function resolveIncomingProductIdentity(record: CodedRecord): {
  readonly productCode: string | undefined
} {
  const { code, productCode } = record
  const found = readSyncRecordField({ code, productCode }, 'productCode', 'code')
  return { productCode: found || undefined }
}

export function resolveStoredProductIdentity(record: CodedRecord): { readonly code: string } {
  const { code, productCode } = record
  return { code: readSyncRecordField({ code, productCode }, 'code', 'productCode') }
}

/*
 * Leads from a listed account movement to its document. The kind picks the table and the id the
 * record, which must then pass the checks on tenant, deletion and shop. A refusal goes through
 * alertAndDenyNavigation and yields false.
 */
import type { Database } from '@nozbe/watermelondb'
import { recordsOf } from '../../database/models'
import { findOptionalById } from '../../database/queries/versionedRows'
import { FINANCIAL_TABLES } from '../../documents/detail/kinds/financialAmount'
import { createLogger } from '../../log/logger'
import type { AccountMovement } from '../../queries/reports/finance'
import type { MainNavigation } from '../../ui/navigation/useMainNavigation'
import { alertAndDenyNavigation } from './denyNavigation'

const logger = createLogger('openAccountFlowDocument')

/** Documents of two kinds may have one id. */
export function accountFlowListKey({
  documentKind,
  id,
}: Pick<AccountMovement, 'documentKind' | 'id'>): string {
  // A receipt with id 7 gets the key "receipt-7".
  return `${documentKind}-${id}`
}

/** Opens the receipt, payment or expense behind a movement; false when it isn't the user's to see. */
export async function openAccountFlowDocument({
  database,
  navigation,
  item: { id, documentKind },
  tenantId,
  shopId,
}: {
  readonly database: Database
  readonly navigation: Pick<MainNavigation, 'navigate'>
  readonly item: Pick<AccountMovement, 'id' | 'documentKind'>
  readonly tenantId: string
  readonly shopId?: string | undefined
}): Promise<boolean> {
  const record = await findOptionalById(recordsOf(database, FINANCIAL_TABLES[documentKind]), id)
  // Shops are compared only when both sides name one. Shop 's' against 't' fails, but a record
  // with an empty shop passes.
  const isOfShop = !shopId || !record?.shopId || record.shopId === shopId
  // The user gets one message for all refusals; only the log tells a missing record from an
  // inaccessible one.
  if (!record || record.tenantId !== tenantId || record.isDeleted || !isOfShop) {
    return alertAndDenyNavigation(
      logger,
      '单据不存在或已删除',
      record ? 'Account flow document not accessible' : 'Account flow document not found',
      { id, documentKind, tenantId, shopId },
    )
  }
  // The raw row is passed as text, so its fields carry the database column names.
  navigation.navigate('FinancialDocumentDetail', {
    type: documentKind,
    document: JSON.stringify(record._raw),
  })
  return true
}

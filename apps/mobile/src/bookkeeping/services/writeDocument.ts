/** What writing a document of any kind has in common. */

import { atPresentTime } from '@corvane/shared/catalog'
import type { PreparedDocument } from '../../database/queries/documentVersion'
import { buildRequiredUserSyncWriteOptions } from '../../services/rights/writeOptions'
import { dbWriter } from '../dbWriter'
import type { EventStore } from '../eventStore'
import type { Entry, Partner } from '../moneyRows'
import { assertActivePartner, type PartnerDocumentTable, partnerLinkFor } from '../partnerGuards'
import type { ProductAuthor } from '../product/creation'

/** Who writes, where, and under which number. */
export interface DocumentInput {
  readonly tenantId: string
  readonly shopId: string
  readonly billNo: string
  readonly operatedBy: string
  readonly permissions: readonly string[]
  /** The day that the user chose; today unless given. */
  readonly billDate?: Date | undefined
  readonly remark?: string | undefined
}

export interface WrittenDocument {
  readonly id: string
  readonly billNo: string
}

/** `build` reads first and prepares then. */
export function writeDocument(
  store: EventStore,
  input: DocumentInput,
  build: (entry: Entry) => Promise<PreparedDocument>,
): Promise<WrittenDocument> {
  const { tenantId, shopId, billNo, operatedBy, remark } = input
  const occurredAt = atPresentTime(input.billDate)
  return dbWriter(
    store.database,
    async () => {
      const ops = await build({ tenantId, shopId, billNo, operatedBy, remark, occurredAt })
      return { ops, result: { id: ops[0].id, billNo } }
    },
    buildRequiredUserSyncWriteOptions({ ...input, userId: operatedBy }),
  )
}

/** For what the document creates in the catalogue on its way. */
export function authorOf({
  tenantId,
  shopId,
  operatedBy: userId,
  billNo: originBillNo,
}: DocumentInput): ProductAuthor {
  return { tenantId, shopId, userId, originBillNo }
}

export async function readPartner(
  { database }: EventStore,
  table: PartnerDocumentTable,
  tenantId: string,
  { id: partnerId, name: partnerName }: { readonly id: string; readonly name?: string | undefined },
): Promise<Partner> {
  const link = partnerLinkFor(table)
  const partner = await assertActivePartner({ database, tenantId, link, partnerId, partnerName })
  return { type: link.role, id: partner.id, name: partner.name }
}

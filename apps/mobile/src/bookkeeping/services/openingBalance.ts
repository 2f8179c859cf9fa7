/** What a partner owed before the first document. A correction tells which balance it was based on. */

import { generateId } from '@corvane/shared/catalog'
import {
  buildOpeningBalanceAdjustment,
  buildOpeningBalanceSnapshot,
  inPartnerTerms,
  isOpeningBalanceSource,
  OPENING_BALANCE_PENDING_MESSAGE,
  OPENING_BALANCE_RESOURCE,
  type OpeningBalancePartner,
  type OpeningBalanceSnapshot,
  openingBalanceLogAction,
} from '@corvane/shared/ledger'
import { ValidationError } from '@corvane/shared/records'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { type PartnerArFlow, recordsOf } from '../../database/models'
import { setFields } from '../../database/recordClass'
import type { EventStore } from '../eventStore'
import type { Entry, Partner } from '../moneyRows'
import { assertActivePartner, PARTNER_LINKS } from '../partnerGuards'
import { createOperationLogService } from './operationLog'
import { type DocumentInput, writeDocument } from './writeDocument'

/**
 * Keeps a partner's opening balance as rows of partner_ar_flows and works the present balance out
 * from them on reading. prepareOpeningBalance gives the first row to the batch that creates the
 * partner. adjustOpeningBalance later reads the balance, refuses while one of its rows is still
 * unsynced, and otherwise adds a further row together with a log entry. Both build their row in
 * prepareFlow.
 */
type Owner = Pick<Partner, 'type' | 'id'>

/** For the batch that creates the partner; above 0 it is a debt. A balance of 0 has no flow. */
export function prepareOpeningBalance(
  database: Database,
  entry: Omit<Entry, 'billNo'>,
  partner: Owner,
  openingBalance: number,
): readonly Model[] {
  if (openingBalance === 0) return []
  // Callers state a debt as a positive number whichever kind of partner it is; the sign that the
  // flow needs depends on the partner's type.
  const amount = inPartnerTerms(partner.type, openingBalance)
  const reference = { referenceType: 'adjustment', referenceNo: 'OPEN' }
  return [prepareFlow(database, entry, partner, { id: generateId(), amount, ...reference })]
}

export interface OpeningBalanceInput extends Omit<DocumentInput, 'billNo' | 'billDate'> {
  readonly partner: Owner
  /** Above 0 a debt, below 0 a prepayment. */
  readonly openingBalance: number
}

export async function adjustOpeningBalance(
  store: EventStore,
  input: OpeningBalanceInput,
): Promise<void> {
  const { database } = store
  const { tenantId, shopId, operatedBy: userId, partner, openingBalance } = input
  // One id ties the correction together: it is the document's number, the id of the flow and the
  // resource that the log entry points to.
  const id = generateId()
  await writeDocument(store, { ...input, billNo: id }, async (entry) => {
    const link = PARTNER_LINKS[partner.type]
    await assertActivePartner({ database, tenantId, link, partnerId: partner.id })
    const owner = { tenantId, shopId, partnerType: partner.type, partnerId: partner.id }
    // The balance is read inside the callback, so the correction rests on the rows as they are
    // when it is written, not on a figure that the screen loaded earlier. isPending is split off
    // because it is no part of the snapshot.
    const { isPending, ...snapshot } = await readOpeningBalance(database, owner)
    if (isPending) throw new ValidationError(OPENING_BALANCE_PENDING_MESSAGE)
    // `openingBalance` is the balance wanted in the end, and the adjustment is built against the
    // snapshot. `changes` goes to the log entry, the rest becomes the flow.
    const { changes, ...flow } = buildOpeningBalanceAdjustment(snapshot, openingBalance, id)
    return [
      prepareFlow(database, entry, partner, { id, ...flow }),
      createOperationLogService(database).prepareLogOp({
        userId,
        tenantId,
        operationType: 'update',
        module: partner.type,
        action: openingBalanceLogAction(partner.type),
        resourceType: OPENING_BALANCE_RESOURCE,
        resourceId: id,
        changes,
      }),
    ]
  })
}

/** A change that the server hasn't seen can't be the basis of another one. */
export async function readOpeningBalance(
  database: Database,
  owner: OpeningBalancePartner,
): Promise<OpeningBalanceSnapshot & { readonly isPending: boolean }> {
  const flows = await fetchOpeningFlows(database, owner)
  // The owner's fields are spread into each row, which is sound because the query has already
  // limited the rows to this tenant, shop and partner.
  const snapshot = buildOpeningBalanceSnapshot(
    owner,
    flows.map(({ id, amount, referenceType, referenceNo }) => ({
      ...owner,
      id,
      amount,
      referenceType,
      referenceNo,
    })),
  )
  // A single unsynced row is enough to make the balance pending. With no rows at all `some` is
  // false, so a partner without an opening balance can be given one.
  return { ...snapshot, isPending: flows.some(({ syncStatus }) => syncStatus !== 'synced') }
}

async function fetchOpeningFlows(
  database: Database,
  { tenantId, shopId, partnerType, partnerId }: OpeningBalancePartner,
): Promise<readonly PartnerArFlow[]> {
  const flows = await recordsOf(database, 'partner_ar_flows')
    .query(
      Q.where('tenant_id', tenantId),
      Q.where('shop_id', shopId),
      Q.where('partner_id', partnerId),
      Q.where('partner_type', partnerType),
      Q.where('is_deleted', false),
    )
    .fetch()
  // The query also finds the partner's ordinary flows, such as those of documents, so the opening
  // ones are picked out afterwards.
  return flows.filter(isOpeningBalanceSource)
}

interface OpeningFlow {
  readonly id: string
  readonly amount: number
  readonly referenceType: string
  readonly referenceNo: string
}

function prepareFlow(
  database: Database,
  { tenantId, shopId, operatedBy, occurredAt, remark }: Omit<Entry, 'billNo'>,
  { type: partnerType, id: partnerId }: Owner,
  { id, ...flow }: OpeningFlow,
): Model {
  return recordsOf(database, 'partner_ar_flows').prepareCreate((row) => {
    // WatermelonDB gives a new record an id of its own, and `id` can't be assigned on the model,
    // so it is set on the raw record. Without this the log entry would point to a row that doesn't
    // exist.
    Object.assign(row._raw, { id })
    setFields(row, { tenantId, shopId, operatedBy, remark, partnerType, partnerId, ...flow })
    // occurredAt is the time that the entry carries for the business, operatedAt the moment at
    // which the row is made.
    setFields(row, { flowType: 'adjust', occurredAt, operatedAt: new Date(), isDeleted: false })
  })
}

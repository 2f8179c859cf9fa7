/**
 * Voiding removes nothing: the document gets a last version, and everything that it moved is moved back by
 * rows of the opposite sign.
 */

import {
  buildPaymentBillNo,
  buildReceiptBillNo,
  isDocumentTerminalCancelled,
  reversalOf,
} from '@corvane/shared/ledger'
import { ValidationError } from '@corvane/shared/records'
import type { DocumentHeaderTable } from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { prepareStockBack } from '../../database/queries/stockBack'
import type { RecordOf } from '../../database/recordClass'
import {
  assertCanWriteSyncTable,
  buildCancelSyncWriteOptions,
} from '../../services/rights/writeOptions'
import { dbWriter } from '../dbWriter'
import type { DocumentState, EventStore } from '../eventStore'
import type { DocumentHeaderEvents } from '../events'
import { type MoneyInput, prepareMoneyRow, preparePartnerFlows } from '../moneyRows'
import { assertInShop } from '../ownShop'
import { fetchEffects, readStockBack } from './movedByDocument'

/**
 * The bill number names the document, and shopId is the shop the user works in, which is checked
 * against the document's own.
 */
export interface CancelDocumentInput {
  readonly tenantId: string
  readonly shopId: string
  readonly billNo: string
  readonly reason?: string | undefined
  readonly operatedBy: string
  readonly permissions: readonly string[]
}

/**
 * Voids any kind of document in one write. The checks run first, then all reads, and only then are
 * rows prepared, so a refusal leaves nothing behind. Callers add their own conditions with
 * assertCancellable and their own rows with readMore.
 */
export async function cancelDocument<Table extends DocumentHeaderTable>(
  store: EventStore,
  events: DocumentHeaderEvents<Table>,
  input: CancelDocumentInput,
  assertCancellable: (state: DocumentState<Table>) => void | Promise<void> = () => {},
  /** Beside goods and money. It reads first and prepares then. */
  readMore: (state: DocumentState<Table>) => Promise<() => readonly Model[]> = async () => () => [],
): Promise<void> {
  const { table } = events
  const { tenantId, billNo, operatedBy, reason, permissions } = input
  // The right to void is checked before the database is touched.
  assertCanWriteSyncTable(permissions, { table, record: { status: 'cancelled' }, label: '作废' })
  await dbWriter(
    store.database,
    async () => {
      // The latest version is read within the writer callback, so the checks below judge the same
      // state that prepareCancel builds on.
      const state = await store.getLatestState(table, billNo, tenantId)
      if (!state) throw new ValidationError(`找不到单据 ${billNo}，请同步后重试`)
      // A second void has to stop here, or goods and money could be moved back twice.
      if (isDocumentTerminalCancelled(state)) throw new ValidationError(`单据 ${billNo} 已作废`)
      await assertInShop(store.database, state, input.shopId)
      await assertCancellable(state)
      // Both reads return functions instead of rows. WatermelonDB expects prepared records to
      // reach the batch without waiting in between, so no await may come after the first
      // preparation.
      const prepareReversal = await readEffects(store.database, table, input)
      const prepareMore = await readMore(state)
      return {
        ops: [
          ...events.prepareCancel(store, state, { operatedBy, reason }),
          ...prepareReversal(),
          ...prepareMore(),
        ],
        result: undefined,
      }
    },
    buildCancelSyncWriteOptions({ ...input, userId: operatedBy }),
  )
}

/** Reads what the document has moved, and answers with what prepares the way back. */
async function readEffects(
  database: Database,
  headerTable: DocumentHeaderTable,
  { reason, ...cancel }: CancelDocumentInput,
): Promise<() => readonly Model[]> {
  const { billNo } = cancel
  // The four reads do not depend on each other. Receipts and payments that came with the document
  // have bill numbers of their own, derived from the document's, and are looked up by those.
  const [movements, flows, receipts, payments] = await Promise.all([
    readStockBack(database, headerTable, cancel),
    fetchEffects(database, headerTable, 'partner_ar_flows', cancel),
    fetchEffects(database, headerTable, 'receipts', cancel, buildReceiptBillNo(billNo)),
    fetchEffects(database, headerTable, 'payments', cancel, buildPaymentBillNo(billNo)),
  ])
  // One entry serves all the reversing rows, so they share the time of the void and not that of
  // the document, and carry the reason as their remark.
  const entry = { ...cancel, remark: reason, occurredAt: new Date() }
  return () => [
    ...movements.map((back) => prepareStockBack(database, back, { ...entry, referenceNo: billNo })),
    ...flows.flatMap(({ partnerId: id, partnerType, amount, referenceType }) => {
      // A flow of 90 is answered with one of -90. Any partner type other than supplier is treated
      // as a customer.
      const partner = { id, type: partnerType === 'supplier' ? 'supplier' : 'customer' } as const
      return preparePartnerFlows(database, entry, partner, reversalOf(referenceType), [-amount])
    }),
    ...receipts.map((receipt) => {
      const { customerId: id, customerName: name } = receipt
      const customer = { type: 'customer', id: id ?? '', name: name ?? '' } as const
      return prepareMoneyRow(database, entry, customer, reversedMoney(receipt))
    }),
    ...payments.map((payment) => {
      const { supplierId: id, supplierName: name } = payment
      const supplier = { type: 'supplier', id: id ?? '', name: name ?? '' } as const
      return prepareMoneyRow(database, entry, supplier, reversedMoney(payment))
    }),
  ]
}

/**
 * Keeps the payment method, so the money goes back the way it came: a receipt of 50 gets a
 * counterpart of -50, marked as a cancellation.
 */
function reversedMoney(money: RecordOf<'receipts' | 'payments'>): MoneyInput {
  const { amount, paymentMethod, referenceType } = money
  return {
    amount: -amount,
    paymentMethod,
    referenceType: reversalOf(referenceType),
    action: 'cancel',
  }
}

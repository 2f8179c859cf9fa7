/** Voids receipts, payments and deposits: a second record takes the money back, and their orders are unpaid again. */

import {
  inPartnerTerms,
  MONEY_NUMBERS,
  type MoneyTable,
  resolveReferenceTypeForAction,
} from '@corvane/shared/ledger'
import { ValidationError } from '@corvane/shared/records'
import type { RecordOf } from '../../database/recordClass'
import { assertCanWriteSyncTable } from '../../services/rights/writeOptions'
import { readLinkedCancelRollbackTargets } from '../../services/sync/settlement/linkedOrders'
import type { EventStore } from '../eventStore'
import { type Partner, prepareMoneyRow, preparePartnerFlows, prepareWalletFlow } from '../moneyRows'
import { assertInShop } from '../ownShop'
import { type OrderShare, prepareOrderShares } from '../settlement'
import { readRecordInForce } from './recordInForce'
import { type DocumentInput, type WrittenDocument, writeDocument } from './writeDocument'

type MoneyRecord = RecordOf<MoneyTable>

/** `billNo` may be the source number or that of the receipt. */
export type ReverseMoneyInput = Omit<DocumentInput, 'billDate'>

/**
 * For money received from a customer; the work is the same as for a payment and differs by the
 * table.
 */
export function reverseReceipt(
  store: EventStore,
  input: ReverseMoneyInput,
): Promise<WrittenDocument> {
  return reverseMoney(store, 'receipts', input)
}

export function reversePayment(
  store: EventStore,
  input: ReverseMoneyInput,
): Promise<WrittenDocument> {
  return reverseMoney(store, 'payments', input)
}

/**
 * Reads the money by its number, makes sure it can be voided here, then returns three kinds of
 * rows together: the reversing record, the flow that corrects the wallet or the partner's account,
 * and the shares taken back from orders. Leaving one out would make the balances disagree.
 */
function reverseMoney(
  store: EventStore,
  table: MoneyTable,
  input: ReverseMoneyInput,
): Promise<WrittenDocument> {
  const { database } = store
  const { tenantId, permissions } = input
  // Brings either kind of number back to the source number, from which `readMoneyInForce` derives
  // both the number of the record and that of its reversal.
  const billNo = MONEY_NUMBERS[table].sourceOf(input.billNo)
  return writeDocument(store, { ...input, billNo }, async (entry) => {
    const money = await readMoneyInForce(store, table, entry)
    // Compares the shop of the stored money with the shop of this entry, so it can't be done
    // before the money is read.
    await assertInShop(database, { shopId: money.shopId, billNo }, entry.shopId)
    const referenceType = resolveReferenceTypeForAction(money.referenceType, 'cancel')
    // Comes this late because the right depends on the reference type, which is known only from
    // the stored record.
    assertCanWriteSyncTable(permissions, { table, record: { referenceType }, label: '作废' })
    const partner = partnerOf(money)
    const shares = await readSharesToTakeBack(store, table, { tenantId, billNo })
    const { amount, paymentMethod, referenceNo } = money
    // Only the record itself gets a negative amount here. For a deposit of 100 it says -100, while
    // the wallet flow gets 100 and `cancel`; for other money `inPartnerTerms` turns the 100 into
    // the amount for the partner's account.
    const reversal = { amount: -amount, paymentMethod, referenceType, referenceNo }
    return [
      prepareMoneyRow(database, entry, partner, { ...reversal, action: 'cancel' }),
      ...(money.referenceType === 'deposit'
        ? [prepareWalletFlow(database, entry, partner, { amount, action: 'cancel' })]
        : preparePartnerFlows(database, entry, partner, referenceType, [
            inPartnerTerms(partner.type, amount),
          ])),
      ...prepareOrderShares(store, shares, { sourceBillNo: billNo, operatedBy: entry.operatedBy }),
    ]
  })
}

/** Money that came with a document goes back with it. */
export function isReversedAlone(referenceType: string): boolean {
  return ['manual_receipt', 'manual_payment', 'deposit'].includes(referenceType)
}

async function readMoneyInForce(
  { database }: EventStore,
  table: MoneyTable,
  { tenantId, billNo }: Pick<DocumentInput, 'tenantId' | 'billNo'>,
): Promise<MoneyRecord> {
  // The same function gives both numbers: called with `cancel` it gives that of the reversal,
  // which is how an earlier voiding is noticed.
  const { numberOf } = MONEY_NUMBERS[table]
  const money = await readRecordInForce(
    database,
    table,
    { tenantId, billNo },
    { number: numberOf(billNo), reversalNumber: numberOf(billNo, 'cancel') },
  )
  if (isReversedAlone(money.referenceType)) return money
  throw new ValidationError(`这笔款项随单据 ${billNo} 收付，请作废该单据`)
}

function partnerOf(money: MoneyRecord): Partner {
  // Asks whether the field exists, not whether it is filled, so a receipt with a null `customerId`
  // still belongs to a customer. `in` also finds accessors on the prototype, where model classes
  // usually keep their fields.
  if ('customerId' in money) {
    return { type: 'customer', id: money.customerId ?? '', name: money.customerName ?? '' }
  }
  return { type: 'supplier', id: money.supplierId ?? '', name: money.supplierName ?? '' }
}

/**
 * Finds the orders this money was settled against and what each still has of it. The sign is
 * turned: an order that got 30 net gets a share of -30, and so owes that much again.
 */
async function readSharesToTakeBack(
  store: EventStore,
  table: MoneyTable,
  { tenantId, billNo: sourceBillNo }: Pick<DocumentInput, 'tenantId' | 'billNo'>,
): Promise<readonly OrderShare[]> {
  const direction = table === 'receipts' ? 'receipt' : 'payment'
  const source = { database: store.database, tenantId, direction, sourceBillNo } as const
  const targets = await readLinkedCancelRollbackTargets(source)
  const shares = await Promise.all(
    targets.map(async ({ orderTable, orderBillNo, netAmount }) => {
      const state = await store.getLatestState(orderTable, orderBillNo, tenantId)
      // An order without a known state gives an empty list, which `flat` drops, so it doesn't stop
      // the money from being voided.
      return state ? [{ table: orderTable, state, amount: -netAmount }] : []
    }),
  )
  return shares.flat()
}

/**
 * Receipts from customers and payments to suppliers that no document brought with it. They may settle
 * orders; what no order takes stays with the partner as a prepayment.
 */

import { inPartnerTerms, type PartnerType, type PaymentMethod } from '@corvane/shared/ledger'
import { formatCurrencyCompact, safeAdd } from '@corvane/shared/money'
import {
  assertPaymentForPersistence,
  assertReceiptForPersistence,
  isWalkInCustomerPhone,
  ValidationError,
  validatePayment,
} from '@corvane/shared/records'
import { SYNC_FIELD_MAX_LENGTHS } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { recordsOf } from '../../database/models'
import { findOptionalById } from '../../database/queries/versionedRows'
import { assertCanWriteSyncTable } from '../../services/rights/writeOptions'
import type { EventStore } from '../eventStore'
import { type Partner, prepareMoneyRow, preparePartnerFlows, prepareWalletFlow } from '../moneyRows'
import {
  computeLinkedOrderAllocations,
  type OrderShare,
  type OrderToSettle,
  prepareOrderShares,
  readOrderShares,
  splitLinkedReceiptAllocations,
} from '../settlement'
import {
  type DocumentInput,
  readPartner,
  type WrittenDocument,
  writeDocument,
} from './writeDocument'

/** `billNo` is the source number, from which the receipt's and its reversal's are made. */
interface MoneyInput extends DocumentInput {
  /**
   * The whole sum that changes hands, including any part that no order takes.
   */
  readonly amount: number
  readonly paymentMethod?: PaymentMethod | undefined
}

/**
 * Deposits extend `MoneyInput` directly, so they have no way to name orders.
 */
interface SettlingMoneyInput extends MoneyInput {
  /** In the order in which they are to be settled. */
  readonly orders?: readonly OrderToSettle[] | undefined
}

export interface ReceiptInput extends SettlingMoneyInput {
  readonly customerId: string
  readonly customerName?: string | undefined
}

export interface PaymentInput extends SettlingMoneyInput {
  readonly supplierId: string
  readonly supplierName?: string | undefined
}

/**
 * The table also decides which partner is read, which rights are checked and how long a reference
 * may be. The reference type marks money that was entered by itself; a deposit takes the table
 * from here but sets its own type.
 */
const MONEY_SIDES = {
  customer: { table: 'receipts', referenceType: 'manual_receipt' },
  supplier: { table: 'payments', referenceType: 'manual_payment' },
} as const

/**
 * This function is not async, so what the assertion or the rights check in `writeMoney` throws
 * reaches the caller at once and not as a rejected promise.
 */
export function createReceipt(store: EventStore, input: ReceiptInput): Promise<WrittenDocument> {
  assertReceiptForPersistence(input)
  const customer = { id: input.customerId, name: input.customerName }
  return writeMoney(store, input, { type: 'customer', ...customer, label: '收款' })
}

/**
 * Mirrors `createReceipt` for the other side: the partner type passed on here selects the payments
 * table and has orders looked up among the purchase orders.
 */
export function createPayment(store: EventStore, input: PaymentInput): Promise<WrittenDocument> {
  assertPaymentForPersistence(input)
  const supplier = { id: input.supplierId, name: input.supplierName }
  return writeMoney(store, input, { type: 'supplier', ...supplier, label: '付款' })
}

export interface DepositInput extends MoneyInput {
  readonly partner: Pick<Partner, 'type' | 'id'>
}

/** Money that a partner leaves with the shop in advance. It settles nothing. */
export function createDeposit(store: EventStore, input: DepositInput): Promise<WrittenDocument> {
  const { database } = store
  const { tenantId, permissions, partner, amount, paymentMethod } = input
  validatePayment(amount, amount, true)
  const { table } = MONEY_SIDES[partner.type]
  const referenceType = 'deposit'
  // Checked before `writeDocument` is called, so a user without the right causes no reads and no
  // rows.
  assertCanWriteSyncTable(permissions, { table, record: { referenceType }, label: '储值' })
  // A wallet flow stands where `writeMoney` has partner flows and order shares. The deposit is
  // thus kept apart from the partner's running debt, and no order changes.
  return writeDocument(store, input, async (entry) => {
    const owner = await readPartner(store, table, tenantId, partner)
    return [
      prepareMoneyRow(database, entry, owner, { amount, paymentMethod, referenceType }),
      prepareWalletFlow(database, entry, owner, { amount }),
    ]
  })
}

/**
 * The partner as the caller names it, before `readPartner` has looked it up. `label` is for the
 * rights check and goes no further.
 */
interface Payer {
  readonly type: PartnerType
  readonly id: string
  readonly name: string | undefined
  readonly label: string
}

/**
 * The shared path of receipts and payments: check rights, read the partner, read what each order
 * takes, then hand back all rows together for `writeDocument` to write.
 */
function writeMoney(
  store: EventStore,
  input: SettlingMoneyInput,
  { type, label, ...payer }: Payer,
): Promise<WrittenDocument> {
  const { database } = store
  const { tenantId, amount, paymentMethod, permissions } = input
  const { table, referenceType } = MONEY_SIDES[type]
  assertCanWriteSyncTable(permissions, { table, record: { referenceType }, label })
  return writeDocument(store, input, async (entry) => {
    const partner = await readPartner(store, table, tenantId, payer)
    // Read inside the callback, since the walk-in check, the reference number and the settlement
    // rows below all depend on the same shares.
    const shares = await readShares(store, partner, input)
    if (type === 'customer') await refuseAdvanceOfStrangers(database, partner.id, amount, shares)
    // Two settled orders give a reference such as "SO-2,SO-1". Without shares the join yields an
    // empty string, and the money refers to its own bill number.
    const referenceNo = shares.map(({ state }) => state.billNo).join(',') || entry.billNo
    // Joined numbers grow with each order and can exceed what the synced field holds. Refusing
    // keeps the reference whole, where cutting it would lose orders.
    if (referenceNo.length > SYNC_FIELD_MAX_LENGTHS[table].referenceNo) {
      throw new ValidationError('一次结清的单据太多，请分几次处理')
    }
    const money = { amount, paymentMethod, referenceType, referenceNo }
    const source = { sourceBillNo: entry.billNo, operatedBy: entry.operatedBy }
    // Negative because money that changes hands reduces a debt. It is the full amount, not the sum
    // of the shares: with 80 owed, receipts of 110 leave -30, which is the prepayment.
    const owedLess = inPartnerTerms(type, -amount)
    return [
      prepareMoneyRow(database, entry, partner, money),
      ...preparePartnerFlows(database, entry, partner, referenceType, [owedLess]),
      ...prepareOrderShares(store, shares, source),
    ]
  })
}

/** They share one record: what one of them leaves there, the next would take. */
async function refuseAdvanceOfStrangers(
  database: Database,
  customerId: string,
  amount: number,
  shares: readonly OrderShare[],
): Promise<void> {
  const customer = await findOptionalById(recordsOf(database, 'customers'), customerId)
  // What the orders take of this amount, not the customer's whole debt. For 41 against an order
  // with 40 unpaid it is 40, so 1 would be left over and the receipt is refused; 40 passes.
  const owed = safeAdd(...shares.map((share) => share.amount))
  if (!isWalkInCustomerPhone(customer?.phone) || amount <= owed) return
  const debt = owed === 0 ? '没有关联欠款的单据' : `所选单据只欠 ${formatCurrencyCompact(owed)}`
  throw new ValidationError(`散户${debt}，多收的钱请记到具体客户名下`)
}

async function readShares(
  store: EventStore,
  { type, id: partnerId }: Partner,
  { tenantId, shopId, amount, orders = [] }: SettlingMoneyInput,
): Promise<readonly OrderShare[]> {
  // The amount is dealt out in the chosen order, from the unpaid figures the caller passed. This
  // has to happen before the split by table below, or sales and exchanges could not compete for
  // the same money.
  const allocations = computeLinkedOrderAllocations(orders, amount)
  const owner = { tenantId, shopId, partnerId }
  if (type === 'supplier') return readOrderShares(store, 'purchase_orders', allocations, owner)
  const { salesAllocations, exchangeAllocations } = splitLinkedReceiptAllocations(
    allocations,
    orders,
  )
  // Sales come before exchanges here whatever the order of choice. That affects the order of rows
  // and of the joined reference, not the amounts, which are already fixed.
  return [
    ...(await readOrderShares(store, 'sales_orders', salesAllocations, owner)),
    ...(await readOrderShares(store, 'sales_exchanges', exchangeAllocations, owner)),
  ]
}

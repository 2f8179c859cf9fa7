/** Turns both carts of an exchange into one document. */

import { formatCurrencyCompact } from '@corvane/shared/money'
import type { SpecAxisLabels } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { readStock } from '../../../cart/stock/skuBatch'
import { writeCarts } from '../../../cart/ui/stores/writtenCarts'
import type { useSalesExchangeActions } from '../../../screenData/actions/useReturnActions'
import type { SubmitStage } from '../../../screenData/form/documentSubmit'
import type { Clerk } from '../../../services/rights/useClerk'
import { generateOrderBillNo } from '../../../services/sync/orders/billNumber'
import { describeSettled } from '../frame/describeSettled'
import { isWalkIn, noteOf } from '../frame/formFields'
import {
  confirmAmount,
  confirmDespite,
  confirmShortages,
  readLinesToWrite,
} from '../frame/linesToWrite'
import { createOrGetCustomerByPhone, resolveRequiredCustomer } from '../submit/walkInCustomer'
import { exchangeForm, OUT_SCENE, RETURN_SCENE, readExchangeAmounts } from './form'
import { findOverReturns } from './overReturns'
import { resolveSignedPaidAmountForSubmit } from './state'

/**
 * What the write gives back once the exchange is in the books; submitExchange itself resolves with
 * nothing, so a caller gets this through commit.
 */
export interface WrittenExchange {
  readonly id: string
  readonly billNo: string
  /** Below 0 when the shop has paid. */
  readonly paidAmount: number
  /**
   * Text from describeSettled, worked out with the balance that was passed in.
   */
  readonly settled: string
}

/**
 * Whatever comes from hooks is handed in, so submitExchange can run outside a component, as its
 * test does.
 */
export interface ExchangeNeeds {
  readonly database: Database
  readonly user: Clerk
  /** Of the customer's account, as the screen shows it. */
  readonly balance: number | undefined
  /**
   * Follows the type of the action that the hook returns, so both change together.
   */
  readonly createSalesExchange: ReturnType<typeof useSalesExchangeActions>['createSalesExchange']
  readonly canSeeStock: boolean
  readonly specAxisLabels: SpecAxisLabels
}

/** Writes the exchange with `commit`, unless the user has something to settle first. */
export async function submitExchange(
  { database, user, balance, createSalesExchange, canSeeStock, specAxisLabels }: ExchangeNeeds,
  commit: SubmitStage<WrittenExchange>['commit'],
): Promise<void> {
  // Without lines to write it stops before anything is asked or stored.
  const lines = readLinesToWrite([RETURN_SCENE, OUT_SCENE], specAxisLabels)
  if (!lines) return
  // The form is read once, so the customer, the amounts and the remark stay the same while the
  // user answers the questions below.
  const form = exchangeForm.read()
  const { selectedCustomer, originalOrder, paymentMethod } = form
  // Without an original sale there is nothing to compare, and both lists stay empty. An empty list
  // raises no question in confirmDespite.
  const { pieces = [], prices = [] } = originalOrder
    ? await findOverReturns(database, user, originalOrder.billNo, lines.salesExchangeReturn)
    : {}
  if (!(await confirmDespite('退回的比原单多，仍要提交？', [...pieces, ...prices]))) return
  // The balance goes in so that the amounts take account of what is on the customer's account.
  const { netAmount, discountAmount, cashAmount, actualCash } = readExchangeAmounts(form, balance)
  if (!(await confirmAmount(netAmount))) return
  // The typed size takes the sign of the net amount: 20 typed at a net of -35 becomes -20. For a
  // walk-in customer it is the whole -35.
  const paidAmount = resolveSignedPaidAmountForSubmit({
    actualCashState: actualCash,
    netAmount,
    isWalkInRetail: isWalkIn(selectedCustomer),
  })
  // The sign is turned round to compare sizes. If 100 is credited while 40 of the sale is still
  // owed, cashAmount is 60: refunding 60 passes, 60.01 asks first.
  const neverPaid =
    originalOrder && -paidAmount > cashAmount ? [describeOverRefund(-paidAmount, cashAmount)] : []
  if (!(await confirmDespite('退的钱比客户付过的多，仍要提交？', neverPaid))) return
  // Only goods that go out can run short, so the returned lines are not checked.
  const stock = await readStock(database, user, lines.salesExchangeOut)
  if (!(await confirmShortages(lines.salesExchangeOut, stock, canSeeStock))) return
  // A customer may be created here, so this comes after the last question: a user who backs out
  // earlier leaves no new customer behind.
  const customer = await resolveRequiredCustomer({
    ...user,
    selectedCustomer,
    createOrGetCustomerByPhone: createOrGetCustomerByPhone(database, user),
  })
  const { tenantId, shopId, userId: operatedBy } = user
  const billNo = generateOrderBillNo('sales_exchanges')
  // exceedsSale is set by the number of pieces alone. A line credited with too much money is asked
  // about above but does not set it.
  const exchange = {
    tenantId,
    shopId,
    operatedBy,
    billNo,
    customerId: customer.id,
    customerName: customer.name,
    returnItems: lines.salesExchangeReturn,
    exchangeItems: lines.salesExchangeOut,
    originalOrderId: originalOrder?.id,
    exceedsSale: pieces.length > 0,
    discountAmount,
    paidAmount,
    paymentMethod,
    ...noteOf(form),
  }
  // The bill number and the exchange are made outside the callback, so running it again would use
  // the same number. Nothing of the exchange is written until commit calls it.
  await commit(async () => {
    // writeCarts gets the same lines that the exchange holds and runs createSalesExchange itself,
    // whose id is passed through.
    const { id } = await writeCarts(database, { billNo }, lines, () =>
      createSalesExchange(exchange),
    )
    const money = { payable: netAmount, paid: paidAmount, paymentMethod, balance }
    const settled = describeSettled({ customerName: customer.name, ...money })
    return { id, billNo, paidAmount, settled }
  })
}

/**
 * Both amounts are sizes, so the caller has to turn the sign of a refund first.
 */
function describeOverRefund(refund: number, paid: number): string {
  return `实退 ${formatCurrencyCompact(refund)}，这些商品只付过 ${formatCurrencyCompact(paid)}`
}

/** Takes goods back from a customer, and gives others for them. */

import { assertSalesExchangeForPersistence } from '@corvane/shared/records'
import type { CartItem } from '../../cart/line'
import { buildPrefillItems, type SnapshotPrefillItem } from '../../cart/prefill'
import type { SalesExchange } from '../../database/models'
import { assertCanWriteSyncTable } from '../../services/rights/writeOptions'
import type { EventStore } from '../eventStore'
import { salesExchangeEvents } from '../events'
import { assertSaleInForce } from '../exchangesOfSale'
import { withPresentNames } from '../materialise/presentNames'
import { analyseSubmitLines, prepareGoods } from '../materialise/submitLines'
import { readOriginalLines } from '../originalLines'
import { type Exchange, exchangeAmountsOf, prepareExchange } from '../rows/exchange'
import { type CancelDocumentInput, cancelDocument } from './cancelDocument'
import { readDocument, readLines } from './prefill'
import {
  authorOf,
  type DocumentInput,
  readPartner,
  type WrittenDocument,
  writeDocument,
} from './writeDocument'

/**
 * Carries two carts, one for what comes back and one for what goes out. The customer, both sets of
 * lines and the original lines are left out, as `exchange` reads or builds them.
 */
export interface SalesExchangeInput
  extends DocumentInput,
    Omit<Exchange, 'customer' | 'returnLines' | 'outLines' | 'originalLines'> {
  readonly customerId: string
  readonly customerName?: string | undefined
  readonly returnItems: readonly CartItem[]
  readonly exchangeItems: readonly CartItem[]
}

export interface SalesExchangeService {
  create(input: SalesExchangeInput): Promise<WrittenDocument>
  cancel(input: CancelDocumentInput): Promise<void>
  getPrefillData(exchangeId: string): Promise<{
    readonly order: SalesExchange
    readonly returnItems: readonly SnapshotPrefillItem[]
    readonly outItems: readonly SnapshotPrefillItem[]
  }>
}

export function createSalesExchangeService(store: EventStore): SalesExchangeService {
  const { database } = store
  return {
    create: (input) => exchange(store, input),
    cancel: (input) => cancelDocument(store, salesExchangeEvents, input),
    // The order is read first because both sets of lines are looked up by it; the two sets don't
    // depend on each other and are read side by side.
    async getPrefillData(exchangeId) {
      const order = await readDocument(database, 'sales_exchanges', exchangeId)
      const [returned, out] = await Promise.all([
        readLines(database, 'sales_exchange_return_details', order),
        readLines(database, 'sales_exchange_out_details', order),
      ])
      return { order, returnItems: buildPrefillItems(returned), outItems: buildPrefillItems(out) }
    },
  }
}

/**
 * Checks the right before any read, then analyses both carts before `writeDocument` is called. The
 * callback reads what the document refers to, prepares the goods and returns all rows in one list.
 */
async function exchange(store: EventStore, input: SalesExchangeInput): Promise<WrittenDocument> {
  const { database } = store
  const { tenantId, customerId: id, customerName: name } = input
  assertCanWriteSyncTable(input.permissions, { table: 'sales_exchanges', label: '退换货' })
  // The two carts are analysed apart, each under its own kind, since the same product may be in
  // both: a shirt in M coming back and the same shirt in L going out.
  const returned = analyseSubmitLines(
    'salesExchangeReturn',
    await withPresentNames(store.database, input.tenantId, input.returnItems),
  )
  const out = analyseSubmitLines(
    'salesExchangeOut',
    await withPresentNames(store.database, input.tenantId, input.exchangeItems),
  )
  return writeDocument(store, input, async (entry) => {
    const customer = await readPartner(store, 'sales_exchanges', tenantId, { id, name })
    // Stands before the original lines are read, so an exchange for a sale no longer in force
    // stops here.
    await assertSaleInForce(database, input.originalOrderId)
    const originalLines = await readOriginalLines(database, 'sales_orders', input.originalOrderId)
    // Both carts go into one call, so there is one list of `ops` for the whole exchange. `linesOf`
    // then picks the lines of each cart by the very object that was passed in, so `returned` and
    // `out` must not be copied in between.
    const goods = await prepareGoods(database, authorOf(input), [returned, out])
    const returnLines = goods.linesOf(returned)
    const outLines = goods.linesOf(out)
    const document = { ...input, customer, returnLines, outLines, originalLines }
    // The amounts come from the prepared lines of both sides and are spread after `...input`, so
    // they win over amounts of the same name from the caller. The check gets the prepared lines
    // under the names of the two carts, in place of the cart items.
    assertSalesExchangeForPersistence({
      ...input,
      ...exchangeAmountsOf(document),
      returnItems: returnLines,
      exchangeItems: outLines,
    })
    // `goods.ops` is added once, as it already covers what comes back and what goes out.
    return [...prepareExchange(store, entry, document), ...goods.ops]
  })
}

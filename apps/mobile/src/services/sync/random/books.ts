/** For tests: whether a business's books are sound, whoever wrote them. Answers what is wrong. */

import {
  buildPaymentBillNo,
  buildReceiptBillNo,
  getStillOwed,
  inPartnerTerms,
  normalizePaymentSourceBillNo,
  normalizeReceiptSourceBillNo,
} from '@corvane/shared/ledger'
import { safeAdd, safeSubtract } from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'
import {
  isDeleteInducedInventoryCheckRemark,
  isSyncTable,
  SYNC_MANIFEST,
  type SyncRecord,
  type SyncTableName,
} from '@corvane/shared/sync'
import type { Caller } from '../../../../../server/src/accounts/caller'
import type { TestDatabase } from '../../../../../server/src/sync/testDatabase'

/** The rows of each table, deleted ones included. */
export type Books = ReadonlyMap<SyncTableName, readonly SyncRecord[]>

/**
 * Reads the tables one after another with the rights of the caller. The tenants are left out, so
 * nothing below can look them up.
 */
export async function readBooks(server: TestDatabase, caller: Caller): Promise<Books> {
  const books = new Map<SyncTableName, readonly SyncRecord[]>()
  const tables = Object.keys(SYNC_MANIFEST)
    .filter(isSyncTable)
    .filter((table) => table !== 'tenants')
  for (const table of tables) books.set(table, await server.readTable(caller, table))
  return books
}

/**
 * An empty list means sound books. The removed ids matter to the search for strays alone, where
 * they count as known although no row may be left of them.
 */
export function findFaults(books: Books, removed: ReadonlySet<string>): readonly string[] {
  return [
    ...DOCUMENTS.flatMap((kind) => findBrokenDocuments(books, kind)),
    ...findBrokenMoney(books),
    ...findOwedForNothing(books),
    ...findTwins(books),
    ...findStrays(books, removed),
    ...findWrongShelves(books),
  ]
}

/**
 * A row without the deletion mark counts as live, and a table that was not read counts as empty.
 */
const live = (books: Books, table: SyncTableName) =>
  (books.get(table) ?? []).filter(({ isDeleted }) => isDeleted !== true)
/**
 * The other way round from the deletion mark: a row without the mark for the latest version is not
 * in force.
 */
const inForce = (books: Books, table: SyncTableName) =>
  live(books, table).filter(({ isLatest }) => isLatest === true)

/**
 * Describes how a header, its lines, stock, debt and money belong together, so that one check can
 * serve all kinds of document. Where a kind has no money, "paid" is undefined on both sides and
 * JSON leaves it out.
 */
interface DocumentKind {
  readonly headers: SyncTableName
  /** With what a piece on a line does to the shop's stock. */
  readonly lines: readonly (readonly [SyncTableName, 1 | -1])[]
  /**
   * The total as the header states it; it is compared with the sum of the lines.
   */
  readonly quantityOf: (header: SyncRecord) => unknown
  readonly money?: 'receipts' | 'payments'
  /** What it adds to the partner's debt, or to the shop's debt to a supplier. */
  readonly owed?: (header: SyncRecord) => unknown
}

/**
 * The sign concerns stock, not the total. An exchange with a return line of 3 and an outgoing line
 * of 1 must state a total of 4, while its stock is 3 up for the one SKU and 1 down for the other.
 */
const DOCUMENTS: readonly DocumentKind[] = [
  {
    headers: 'sales_orders',
    lines: [['sales_order_details', -1]],
    quantityOf: ({ totalQuantity }) => totalQuantity,
    money: 'receipts',
    owed: ({ finalAmount }) => finalAmount,
  },
  {
    headers: 'purchase_orders',
    lines: [['purchase_order_details', 1]],
    quantityOf: ({ totalQuantity }) => totalQuantity,
    money: 'payments',
    owed: ({ finalAmount }) => finalAmount,
  },
  {
    headers: 'sales_exchanges',
    lines: [
      ['sales_exchange_return_details', 1],
      ['sales_exchange_out_details', -1],
    ],
    quantityOf: ({ totalQuantity }) => totalQuantity,
    money: 'receipts',
    owed: ({ netAmount }) => netAmount,
  },
  {
    headers: 'purchase_returns',
    lines: [['purchase_return_details', -1]],
    quantityOf: ({ totalQuantity }) => totalQuantity,
    money: 'payments',
    // Negative, since a return lowers what the shop owes: one of 50 counts as -50.
    owed: ({ totalAmount }) => 0 - Number(totalAmount),
  },
  {
    headers: 'inventory_transfers',
    lines: [['inventory_transfer_details', -1]],
    // The sign is that of the shop on the header, where the goods leave. What arrives at the other
    // shop is checked by the number of movements alone.
    quantityOf: ({ totalQuantity }) => totalQuantity,
  },
  {
    headers: 'inventory_checks',
    lines: [['inventory_check_details', 1]],
    // A stocktake states the difference that it found, which may be below 0.
    quantityOf: ({ diffQuantity }) => diffQuantity,
  },
]

/** Each document has its lines, goods, debt and money once, and a voided one has moved nothing in the end. */
function findBrokenDocuments(books: Books, kind: DocumentKind): readonly string[] {
  // Groups all live versions of a bill, not just the latest, so that a number given out twice can
  // be noticed.
  const versions = groupBy(live(books, kind.headers), ({ billNo }) => String(billNo))
  return [...versions].flatMap(([billNo, ofBill]) => {
    const sequences = ofBill.map(({ sequence }) => sequence).sort()
    const [header, ...others] = ofBill.filter(({ isLatest }) => isLatest === true)
    // Exactly one version may be in force and no sequence may occur twice: 1, 2, 2 has two
    // different values among three and is reported. The contents are compared only after that, as
    // they need a single header.
    if (!header || others.length > 0 || new Set(sequences).size < sequences.length) {
      return [`${billNo} has versions ${sequences} with ${others.length + 1} in force`]
    }
    // Both sides are JSON texts, so they must list the same fields in the same order. A field that
    // is added to one function has to be added to the other at the same place.
    const found = describeDocument(books, kind, header)
    const expected = expectDocument(books, kind, header)
    return found === expected ? [] : [`${billNo}: ${found}, not ${expected}`]
  })
}

/**
 * Keeps the signed pieces for the stock next to the line itself, from which the total is summed
 * without the sign.
 */
function linesOf(books: Books, { lines }: DocumentKind, billNo: unknown) {
  return lines.flatMap(([table, sign]) =>
    inForce(books, table)
      .filter((line) => line.billNo === billNo)
      .map((line) => ({ sku: line.skuBusinessId, pieces: sign * piecesOf(line), line })),
  )
}

/**
 * Lines of a stocktake have no quantity of their own. Theirs is the difference: 7 counted where
 * the books say 10 gives -3.
 */
function piecesOf({ quantity, actualQuantity, bookQuantity }: SyncRecord): number {
  return quantity === undefined
    ? safeSubtract(Number(actualQuantity), Number(bookQuantity))
    : Number(quantity)
}

/**
 * Sums up what the other tables hold for the bill. The number of movements covers all shops, the
 * stock only the shop on the header, so the arriving half of a transfer is counted but not summed.
 */
function describeDocument(books: Books, kind: DocumentKind, header: SyncRecord): string {
  const { billNo, shopId } = header
  const ofBill = ({ referenceNo }: SyncRecord) => referenceNo === billNo
  // These SKUs are left out here and in the expected lines alike; left out on one side only, they
  // would make sound books look broken. The total still includes them.
  const recounted = readRecountedSkus(books, header)
  const movements = live(books, 'stock_movements').filter(
    (movement) => ofBill(movement) && !recounted.has(movement.skuBusinessId),
  )
  const flows = live(books, 'partner_ar_flows').filter(ofBill)
  const pieces = linesOf(books, kind, billNo).map(({ line }) => piecesOf(line))
  const money = ownMoney(books, kind, billNo)
  const shares = sharesOf(books, kind, billNo)
  return JSON.stringify({
    quantity: safeAdd(...pieces),
    movements: movements.length,
    stock: sumBySku(
      movements
        .filter((movement) => movement.shopId === shopId)
        .map(({ skuBusinessId, quantity }) => [skuBusinessId, quantity]),
    ),
    owed: safeAdd(
      ...flows.map(({ partnerType, amount }) =>
        inPartnerTerms(String(partnerType), Number(amount)),
      ),
    ),
    paid: kind.money && sumOf([...money, ...shares]),
  })
}

/**
 * Works out from the header and the lines what the other tables should hold, in the same form as
 * describeDocument.
 */
function expectDocument(books: Books, kind: DocumentKind, header: SyncRecord): string {
  const { billNo, status, paidAmount = 0 } = header
  const isVoided = status === 'cancelled'
  const recounted = readRecountedSkus(books, header)
  const lines = linesOf(books, kind, billNo).filter(
    // A count that agrees with the books moves nothing.
    ({ sku, pieces }) => pieces !== 0 && !recounted.has(sku),
  )
  // Voiding adds a second movement for each line, and a transfer has one at either shop. So 3
  // lines of a sale make 3 movements, or 6 once voided, and 2 lines of a voided transfer make 8. A
  // voided SKU stays in the stock with 0, as its movements also add up to 0 under its name.
  const isTransfer = kind.headers === 'inventory_transfers'
  // Money paid with the document lowers the debt at once: a sale of 100 with 30 paid leaves 70. A
  // voided document leaves 0.
  const money = sumOf(ownMoney(books, kind, billNo))
  return JSON.stringify({
    quantity: Number(kind.quantityOf(header)),
    movements: lines.length * (isVoided ? 2 : 1) * (isTransfer ? 2 : 1),
    stock: sumBySku(lines.map(({ sku, pieces }) => [sku, isVoided ? 0 : pieces])),
    owed: isVoided ? 0 : safeSubtract(Number(kind.owed?.(header) ?? 0), money),
    // What receipts have settled of a voided order stays with its customer.
    paid: kind.money && (isVoided ? sumOf(sharesOf(books, kind, billNo)) : Number(paidAmount)),
  })
}

/** What a voided stocktake has found stays in the books where the same goods were counted since, or goes back with that count. */
function readRecountedSkus(books: Books, { billNo, shopId, status }: SyncRecord): Set<unknown> {
  // A bill is known as a stocktake by having count lines. For a voided one, the SKUs on lines of
  // any other count in force at the same shop are exempt; no dates are compared here.
  const counts = inForce(books, 'inventory_check_details')
  const isCheck = counts.some((row) => row.billNo === billNo)
  if (!isCheck || status !== 'cancelled') return new Set()
  const others = counts.filter((row) => row.billNo !== billNo && row.shopId === shopId)
  return new Set(others.map(({ skuBusinessId }) => skuBusinessId))
}

/** What later receipts and payments have settled of it. */
function sharesOf(books: Books, { headers }: DocumentKind, billNo: unknown): readonly SyncRecord[] {
  // The table is compared as well as the number, so a share counts only for the kind of document
  // it was made for.
  return live(books, 'settlement_allocations').filter(
    ({ orderBillNo, orderTable }) => orderBillNo === billNo && orderTable === headers,
  )
}

function sumBy(rows: readonly SyncRecord[], read: (row: SyncRecord) => unknown): number {
  return safeAdd(...rows.map((row) => Number(read(row))))
}

function sumOf(rows: readonly SyncRecord[]): number {
  return safeAdd(...rows.map(({ amount }) => Number(amount)))
}

/** What was paid with the document, and given back with it. */
function ownMoney(books: Books, { money }: DocumentKind, billNo: unknown): readonly SyncRecord[] {
  // Two numbers are derived from the bill, one for the payment and one for its reversal. For a
  // voided document only the shares are expected as paid, so these rows must cancel out: 30 paid
  // needs -30 under the second number.
  if (!money) return []
  const numberOf = money === 'receipts' ? buildReceiptBillNo : buildPaymentBillNo
  const numbers = [numberOf(String(billNo)), numberOf(String(billNo), 'cancel')]
  return live(books, money).filter((row) => numbers.includes(String(row.billNo)))
}

/**
 * Adds up the pieces of each SKU, so 2 and 3 of the same one give 5. The keys are sorted because
 * the result is compared as text, and the rows of movements and lines come in different orders.
 */
function sumBySku(pieces: readonly (readonly [unknown, unknown])[]): Record<string, number> {
  const skus = groupBy(pieces, ([sku]) => String(sku))
  const sums = [...skus].map(([sku, ofSku]) => {
    return [sku, safeAdd(...ofSku.map(([, quantity]) => Number(quantity)))] as const
  })
  return Object.fromEntries(sums.sort(([a], [b]) => a.localeCompare(b)))
}

/** A receipt or payment stands once, is voided once at most, and moves the partner's debt by as much. */
function findBrokenMoney(books: Books): readonly string[] {
  // Only entries made by hand are checked here. The money that belongs to a document is checked
  // with that document.
  const sources = [
    ...live(books, 'receipts').map(
      (row) => [normalizeReceiptSourceBillNo(String(row.billNo)), row] as const,
    ),
    ...live(books, 'payments').map(
      (row) => [normalizePaymentSourceBillNo(String(row.billNo)), row] as const,
    ),
  ].filter(([, { referenceType }]) => String(referenceType).startsWith('manual_'))
  // Grouped by the normalised number, under which the flows are also filed. A receipt of 100 needs
  // one flow of -100; with its reversal there are two rows and two flows, and both sums are 0.
  return [...groupBy(sources, ([source]) => source)].flatMap(([source, ofSource]) => {
    const rows = ofSource.map(([, row]) => row)
    const flows = live(books, 'partner_ar_flows').filter(
      ({ referenceNo }) => referenceNo === source,
    )
    const paid = sumOf(rows)
    const owed = safeAdd(
      ...flows.map(({ partnerType, amount }) =>
        inPartnerTerms(String(partnerType), Number(amount)),
      ),
    )
    // The same bill number twice means that one entry was stored twice, even if the flows happen
    // to match.
    const isOnce = new Set(rows.map(({ billNo }) => billNo)).size === rows.length
    return isOnce && flows.length === rows.length && paid === 0 - owed
      ? []
      : [`${source}: ${rows.length} rows of ${paid}, ${flows.length} flows of ${owed}`]
  })
}

/** Who brought all of a sale back owes nothing for it, but for debts that went with a removed customer. */
function findOwedForNothing(books: Books): readonly string[] {
  const customers = new Set<unknown>(live(books, 'customers').map(({ id }) => id))
  const exchanges = inForce(books, 'sales_exchanges').filter(({ status }) => status !== 'cancelled')
  // An exchange names the row id of a sale, and each version is a row of its own. The ids of all
  // live versions are gathered, so an exchange that names an earlier version is still found.
  const versions = groupBy(live(books, 'sales_orders'), ({ billNo }) => String(billNo))
  return inForce(books, 'sales_orders').flatMap((sale) => {
    const ids = new Set<unknown>(versions.get(String(sale.billNo))?.map(({ id }) => id))
    const ofSale = exchanges.filter(({ originalOrderId }) => ids.has(originalOrderId))
    // Several exchanges add up: 3 and 2 pieces bring back a sale of 5.
    const isBack = sumBy(ofSale, ({ totalQuantity }) => totalQuantity) >= Number(sale.totalQuantity)
    // Cancelled sales are left to the check of documents, and a sale whose customer is no longer
    // live is not judged.
    if (!isBack || sale.status === 'cancelled' || !customers.has(sale.customerId)) return []
    // Seen from the shop, an exchange that takes goods back has a negative amount. The sign is
    // turned, so -80 becomes a credit of 80, and the refund is treated likewise.
    const creditedAmount = -sumBy(ofSale, ({ netAmount }) => netAmount)
    const refundedAmount = -sumBy(ofSale, (exchange) => exchange.paidAmount)
    // What was handed out had been paid, if only for no sale in particular.
    const paidAmount = Math.max(Number(sale.paidAmount), refundedAmount)
    const owed = getStillOwed(
      { finalAmount: Number(sale.finalAmount), paidAmount },
      { creditedAmount, refundedAmount },
    )
    return owed > 0 ? [`${sale.billNo}: ${owed} are owed for nothing`] : []
  })
}

/**
 * The fields that together may occur once among the live rows of a table. A deleted row does not
 * count, so its code or phone number can be used again.
 */
const IDENTITIES: readonly (readonly [SyncTableName, readonly string[]])[] = [
  ['customers', ['phone']],
  ['suppliers', ['name']],
  ['products', ['code']],
  ['product_skus', ['sku']],
  ['product_suppliers', ['productBusinessId', 'supplierId']],
  ['product_sku_suppliers', ['skuBusinessId', 'supplierId']],
  ['product_unit_conversions', ['productBusinessId']],
]

function findTwins(books: Books): readonly string[] {
  // Opening entries are known by their reference. There may be one balance for each partner and
  // shop, and one stock entry for each SKU and shop.
  const balances = live(books, 'partner_ar_flows').filter(
    ({ referenceNo }) => referenceNo === 'OPEN',
  )
  const stock = live(books, 'stock_movements').filter(
    ({ referenceType }) => referenceType === 'product_init',
  )
  return [
    ...IDENTITIES.flatMap(([table, fields]) => findDoubles(table, live(books, table), fields)),
    ...findDoubles('opening balances', balances, ['partnerId', 'shopId']),
    ...findDoubles('opening stock', stock, ['skuBusinessId', 'shopId']),
  ]
}

function findDoubles(
  what: string,
  rows: readonly SyncRecord[],
  fields: readonly string[],
): readonly string[] {
  // The values are joined to one key. A missing value joins as empty text, so two rows that both
  // lack it count as two of the same.
  const things = groupBy(rows, (row) => fields.map((field) => row[field]).join())
  return [...things]
    .filter(([, ofThing]) => ofThing.length > 1)
    .map(([thing]) => `${what}: two are ${thing}`)
}

/**
 * A field, the table it points to, and the column there that it must match. The first three point
 * to row ids, the last two to business ids, which stay the same from version to version.
 */
const REFERENCES = [
  ['customerId', 'customers', 'id'],
  ['supplierId', 'suppliers', 'id'],
  ['productId', 'products', 'id'],
  ['productBusinessId', 'products', 'businessId'],
  ['skuBusinessId', 'product_skus', 'businessId'],
] as const

/** Rows that name something that nobody has, and what is left of products that are gone. */
function findStrays(books: Books, removed: ReadonlySet<string>): readonly string[] {
  // Looks for each of these fields in every table that was read, so a new table is covered without
  // an entry of its own.
  const named = [...books.keys()].flatMap((table) =>
    REFERENCES.flatMap(([field, target, key]) => {
      // Built from all rows, deleted ones included: an old bill may go on naming a customer that
      // was deleted. The ids of removed things are added for the case that no row is left.
      const known = new Set([...removed, ...(books.get(target) ?? []).map((row) => row[key])])
      return live(books, table)
        .filter((row) => row[field] && !known.has(row[field]))
        .map((row) => `${table}: ${row.billNo ?? row.id} names ${target} ${row[field]}`)
    }),
  )
  // Stricter than above: here the product itself must be live, since its parts have to go when it
  // goes.
  const products = new Set(live(books, 'products').map(({ businessId }) => businessId))
  const parts = (
    [
      'product_skus',
      'product_suppliers',
      'product_sku_suppliers',
      'product_unit_conversions',
    ] as const
  ).flatMap((table) =>
    live(books, table)
      .filter(({ productBusinessId }) => !products.has(productBusinessId))
      .map((row) => `${table}: ${row.sku ?? row.id} is left of a product that is gone`),
  )
  return [...named, ...parts]
}

/** A removed product leaves no pieces behind, and takes none from what came in later. Nobody sees what is below 0. */
function findWrongShelves(books: Books): readonly string[] {
  const skus = new Set(live(books, 'product_skus').map(({ businessId }) => businessId))
  // A shelf is one SKU in one shop. Summing over all shops would let a surplus in one hide a
  // shortage in another.
  const shelves = groupBy(live(books, 'stock_movements'), ({ skuBusinessId, shopId }) =>
    [skuBusinessId, shopId].join(' in '),
  )
  return [...shelves].flatMap(([shelf, movements]) => {
    // Within this function the name stands for a sum over movements, not for the pieces of a
    // document line as above.
    const piecesOf = (rows: readonly SyncRecord[]) =>
      safeAdd(...rows.map(({ quantity }) => Number(quantity)))
    const pieces = piecesOf(movements)
    // Leaves out the counts that a removal has caused. If 10 came in and 12 were sold, the rest is
    // below 0 through sales, which is allowed. If 3 came in and a removal took 5, the rest is -2,
    // but without that count it is 3, so the shelf is reported.
    const wasSold =
      piecesOf(movements.filter((row) => !isDeleteInducedInventoryCheckRemark(row.remark))) < 0
    // A group has at least one movement, and all of them share the SKU, so the first will do.
    const isRemoved = !skus.has(movements[0].skuBusinessId)
    // A removed SKU may end at 0 or below, but not above. One that is still live must not end
    // below 0 unless its sales explain it.
    const isSound = isRemoved ? pieces <= 0 : pieces >= 0 || wasSold
    return isSound ? [] : `${pieces} pieces of ${shelf}${isRemoved ? ', which was removed' : ''}`
  })
}

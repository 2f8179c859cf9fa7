/*
 * Checks that a reader of a ledger table is left with the rows of business that was not voided. A
 * random list of documents is written through BUSINESS, the voided ones a second time as a
 * cancellation, and merge puts it all into one set of tables. readInForce then asks for evidence,
 * looks it up in those tables by number and projects the rows, and the result must equal what the
 * unvoided documents wrote. Hand-made cases after that pin down the keys, the number aliases, the
 * headers and the family rules.
 */
import fc from 'fast-check'
import { describe, expect, it } from 'vitest'
import { buildPaymentBillNo, buildReceiptBillNo } from '../financeBillNos'
import { resolveReferenceTypeForAction } from '../referenceTypes'
import {
  businessValidityEvidenceRequests,
  type LedgerRow,
  projectEffectiveRows,
  reverseFlowOriginalBillNoCandidates,
} from './effectiveRows'
import {
  businessEffectSources,
  EFFECT_CANCEL_REFERENCE_TYPES_BY_TABLE,
  referenceFamilyOf,
} from './effectRules'

type Tables = Readonly<Record<string, readonly LedgerRow[]>>
type Event = 'create' | 'cancel'

/** The rows that each kind of business writes, and writes again when it is voided. */
const BUSINESS: Readonly<Record<string, (billNo: string, event: Event) => Tables>> = {
  // A voided order leaves three kinds of proof: a cancelled header, markers beside its stock and
  // partner flows, and a reverse receipt.
  order: (billNo, event) => ({
    ...header('sales_orders', billNo, event),
    ...effects('sales', billNo, event, ['stock_movements', 'partner_ar_flows']),
    receipts: [{ billNo: buildReceiptBillNo(billNo, event), ...reference('sales', billNo, event) }],
  }),
  /** Its header alone was cancelled: the device went off before the markers arrived. */
  transfer: (billNo, event) => ({
    ...header('inventory_transfers', billNo, event),
    ...(event === 'create' && effects('inventory_transfer', billNo, event, ['stock_movements'])),
  }),
  // There is no header here, so the void shows in the marker and the reverse receipt alone.
  settlement: (billNo, event) => ({
    ...effects('manual_receipt', billNo, event, ['partner_ar_flows']),
    receipts: [
      { billNo: buildReceiptBillNo(billNo, event), ...reference('manual_receipt', billNo, event) },
    ],
  }),
  /** Voided by a reverse record that no reverse flow came with. */
  deposit: (billNo, event) => ({
    ...(event === 'create' && effects('deposit', billNo, event, ['partner_wallet_flows'])),
    receipts: [
      { billNo: buildReceiptBillNo(billNo, event), ...reference('deposit', billNo, event) },
    ],
  }),
  // The wallet flow names the payment's own number while the payment names the source number, so
  // the two must be brought down to one number before they match.
  prepayment: (billNo, event) => ({
    partner_wallet_flows: [
      { partnerType: 'supplier', ...reference('deposit', buildPaymentBillNo(billNo), event) },
    ],
    payments: [
      { billNo: buildPaymentBillNo(billNo, event), ...reference('deposit', billNo, event) },
    ],
  }),
}

const reference = (family: string, referenceNo: string, event: Event): LedgerRow => ({
  tenantId: 't',
  referenceNo,
  referenceType: resolveReferenceTypeForAction(family, event),
})

const header = (table: string, billNo: string, event: Event): Tables => ({
  [table]: [{ tenantId: 't', billNo, status: event === 'cancel' ? 'cancelled' : 'confirmed' }],
})

/**
 * One row object is shared by all the tables named, and it carries both a partner type and a SKU
 * so that either kind of key can be built from it.
 */
function effects(family: string, billNo: string, event: Event, tables: readonly string[]): Tables {
  const row = { ...reference(family, billNo, event), partnerType: 'customer', skuBusinessId: 'a' }
  return Object.fromEntries(tables.map((table) => [table, [row]]))
}

/**
 * Rows are carried over by reference, not copied, and the identity check with includes in the
 * one-row pages relies on that.
 */
const merge = (all: readonly Tables[]): Tables => {
  const tables: Record<string, LedgerRow[]> = {}
  for (const [table, rows] of all.flatMap((one) => Object.entries(one))) {
    tables[table] = [...(tables[table] ?? []), ...rows]
  }
  return tables
}

/** Reads a table as the application does: its rows, then the evidence asked for, then the verdict. */
function readInForce(tables: Tables, table: string, rows = tables[table] ?? []) {
  // The lookup goes through the full tables even when rows is just a page, so a marker outside the
  // page is found if it was asked for and missed if it was not.
  const rowsByTable = merge(
    businessValidityEvidenceRequests(table, rows).map((request) => ({
      [request.table]: (tables[request.table] ?? []).filter((row) => {
        const value = request.field === 'bill_no' ? row.billNo : row.referenceNo
        return request.values.includes(value ?? '')
      }),
    })),
  )
  return projectEffectiveRows({ table, rows, validity: { rowsByTable } })
}

describe('rows in force', () => {
  it('are those of the business that was not voided, whatever else happened', () => {
    const document = fc.record({
      kind: fc.constantFrom(...Object.keys(BUSINESS)),
      voided: fc.boolean(),
    })
    fc.assert(
      fc.property(fc.array(document, { maxLength: 12 }), (documents) => {
        const written = documents.map(({ kind, voided }, index) => {
          const write = BUSINESS[kind]
          if (!write) throw new Error(kind)
          // The index keeps the numbers apart, so voiding REC-1 must say nothing about REC-2.
          const billNo = `${kind === 'order' ? 'SO' : 'REC'}-${index}`
          return { voided, created: write(billNo, 'create'), cancelled: write(billNo, 'cancel') }
        })
        // On voiding, a header is replaced while effects are added to, so the confirmed header of
        // a voided document is taken out before the cancelled one goes in.
        const stored = merge(
          written.flatMap(({ voided, created, cancelled }) =>
            voided ? [withoutHeaders(created), cancelled] : [created],
          ),
        )
        const expected = merge(written.flatMap(({ voided, created }) => (voided ? [] : [created])))
        // The tables come from what was stored, so one whose rows were all voided is still
        // checked, against an empty list.
        for (const table of Object.keys(stored)) {
          expect(readInForce(stored, table)).toEqual(expected[table] ?? [])
          // A page that holds the effect but not its marker comes to the same verdict.
          for (const row of stored[table] ?? []) {
            // A marker or reverse record read alone must come out as nothing, because it is among
            // the stored rows but not among the expected ones.
            const alone = readInForce(stored, table, [row])
            expect(alone).toEqual((expected[table] ?? []).includes(row) ? [row] : [])
          }
        }
      }),
    )
  })

  it('are judged by SKU, by shop and by tenant', () => {
    const sale = {
      tenantId: 't',
      shopId: 's',
      skuBusinessId: 'a',
      referenceNo: 'SO-1',
      referenceType: 'sale',
    }
    // It differs from the sale in its reference type alone, and both types belong to the family
    // sales, so the keys are equal.
    const marker = { ...sale, referenceType: 'sales_cancellation' }
    const others = [
      { ...sale, skuBusinessId: 'b' },
      { ...sale, shopId: 'other' },
      { ...sale, tenantId: 'other' },
    ]
    const project = (rows: readonly LedgerRow[]) =>
      projectEffectiveRows({ table: 'stock_movements', rows, validity: { rowsByTable: {} } })
    // One marker takes out both copies of the sale and itself, while another SKU, shop or tenant
    // gives another key and keeps the row.
    expect(project([sale, sale, marker, ...others])).toEqual(others)
    // A deleted marker cancels nothing, and is not returned either.
    expect(project([sale, { ...marker, isDeleted: true }])).toEqual([sale])
  })

  it("tell a customer's deposit from a supplier's, and know a receipt under all its numbers", () => {
    const deposit = { tenantId: 't', referenceType: 'deposit', partnerType: 'customer' }
    const customers = { ...deposit, referenceNo: 'REC-1' }
    const suppliers = { ...deposit, referenceNo: 'REC-1', partnerType: 'supplier' }
    const marked = { ...deposit, referenceNo: 'REC-2' }
    const marker = { ...deposit, referenceNo: 'RCT-REC-2', referenceType: 'deposit_cancellation' }
    // REC-1 has no marker, so the customer's deposit falls by the reverse receipt alone, which
    // must not touch the supplier's row of the same number. REC-2 falls by a marker that names it
    // as RCT-REC-2.
    const tables = {
      partner_wallet_flows: [customers, suppliers, marked, marker],
      receipts: [{ tenantId: 't', billNo: 'RCT-CAN-REC-1' }],
    }
    expect(readInForce(tables, 'partner_wallet_flows')).toEqual([suppliers])
    // With the marker off the page, the request has to ask for RCT-REC-2 as well as REC-2 to find
    // it.
    expect(readInForce(tables, 'partner_wallet_flows', [marked])).toEqual([])
  })

  it('do not hold cancelled headers, and all live rows of tables without rules', () => {
    // A cancelledAt of 0 is not null, so the first row counts as cancelled although its status
    // says confirmed.
    const rows = [
      { status: 'confirmed', cancelledAt: 0 },
      { status: 'cancelled' },
      { status: 'partial' },
      { isDeleted: true },
    ]
    const project = (table: string) =>
      projectEffectiveRows({ table, rows, validity: { rowsByTable: {} } })
    expect(project('purchase_orders')).toEqual([{ status: 'partial' }])
    // Without a rule for the table the status is not looked at, and just the deleted row goes.
    expect(project('purchase_order_details')).toEqual(rows.slice(0, 3))
    expect(businessValidityEvidenceRequests('purchase_orders', [{ billNo: 'PO-1' }])).toEqual([])
  })
})

describe('effects of business', () => {
  it('belong to the family of the document, under all its names', () => {
    // A missing type gives an empty family rather than an error.
    expect(
      [
        'sales_cancellation',
        'sale',
        'purchase_order',
        'inventory_transfer_cancellation',
        'sales_exchange_in_cancel',
        undefined,
      ].map(referenceFamilyOf),
    ).toEqual(['sales', 'sales', 'purchase', 'inventory_transfer', 'sales_exchange_in', ''])
  })

  it('are cancelled by markers of their own table', () => {
    expect(Object.keys(EFFECT_CANCEL_REFERENCE_TYPES_BY_TABLE)).toEqual([
      'stock_movements',
      'partner_ar_flows',
      'partner_wallet_flows',
    ])
    expect(businessEffectSources('receipts')).toEqual([
      { table: 'sales_orders', families: ['sales'] },
      { table: 'sales_exchanges', families: ['sales_exchange_out'] },
    ])
    expect(businessEffectSources('sales_orders')).toEqual([])
  })

  it('lead from a reverse record back to what it voids', () => {
    const rule = { reversePrefix: 'RCT-CAN-', sourcePrefixes: ['RCT-CAN-', 'RCT-'] }
    // Cutting off the reverse prefix leaves K7, which is tried bare and with the remaining prefix
    // RCT-.
    expect(reverseFlowOriginalBillNoCandidates(rule, 'RCT-CAN-K7')).toEqual(['K7', 'RCT-K7'])
    expect(reverseFlowOriginalBillNoCandidates(rule, 'RCT-K7')).toEqual([])
  })
})

function withoutHeaders(tables: Tables): Tables {
  // These are the two header tables that BUSINESS writes; the rest are effects and money, which
  // voiding leaves in place.
  const { sales_orders: _order, inventory_transfers: _transfer, ...effectTables } = tables
  return effectTables
}

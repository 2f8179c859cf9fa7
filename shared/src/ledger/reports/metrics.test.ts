/*
 * Runs one set of sales and one of purchases through the report figures and compares them with
 * sums that can be done by hand. The sales tests take all lines and then parts of them, the
 * purchase tests add a ranking of suppliers. The last test uses documents of its own to follow a
 * single cent of discount into the figures for one line.
 */
import { describe, expect, it } from 'vitest'
import type { PurchaseReportSlices, SalesReportSlices } from './allocation'
import {
  computeCustomerGoodsSummaryFromSalesSlices,
  computeNetSalesProfitFromSlices,
  computeSupplierGoodsSummaryFromPurchaseSlices,
  sumNetPurchaseRevenueFromSlices,
  sumNetSalesQuantityFromDetails,
  sumNetSalesRevenueFromSlices,
} from './metrics'
import { buildSupplierPurchaseRankingFromDetailSlices } from './supplierRanking'

const order = { tenantId: 't', billNo: 'SO-1' }
const exchange = { tenantId: 't', billNo: 'EX-1' }
/**
 * The exchange hands out 200, takes back 50 and gives 250 off, hence -100. SO-2 is a header
 * without lines that comes to 0.
 */
const sales: SalesReportSlices = {
  orders: [
    { ...order, discountAmount: 0, finalAmount: 1000 },
    { tenantId: 't', billNo: 'SO-2', discountAmount: 0, finalAmount: 0 },
  ],
  orderDetails: [{ ...order, amount: 1000, quantity: 10, unitCostSnapshot: 50 }],
  exchanges: [{ ...exchange, discountAmount: 250, netAmount: -100 }],
  outDetails: [{ ...exchange, amount: 200, quantity: 2, unitCostSnapshot: 60 }],
  returnDetails: [{ ...exchange, amount: 50, quantity: 1, unitCostSnapshot: 40 }],
}

const supplier = { supplierId: 's1', supplierName: '锦绣' }
const purchase = { tenantId: 't', billNo: 'PO-1' }
const purchaseReturn = { tenantId: 't', billNo: 'PR-1' }
/**
 * The order's lines come to 1000 less 100 discount. The second supplier appears only through a
 * return.
 */
const purchases: PurchaseReportSlices = {
  orders: [{ ...purchase, ...supplier, discountAmount: 100, finalAmount: 900 }],
  orderDetails: [
    { ...purchase, amount: 600, quantity: 6 },
    { ...purchase, amount: 400, quantity: 4 },
  ],
  returns: [
    { ...purchaseReturn, ...supplier, totalAmount: 200 },
    { tenantId: 't', billNo: 'PR-2', supplierId: 's2', supplierName: '云裳', totalAmount: 30 },
  ],
  returnDetails: [
    { ...purchaseReturn, amount: 200, quantity: 2 },
    { tenantId: 't', billNo: 'PR-2', amount: 30, quantity: 1 },
  ],
}

describe('sales figures', () => {
  it('count exchanges on both sides, discounts beyond the goods handed out included', () => {
    // Revenue is 1000 - 100. Cost is 10 * 50 + 2 * 60 - 1 * 40 = 580, and the rate is 320 / 900 as
    // a percentage.
    expect(computeNetSalesProfitFromSlices(sales)).toEqual({
      netRevenue: 900,
      signedCogs: 580,
      profit: 320,
      profitRate: 35.56,
    })
    expect(sumNetSalesQuantityFromDetails(sales)).toBe(11)
    // The primary and return amounts are before discount: 1200 - 50 - 250 = 900.
    expect(computeCustomerGoodsSummaryFromSalesSlices(sales)).toEqual({
      discountAmount: 250,
      primaryAmount: 1200,
      primaryQuantity: 12,
      returnAmount: 50,
      returnQuantity: 1,
      netAmount: 900,
      netQuantity: 11,
    })
  })

  it('of a part of the lines add up to those of all', () => {
    const isOrderLine = (line: { billNo: string }) => line.billNo === 'SO-1'
    const ofOrder = sumNetSalesRevenueFromSlices(sales, isOrderLine)
    const ofRest = sumNetSalesRevenueFromSlices(sales, (line) => !isOrderLine(line))
    expect([ofOrder, ofRest]).toEqual([1000, -100])
    // Without revenue there is a loss, but no rate.
    expect(computeNetSalesProfitFromSlices(sales, (line) => !isOrderLine(line))).toMatchObject({
      profit: -180,
      profitRate: 0,
    })
  })
})

describe('purchase figures', () => {
  it('take what went back off the purchases', () => {
    // 1000 - 230 - 100 leaves 670, and 10 - 3 pieces leave 7.
    expect(computeSupplierGoodsSummaryFromPurchaseSlices(purchases)).toEqual({
      discountAmount: 100,
      primaryAmount: 1000,
      primaryQuantity: 10,
      returnAmount: 230,
      returnQuantity: 3,
      netAmount: 670,
      netQuantity: 7,
    })
  })

  it('rank a supplier by orders, not by lines or returns', () => {
    // The first supplier has 900 - 200 and 10 - 2 pieces; its two lines belong to one order. The
    // second had no order, so its return leaves it below 0 with a count of 0.
    expect(buildSupplierPurchaseRankingFromDetailSlices(purchases)).toEqual([
      { ...supplier, purchaseAmount: 700, purchaseQuantity: 8, orderCount: 1 },
      {
        supplierId: 's2',
        supplierName: '云裳',
        purchaseAmount: -30,
        purchaseQuantity: -1,
        orderCount: 0,
      },
    ])
  })
})

it('a line among others has its share of the discount, to the cent, in every figure', () => {
  // Carries the fields of a sales and of a purchase header, so the same document can be reported
  // both ways.
  const header = { ...order, ...supplier, discountAmount: 0.01, finalAmount: 29.99 }
  // The extra field tells apart lines that are otherwise equal.
  const orderDetails = ['first', 'second', 'third'].map((line) => ({ ...order, line, amount: 10 }))
  const isSecond = ({ line }: { line: string }) => line === 'second'
  const sold = { orders: [header], orderDetails, exchanges: [], outDetails: [], returnDetails: [] }
  const bought = { orders: [header], orderDetails, returns: [], returnDetails: [] }
  // The running discount is 0.33, 0.67 and 1 cent, rounded to 0, 1 and 1, so the second line bears
  // the cent. The share has to be taken among all three lines before one is selected: the second
  // line alone would be given the whole 29.99.
  expect(sumNetSalesRevenueFromSlices(sold, isSecond)).toBe(9.99)
  expect(sumNetPurchaseRevenueFromSlices(bought, isSecond)).toBe(9.99)
  const [row] = buildSupplierPurchaseRankingFromDetailSlices(bought, isSecond)
  expect(row?.purchaseAmount).toBe(9.99)
})

import { expect, it } from 'vitest'
import {
  buildCancelEventData,
  buildDetailEventBase,
  buildModifyEventData,
  calculateNextSequence,
  calculatePurchaseTotals,
  pickOpeningDetailRows,
  pickOpeningHeaderRow,
  preparePurchaseOrderEventData,
  preparePurchaseReturnEventData,
} from './eventRows'

const head = Object.freeze({
  id: 'row-3',
  billNo: 'PUR-1',
  sequence: 3,
  eventId: 'E3',
  eventType: 'modified',
  createdBy: 'U1',
  remark: 'old',
  paidAmount: 0,
})

it('a new version follows the one before, whatever the changes say of themselves', () => {
  const next = buildModifyEventData(head, { sequence: 10, paidAmount: 50, createdBy: 'U2' })
  expect(next).toMatchObject({
    billNo: 'PUR-1',
    paidAmount: 50,
    createdBy: 'U1',
    sequence: 4,
    eventType: 'modified',
    isLatest: true,
    prevEventId: 'E3',
  })
  expect(next.eventId).not.toBe('E3')
  expect([undefined, null, 0, 3].map((sequence) => calculateNextSequence(sequence))).toEqual([
    1, 1, 1, 4,
  ])
})

it('a cancelled document keeps its remark and says who cancelled it, when and why', () => {
  const cancelledAt = new Date('2026-03-01T08:00:00Z')
  expect(buildCancelEventData(head, { operatedBy: 'U2', cancelledAt })).toMatchObject({
    sequence: 4,
    eventType: 'cancelled',
    status: 'cancelled',
    operatedBy: 'U2',
    cancelledBy: 'U2',
    cancelledReason: '',
    cancelledAt,
    remark: 'old',
    createdBy: 'U1',
  })
})

it('lines count from one', () => {
  expect(buildDetailEventBase(0)).toEqual({
    sequence: 1,
    sortOrder: 1,
    eventType: 'created',
    isLatest: true,
  })
})

it('a purchase adds up in cents, and an agreed final amount stands', () => {
  const items = [
    { unitPrice: 12.5, quantity: 3 },
    { unitPrice: 0.333, quantity: 3 },
  ]
  expect(calculatePurchaseTotals(items, 0.1)).toEqual({
    totalQuantity: 6,
    totalAmount: 38.5,
    discountAmount: 0.1,
    finalAmount: 38.4,
    paidAmount: 0,
  })
  expect(calculatePurchaseTotals(items, null, 30, 10)).toMatchObject({
    finalAmount: 30,
    paidAmount: 10,
  })
})

it('a purchase form becomes a header without what belongs to the form', () => {
  const totals = calculatePurchaseTotals([{ unitPrice: 10, quantity: 2 }], 0, undefined, 5)
  const billDate = new Date('2026-03-01T08:00:00Z')
  const form = {
    billNo: 'PUR-1',
    billDate,
    items: [],
    paymentMethod: 'cash',
    isLinkedToOrder: true,
  }
  const header = { billNo: 'PUR-1', billDate, ...totals, status: 'partial' }
  expect(preparePurchaseOrderEventData(form, totals)).toStrictEqual({
    ...header,
    sequence: 1,
    eventType: 'created',
  })
  expect(preparePurchaseOrderEventData(form, totals, true)).toStrictEqual({
    ...header,
    sequence: undefined,
    eventType: 'modified',
  })
  const returned = { billNo: 'PRT-1', billDate, totalAmount: 20, items: [] }
  expect(preparePurchaseReturnEventData(returned, { totalQuantity: 2 })).toStrictEqual({
    billNo: 'PRT-1',
    billDate,
    totalAmount: 20,
    totalQuantity: 2,
    status: 'confirmed',
    sequence: 1,
    eventType: 'created',
  })
})

it('a document opened as its first version that is not deleted', () => {
  const second = { eventType: 'modified', sequence: 2 }
  const deleted = { eventType: 'created', sequence: 1, isDeleted: true }
  const first = { eventType: 'modified', sequence: 1 }
  const created = { eventType: 'created', sequence: 1 }
  expect(pickOpeningHeaderRow([second, deleted, first], undefined)).toBe(first)
  expect(pickOpeningHeaderRow([first, created], undefined)).toBe(created)
  expect(pickOpeningHeaderRow([second, deleted], second)).toBe(second)
})

it('the opening lines stand in their order', () => {
  const line = (sortOrder: number, eventType = 'created') => ({ sortOrder, eventType })
  const rows = Object.freeze([line(2), line(1), line(0, 'modified')])
  expect(pickOpeningDetailRows(rows, [])).toEqual([line(1), line(2)])
  const fallback = [line(9)]
  expect(pickOpeningDetailRows([line(1, 'modified')], fallback)).toBe(fallback)
})

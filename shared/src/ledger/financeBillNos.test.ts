/*
 * Checks how bill numbers of money are built, traced back to their source, linked to documents and
 * renamed inside a reference list. Most cases use literal numbers, but those on voiding fetch the
 * real rule for each table, so they also fail when the rules and the number builder drift apart.
 */
import { describe, expect, it } from 'vitest'
import { getReversedFlowVoidedRule } from '../sync/tables/tableSets'
import {
  buildPaymentBillNo,
  buildReceiptBillNo,
  buildReverseFlowBillNo,
  financeDocumentBillNoAliases,
  isDeterministicReverseBillNo,
  isReceiptSelfLink,
  normalizePaymentSourceBillNo,
  normalizeReceiptSourceBillNo,
  receiptBillNoAliases,
  replaceBillNoInCommaSeparatedReference,
  resolvePaymentLinkedBillNos,
  resolveReceiptLinkedBillNos,
  tryBuildPaymentBillNo,
  tryBuildReceiptBillNo,
} from './financeBillNos'

describe('numbers of receipts and payments', () => {
  it('lead back to their source, voided or not', () => {
    for (const source of ['SO-1', 'REC-1', 'K7']) {
      expect(normalizeReceiptSourceBillNo(buildReceiptBillNo(source))).toBe(source)
      expect(normalizeReceiptSourceBillNo(buildReceiptBillNo(source, 'cancel'))).toBe(source)
      expect(normalizePaymentSourceBillNo(buildPaymentBillNo(source, 'cancel'))).toBe(source)
      expect(receiptBillNoAliases(source)).toEqual([source, `RCT-${source}`, `RCT-CAN-${source}`])
    }
  })

  it.each([
    ['receipts', 'K7', buildReceiptBillNo('K7', 'cancel')],
    ['receipts', 'RCT-K7', buildReceiptBillNo('K7', 'cancel')],
    ['payments', 'PMT-K7', buildPaymentBillNo('K7', 'cancel')],
    ['expenses', 'E1', 'REV-E1'],
  ])('are voided in %s by one record only: %s by %s', (table, billNo, reverse) => {
    // A reversal's number depends only on the source, so K7 and RCT-K7 both give RCT-CAN-K7.
    // Without a rule for the table the `&&` yields undefined and the comparison fails.
    const rule = getReversedFlowVoidedRule(table)
    expect(rule && buildReverseFlowBillNo(rule, billNo)).toBe(reverse)
    expect(isDeterministicReverseBillNo(reverse)).toBe(true)
    expect(isDeterministicReverseBillNo(billNo)).toBe(false)
  })

  it('exist only for documents that take that kind of money', () => {
    expect(tryBuildReceiptBillNo('SO-1')).toBe('RCT-SO-1')
    expect(tryBuildReceiptBillNo('EX-1', 'cancel')).toBe('RCT-CAN-EX-1')
    expect(tryBuildPaymentBillNo('PO-1')).toBe('PMT-PO-1')
    // RCT-SO-1 is refused because the pattern looks at the start of the number, where a receipt's
    // own prefix stands.
    for (const none of ['', 'REC-1', 'PO-1', 'RCT-SO-1']) {
      expect(tryBuildReceiptBillNo(none)).toBeUndefined()
    }
  })
})

describe('documents that money settles', () => {
  // The third row mixes both kinds of comma, a repeat and a trailing comma. In the fourth the
  // reference names only the receipt itself; as something was named, the number isn't searched for
  // a document. The second has no reference, so SO-1 comes from the number.
  it.each([
    ['RCT-SO-1', 'SO-1', ['SO-1']],
    ['RCT-CAN-SO-1', undefined, ['SO-1']],
    ['RCT-REC-1', ' SO-1, EX-2，SO-1,', ['SO-1', 'EX-2']],
    ['RCT-REC-1', 'REC-1', []],
    ['RCT-REC-1', undefined, []],
  ])('receipt %s with reference %s: %o', (billNo, referenceNo, linked) => {
    expect(resolveReceiptLinkedBillNos(billNo, referenceNo)).toEqual(linked)
  })

  it('are purchases and purchase returns for payments', () => {
    expect(resolvePaymentLinkedBillNos('PMT-PAY-1', 'PAY-1', 'PO-1,PR-2')).toEqual(['PO-1', 'PR-2'])
    expect(resolvePaymentLinkedBillNos('PMT-PAY-1', 'PAY-1', 'PAY-1')).toEqual([])
  })

  it('are never the receipt itself', () => {
    // Both numbers strip down to REC-1. RCT-SO-1 and SO-1 share a source too, but a document's
    // number is ruled out before sources are compared.
    expect(isReceiptSelfLink('RCT-CAN-REC-1', 'RCT-REC-1')).toBe(true)
    expect(isReceiptSelfLink('RCT-SO-1', 'SO-1')).toBe(false)
  })

  it("keep their own goods and debts when the money's effects are looked up", () => {
    // SO-1 is dropped from the aliases because it matches the document pattern, while REC-1
    // doesn't and stays.
    expect(financeDocumentBillNoAliases('receipts', 'RCT-SO-1')).not.toContain('SO-1')
    expect(financeDocumentBillNoAliases('receipts', 'RCT-REC-1')).toContain('REC-1')
    expect(financeDocumentBillNoAliases('sales_orders', 'SO-1')).toEqual([])
  })
})

describe('a document that gets a new number', () => {
  it('is renamed where receipts name it, and nowhere else', () => {
    const rename = replaceBillNoInCommaSeparatedReference
    // `$&` in the new number must arrive literally; as a plain replacement string it would expand
    // to the matched text. SO-12 stays because whole entries are compared, and the space before
    // SO-1 survives.
    expect(rename('SO-12, SO-1,EX-1', 'SO-1', 'SO-$&')).toBe('SO-12, SO-$&,EX-1')
    expect(rename('SO-12', 'SO-1', 'SO-9')).toBeUndefined()
  })
})

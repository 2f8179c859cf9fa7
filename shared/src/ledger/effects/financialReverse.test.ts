/*
 * Checks how the key of a reversal is built from a record with mixed field names, when it is
 * refused, and which table accepts which type.
 */
import { describe, expect, it } from 'vitest'
import {
  buildFinancialReverseSideEffectReplayKey,
  isAllowedFinancialReverseSideEffectReferenceType,
} from './financialReverse'

describe('the key of a reversal', () => {
  // Snake case and camel case are mixed, as either may be read.
  const row = {
    tenant_id: 't',
    partnerId: 'p',
    partner_type: 'customer',
    flowType: 'receivable',
    reference_no: 'REC-1',
    referenceType: 'manual_receipt_cancellation',
  }

  it('is the same for a row and for its record', () => {
    expect(buildFinancialReverseSideEffectReplayKey(row)).toEqual({
      field: 'financial_reverse_key',
      value: 't|p|customer|receivable|REC-1|manual_receipt_cancellation',
    })
  })

  it('is missing when a part is: two unknown rows are not the same row', () => {
    // The empty reference_type wins over the filled referenceType, so a part is missing.
    expect(buildFinancialReverseSideEffectReplayKey({ ...row, reference_type: '' })).toBeNull()
    expect(buildFinancialReverseSideEffectReplayKey({ ...row, partnerId: 7 })).toBeNull()
  })

  it('counts in its own table only', () => {
    const allowed = isAllowedFinancialReverseSideEffectReferenceType
    expect(allowed('partner_ar_flows', 'manual_receipt_cancellation')).toBe(true)
    expect(allowed('partner_wallet_flows', 'manual_receipt_cancellation')).toBe(false)
    // The name of an inherited property must not pass for a table.
    expect(allowed('constructor', 'manual_receipt_cancellation')).toBe(false)
  })
})

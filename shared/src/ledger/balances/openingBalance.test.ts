import { describe, expect, it } from 'vitest'
import type { PartnerType } from './moneyFlows'
import {
  buildOpeningBalanceAdjustment,
  buildOpeningBalanceSnapshot,
  describeOpeningBalance,
  OPENING_BALANCE_MUTUAL_EXCLUSIVITY_ERRORS,
  type PartnerFlow,
  resolveOpeningBalancePair,
  splitSignedOpeningBalance,
  validateOpeningBalanceAdjustment,
} from './openingBalance'

const partnerOf = (partnerType: PartnerType) =>
  ({ tenantId: 't', shopId: 's', partnerType, partnerId: 'p' }) as const

function openingFlows(partnerType: PartnerType): readonly PartnerFlow[] {
  const partner = partnerOf(partnerType)
  const sign = partnerType === 'customer' ? 1 : -1
  const correction = { ...partner, referenceType: 'opening_balance_correction' }
  return [
    { ...correction, id: 'f2', amount: -50 * sign },
    { ...partner, id: 'f1', amount: 300 * sign, referenceType: 'adjustment', referenceNo: 'OPEN' },
    { ...partner, id: 'x1', amount: 7, referenceType: 'adjustment', referenceNo: 'SO-1' },
    { ...correction, id: 'x2', amount: 7, shopId: 'other' },
    { ...correction, id: 'x3', amount: 7, isDeleted: true },
  ]
}

const snapshotOf = (partnerType: PartnerType) =>
  buildOpeningBalanceSnapshot(partnerOf(partnerType), openingFlows(partnerType))

describe('an opening balance', () => {
  it('is the sum of its flows, a debt being above 0 for customers and suppliers alike', () => {
    for (const partnerType of ['customer', 'supplier'] as const) {
      expect(snapshotOf(partnerType)).toEqual({
        ...partnerOf(partnerType),
        openingBalance: 250,
        flowIds: ['f1', 'f2'],
      })
    }
  })

  it('is changed by the difference', () => {
    const raised = buildOpeningBalanceAdjustment(snapshotOf('customer'), 400, 'f3')
    expect(raised).toMatchObject({ flowType: 'adjust', amount: 150, referenceNo: 'f3' })
    expect(raised.changes.openingFlowIds.after).toEqual(['f1', 'f2', 'f3'])
    expect(buildOpeningBalanceAdjustment(snapshotOf('supplier'), 200, 'f3').amount).toBe(50)
  })

  it.each([
    [250, 'f3', '期初金额没有变化'],
    [100.123, 'f3', '金额最多保留两位小数'],
    [400, 'f1', '调整记录 ID 已存在'],
  ])('refuses a change to %d with id %s', (after, id, message) => {
    expect(() => buildOpeningBalanceAdjustment(snapshotOf('customer'), after, id)).toThrow(message)
  })
})

describe('a change that another device sent', () => {
  const { changes, ...flow } = buildOpeningBalanceAdjustment(snapshotOf('customer'), 400, 'f3')
  const current = snapshotOf('customer')

  it('is accepted on the balance it was made for', () => {
    expect(validateOpeningBalanceAdjustment(current, flow, JSON.stringify(changes))).toBe('accept')
  })

  it('is stale once somebody else changed the balance, even to the same amount', () => {
    const changed = { ...current, flowIds: ['f1', 'f2', 'f4'] }
    expect(validateOpeningBalanceAdjustment(changed, flow, changes)).toBe('stale')
  })

  it.each([
    ['the wrong sign', { ...flow, amount: -150 }, changes],
    ['no id', { ...flow, referenceNo: '' }, changes],
    [
      'another basis for the amounts',
      flow,
      { ...changes, openingBalance: { before: 1, after: 400 } },
    ],
    ['fields nobody knows', flow, { ...changes, more: true }],
    ['text that is no record', flow, '{'],
  ])('is invalid with %s', (_fault, sent, sentChanges) => {
    expect(validateOpeningBalanceAdjustment(current, sent, sentChanges)).toBe('invalid')
  })
})

describe('the two fields of the editor', () => {
  it.each([
    ['100', '', 100],
    [' ', '50.5', -50.5],
    ['12.', '', 12],
    ['.5', '', 0.5],
    ['0', '30', -30],
  ])('read "%s" and "%s" as %d', (debt, prepayment, signedAmount) => {
    expect(resolveOpeningBalancePair({ debt, prepayment, partnerType: 'customer' })).toEqual({
      ok: true,
      signedAmount,
    })
  })

  it.each(['-1', '1.234', '1,00', '1e3', '69012345', '99999999999999'])('refuse %s', (debt) => {
    const fields = { debt, prepayment: '', partnerType: 'customer' } as const
    expect(resolveOpeningBalancePair(fields)).toEqual({ ok: false, error: '请输入正数金额' })
  })

  it('refuse a debt and a prepayment at once', () => {
    const fields = { debt: '100', prepayment: '20', partnerType: 'supplier' } as const
    const error = OPENING_BALANCE_MUTUAL_EXCLUSIVITY_ERRORS.supplier
    expect(resolveOpeningBalancePair(fields)).toEqual({ ok: false, error })
  })

  it('show a stored balance', () => {
    expect(splitSignedOpeningBalance(-0.5)).toEqual({ debt: '', prepayment: '0.5' })
    expect(splitSignedOpeningBalance(1200)).toEqual({ debt: '1200', prepayment: '' })
    expect(describeOpeningBalance('supplier', -300)).toBe('预付供应商款 ¥300.00')
    expect(describeOpeningBalance('customer', 0)).toBe('无期初账款')
  })
})

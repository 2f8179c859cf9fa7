import { expect, it, test } from 'vitest'
import { lockedSupplierIdOf, planPurchaseReturnHandoff } from './handoffPlan'

const chosen = { id: 'west', name: '西街制衣' }
const handed = { id: 'east', name: '东街制衣' }
const items = [{ productBusinessId: 'shirt' }]
const handoff = { supplierId: handed.id, supplierName: handed.name, remark: '开线', items }

const begun = { selectedSupplier: chosen, hasExistingItems: true }
const supplierOnly = { selectedSupplier: chosen, hasExistingItems: false }
const untouched = { selectedSupplier: null, hasExistingItems: false }

test.each([
  ['added to what is there', 'append', begun, {}, items],
  ['the first to name a supplier', undefined, untouched, { selectedSupplier: handed }, items],
  ['in place of it', 'replace', begun, { selectedSupplier: handed, remark: '开线' }, items],
  ['only to begin with', 'initialize', begun, {}, null],
  ['on an empty list', 'initialize', supplierOnly, { selectedSupplier: handed }, items],
] as const)('goods are handed over: %s', (_, mode, screen, patch, prefillItems) => {
  expect(planPurchaseReturnHandoff({ ...handoff, mode }, screen)).toEqual({
    mode: mode ?? 'append',
    clearCart: mode === 'replace',
    patch,
    prefillItems,
  })
})

it('keeps the supplier of the goods, whatever becomes of the rest', () => {
  const plan = planPurchaseReturnHandoff(
    { ...handoff, mode: 'initialize', lockSupplier: true },
    begun,
  )
  expect(plan.patch).toEqual({ supplierLock: { locked: true, supplierId: 'east' } })
  expect(lockedSupplierIdOf({ locked: true, supplierId: '' })).toBeUndefined()
})

it('takes an empty remark for one, and an empty list for nothing', () => {
  const emptied = { mode: 'replace', remark: '', items: [] } as const
  const { patch, prefillItems } = planPurchaseReturnHandoff(emptied, begun)
  expect([patch, prefillItems]).toEqual([{ remark: '' }, null])
})

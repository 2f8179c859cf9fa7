/** A sale that was spoken at home, as the steps that the same words would take on the sales screen. */

import { SCREEN_TARGETS } from '@corvane/shared/ai'
import { safeAdd } from '@corvane/shared/money'
import type { PreparedStep } from '../../../agent/run/plan'
import type { SpokenProducts } from '../../../agent/tools/productSearch'
import { getCartSceneItems } from '../../../cart/ui/stores/cartStore'
import type { SalesHandoff, SalesHandoffSettlement } from '../../../handoff/payloads'
import { IN_FULL } from '../frame/formFields'
import { readAmounts, salesCheckout } from './checkout'

/** Whether the goods in the cart are another customer's, who would owe for both, or are paid otherwise. */
export function isAnotherSale(spoken: SalesHandoff): boolean {
  const { customer, unknownCustomerName, settlement = {} } = spoken
  // Who put all goods back doesn't owe for these.
  if (getCartSceneItems('sales').length === 0) return true
  const { selectedCustomer, paidAmount: before, paymentMethod: method } = salesCheckout.read()
  const { paymentMethod = method, paidAmount = settlement.paymentMethod && IN_FULL } = settlement
  // Also the same amount: both were handed over.
  const isOtherwise = before !== (paidAmount || '0') || paymentMethod !== method
  if (before && paidAmount !== undefined && isOtherwise) return true
  if (customer) return customer.id !== selectedCustomer?.id
  return unknownCustomerName !== undefined && unknownCustomerName !== selectedCustomer?.name
}

/** Goods that this device doesn't have yet, or no longer, are left out: then it is not complete. */
export async function planSpokenSale(
  { items, customer, unknownCustomerName, settlement = {} }: SalesHandoff,
  loadProduct: SpokenProducts['loadProduct'],
): Promise<{ readonly steps: readonly PreparedStep[]; readonly isComplete: boolean }> {
  const goods: PreparedStep[] = []
  for (const item of items) {
    const isNew = item.productBusinessId === undefined
    const productCode = isNew
      ? item.pendingProductCode
      : (await loadProduct(item.productBusinessId))?.productCode
    if (!productCode) continue
    const product = isNew
      ? ({ kind: 'new' } as const)
      : ({ kind: 'existing', id: item.productBusinessId } as const)
    goods.push({
      step: { op: 'invoke', toolName: 'addSalesProduct', args: { productCode, ...countOf(item) } },
      continuation: { kind: 'product', selection: { product } },
    })
  }
  const steps = [...choose(customer, unknownCustomerName), ...goods, ...settle(settlement)]
  return { steps, isComplete: goods.length === items.length }
}

function countOf({
  quantity,
  unit,
  unitPrice,
  colorName,
  sizeName,
}: SalesHandoff['items'][number]) {
  const isSplit = colorName !== undefined || sizeName !== undefined
  const cell = { axis1Value: colorName, axis2Value: sizeName, quantity }
  return withoutGaps({
    unit,
    salePrice: unitPrice,
    ...(isSplit ? { matrixQuantities: [withoutGaps(cell)] } : { quantity }),
  })
}

function choose(
  customer: SalesHandoff['customer'],
  unknownName: string | undefined,
): readonly PreparedStep[] {
  const name = customer?.name ?? unknownName
  if (!name) return []
  const step = { op: 'invoke', toolName: 'resolveSalesCustomer', args: { name } } as const
  if (!customer) return [{ step }]
  const selection = { kind: 'existing', id: customer.id } as const
  return [{ step, continuation: { kind: 'customer', selection } }]
}

function settle({
  paymentMethod,
  remark,
  discount,
  total,
  due,
  paidAmount,
}: SalesHandoffSettlement) {
  const tap = (name: string) => [{ step: { op: 'tap', targetRef: `settlement/${name}` } as const }]
  const write = (targetRef: string, value: string | number | undefined, group?: string) =>
    value === undefined ? [] : [{ step: { op: 'setValue', targetRef, value } as const, group }]
  // Of the goods that stand there.
  const { discount: off, remark: noted } = salesCheckout.read()
  const { payable } = readAmounts()
  const withThose = (yuan?: number) => (yuan === undefined ? undefined : safeAdd(payable, yuan))
  return [
    ...write('settlement/discount', discount ? safeAdd(off, discount) : undefined),
    ...write('settlement/total', withThose(total)),
    // Whoever says how it is paid has the money: all of it, unless an amount takes its place.
    ...(paymentMethod ? [...tap(`paymentMethod/${paymentMethod}`), ...tap('payInFull')] : []),
    ...write('settlement/due', withThose(due), 'paid'),
    ...write('settlement/paidAmount', paidAmount, 'paid'),
    ...write(SCREEN_TARGETS.remark, remark && [noted, remark].filter(Boolean).join('，')),
  ]
}

function withoutGaps(args: Readonly<Record<string, unknown>>) {
  return Object.fromEntries(Object.entries(args).filter(([, value]) => value !== undefined))
}

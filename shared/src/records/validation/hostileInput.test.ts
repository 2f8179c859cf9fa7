import { describe, expect, it } from 'vitest'
import * as inventory from './inventory'
import * as masterData from './masterData'
import * as money from './money'
import { validatePurchaseOrderForPersistence } from './purchaseOrder'
import { validatePurchaseReturnForPersistence } from './purchaseReturn'
import { validateSalesExchangeForPersistence } from './salesExchange'
import { validateSalesOrderForPersistence } from './salesOrder'

const deep = JSON.parse(`${'{"items":['.repeat(500)}{}${']}'.repeat(500)}`) as unknown
const line = { productBusinessId: 'x', quantity: 1e308, unitPrice: 1e308 }

const inputs: [string, unknown][] = [
  ['nothing', undefined],
  ['null', null],
  ['a text', 'order'],
  ['a list', [null, 1]],
  ['empty', {}],
  ['lines that are no list', { items: 'abc', returnItems: 5, exchangeItems: {}, name: {} }],
  ['lines of the wrong kind', { items: [null, [], 'x'], returnItems: [null], exchangeItems: [7] }],
  [
    'numbers that are none',
    { items: [{ ...line, quantity: Number.NaN }], discountAmount: 'x', paidAmount: {} },
  ],
  [
    'numbers beyond any column',
    { items: [line], returnItems: [line], paidAmount: Number.POSITIVE_INFINITY },
  ],
  [
    'a poisoned prototype',
    JSON.parse('{"__proto__": {"items": []}, "constructor": 1, "items": [{"__proto__": 1}]}'),
  ],
  ['nesting without end', deep],
  ['50,000 empty lines', { items: Array.from({ length: 50_000 }, () => ({})) }],
  ['a text of a million characters', { billNo: 'x'.repeat(1e6), remark: 'x'.repeat(1e6) }],
]

const validators: [string, (input: unknown) => { readonly ok: boolean }][] = [
  ['sales order', validateSalesOrderForPersistence],
  ['purchase order', validatePurchaseOrderForPersistence],
  ['purchase return', validatePurchaseReturnForPersistence],
  ['exchange', validateSalesExchangeForPersistence],
  ['transfer', inventory.validateInventoryTransferForPersistence],
  ['inventory check', (input) => inventory.validateInventoryCheckForPersistence(input, [])],
  ['receipt', money.validateReceiptForPersistence],
  ['payment', money.validatePaymentForPersistence],
  ['expense', money.validateExpenseForPersistence],
  ['customer', masterData.validateCustomerForPersistence],
  ['supplier', masterData.validateSupplierForPersistence],
  ['product', masterData.validateProductForPersistence],
  ['supplier link', masterData.validateProductSupplierLinkForPersistence],
  ['category', masterData.validateCategoryForPersistence],
  ['location', masterData.validateWarehouseLocationForPersistence],
]

describe.each(validators)('a broken %s is refused with its issues', (_, validate) => {
  it.each(inputs)('%s', (_name, input) => {
    const result = validate(input)
    expect(result).toMatchObject({ ok: false, issues: expect.arrayContaining([expect.anything()]) })
  })
})

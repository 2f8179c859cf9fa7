import { describe, expect, it } from 'vitest'
import {
  validateInventoryCheckForPersistence,
  validateInventoryTransferForPersistence,
} from './inventory'
import type { PersistenceValidationResult } from './issues'
import {
  assertPurchaseOrderForPersistence,
  validatePurchaseOrderForPersistence,
} from './purchaseOrder'
import { validatePurchaseReturnForPersistence } from './purchaseReturn'
import { validateSalesExchangeForPersistence } from './salesExchange'
import { assertSalesOrderForPersistence, validateSalesOrderForPersistence } from './salesOrder'

const id = (last: number) => `00000000-0000-4000-8000-00000000000${last}`

const head = { tenantId: id(1), shopId: id(2), billNo: 'S-1', operatedBy: id(3) }
const line = {
  productBusinessId: id(4),
  skuBusinessId: id(5),
  productCode: 'A1',
  quantity: 2,
  unitPrice: 10,
}

/** Path and message of every issue, as one text each. */
function issuesOf(result: PersistenceValidationResult<unknown>): string[] {
  if (result.ok) return []
  return result.issues.map(({ path, message }) => `${path.join('.')}: ${message}`)
}

describe('a sales order', () => {
  const order = { ...head, customerId: id(6), items: [line], discountAmount: 1, paidAmount: 19 }
  const check = (change: object) =>
    issuesOf(validateSalesOrderForPersistence({ ...order, ...change }))

  it('that is in order comes back as it was given', () => {
    const spaced = { ...order, billNo: ' S-1 ', items: [{ ...line, productCode: ' A1 ' }] }
    expect(assertSalesOrderForPersistence(spaced)).toBe(spaced)
  })

  it.each([
    [
      'without customer',
      { customerId: '' },
      ['customerId: 请选择客户', 'customerId: 无效的ID格式'],
    ],
    ['without lines', { items: [], paidAmount: 0, discountAmount: 0 }, [': 明细列表不能为空']],
    ['paid to the last cent', { discountAmount: 0.6, paidAmount: 19.4 }, []],
    ['paid too much', { paidAmount: 19.01 }, ['paidAmount: 实收金额不能大于应收金额']],
    ['paid to a part of a cent', { paidAmount: 9.005 }, ['paidAmount: 金额最多保留2位小数']],
    [
      'discounted below 0',
      { discountAmount: 21, paidAmount: 0 },
      ['paidAmount: 优惠金额不能大于合计金额'],
    ],
    [
      'with a line without price',
      { items: [{ ...line, unitPrice: undefined }], paidAmount: 0, discountAmount: 0 },
      ['items: 「A1」请填写单价'],
    ],
    ['given away', { items: [{ ...line, unitPrice: 0 }], paidAmount: 0, discountAmount: 0 }, []],
    [
      'of half a piece',
      { items: [{ ...line, quantity: 0.5 }], paidAmount: 0, discountAmount: 0 },
      [],
    ],
  ])('%s', (_, change, expected) => {
    expect(check(change)).toEqual(expected)
  })

  it('names the bad line instead of failing', () => {
    const items = [line, { ...line, quantity: undefined }, null]
    const issues = check({ items, paidAmount: 0 })
    expect(issues).toHaveLength(2)
    expect(issues[0]).toMatch(/^1\.quantity: /)
    expect(issues[1]).toMatch(/^2: /)
  })

  it.each(['quantity', 'unitPrice'])('names a %s beyond all bounds', (field) => {
    expect(check({ items: [{ ...line, [field]: 1e308 }] })[0]).toMatch(`0.${field}: `)
  })

  it('whose total no column can hold is refused before it is written', () => {
    const huge = { ...line, quantity: 9_999_999, unitPrice: 900_000 }
    expect(check({ items: [huge] })).toEqual([])
    expect(check({ items: [huge, huge] })).toEqual(['items: 合计金额超出范围'])
  })

  it('takes a new product by its temporary variant, not by a temporary product', () => {
    const temporary = { ...line, productBusinessId: undefined, skuBusinessId: 'temp_黑__M' }
    expect(check({ items: [temporary] })).toEqual([])
    expect(check({ items: [{ ...temporary, productBusinessId: 'new_1' }] })).toEqual([
      'items.0.productBusinessId: 无效的ID格式',
    ])
    expect(check({ items: [{ ...temporary, skuBusinessId: ' ' }] })).toEqual([
      'items.0: 明细必须包含可解析的商品或规格引用',
    ])
  })

  it('has a product draft exactly where one is announced', () => {
    const draft = { productBusinessId: id(4), productCode: ' A1' }
    const drafted = { ...line, isNewProductDraft: true, salesNewProductDraft: draft }
    expect(check({ items: [drafted] })).toEqual([])
    expect(check({ items: [{ ...line, isNewProductDraft: true }], paidAmount: 0 })).toEqual([
      '0.salesNewProductDraft: 销售新品草稿标记与档案数据必须同时存在',
    ])
    const other = { ...drafted, salesNewProductDraft: { ...draft, productCode: 'B' } }
    expect(check({ items: [other], paidAmount: 0 })).toEqual([
      '0.salesNewProductDraft.productCode: 销售新品草稿款号不一致',
    ])
  })
})

describe('a purchase order', () => {
  const order = { ...head, supplierId: id(6), supplierName: '厂', items: [line], finalAmount: 20 }
  const check = (change: object) =>
    issuesOf(validatePurchaseOrderForPersistence({ ...order, ...change }))

  it.each([
    ['in order', {}, []],
    ['with a discount in cents', { discountAmount: 0.6, finalAmount: 19.4 }, []],
    [
      'one cent off',
      { finalAmount: 19.99 },
      ['finalAmount: 应付金额与明细合计减优惠不一致', 'items: 应付金额与明细合计减优惠不一致'],
    ],
    ['of half a piece', { items: [{ ...line, quantity: 2.5 }] }, ['0.quantity: 必须为正整数']],
    ['paid too much', { paidAmount: 21 }, ['items: 付款金额不能大于应付金额']],
    [
      'without supplier',
      { supplierId: undefined },
      ['supplierId: 请选择供应商', 'supplierId: 无效的ID格式'],
    ],
  ])('%s', (_, change, expected) => {
    expect(check(change)).toEqual(expected)
  })

  it('may hold goods that are known only from the slip', () => {
    const recognised = {
      identifierFields: [{ name: '款号', value: 'A1' }],
      quantity: 2,
      unitPrice: 10,
    }
    expect(check({ items: [recognised] })).toEqual([])
    const unknown = { quantity: 1, unitPrice: 10 }
    const message = '明细必须包含商品引用或新品识别字段'
    const items = [unknown, unknown]
    expect(check({ items })).toContain(`items.0: ${message}`)
    expect(() => assertPurchaseOrderForPersistence({ ...order, items })).toThrow(
      expect.objectContaining({ message }),
    )
  })
})

it('a return to the supplier adds up', () => {
  const goods = { ...head, supplierId: id(6), supplierName: '厂', items: [line], totalAmount: 20 }
  expect(issuesOf(validatePurchaseReturnForPersistence(goods))).toEqual([])
  expect(issuesOf(validatePurchaseReturnForPersistence({ ...goods, totalAmount: 20.01 }))).toEqual([
    'totalAmount: 退货总额与明细合计不一致',
  ])
})

describe('an exchange', () => {
  const refund = {
    ...head,
    customerId: id(6),
    returnItems: [line],
    exchangeItems: [{ ...line, quantity: 1 }],
    returnTotalAmount: 20,
    outTotalAmount: 10,
    netAmount: -10,
    paidAmount: -10,
  }
  const check = (change: object) =>
    issuesOf(validateSalesExchangeForPersistence({ ...refund, ...change }))

  it.each([
    ['that gives money back', {}, []],
    ['with a discount in cents', { discountAmount: 0.6, netAmount: -10.6 }, []],
    ['refunded in part', { paidAmount: -3 }, []],
    ['refunded too much', { paidAmount: -10.01 }, ['paidAmount: 退款金额不能大于应退金额']],
    ['that takes money it owes', { paidAmount: 5 }, ['paidAmount: 应退款给客户，不能收款']],
    [
      'discounted by more than it hands out',
      {
        ...{ returnItems: [{ ...line, unitPrice: 0 }], returnTotalAmount: 0 },
        ...{ discountAmount: 11, netAmount: -1, paidAmount: 0 },
      },
      ['paidAmount: 优惠金额不能大于合计金额'],
    ],
    ['whose net is wrong', { netAmount: -9 }, ['paidAmount: 应收金额与换出减退回减优惠不一致']],
    [
      'without goods',
      { returnItems: [], exchangeItems: undefined },
      [': 请至少填写一个退回商品的数量', 'returnItems: 退换货至少要有一条明细'],
    ],
    ['without goods back', { returnItems: [] }, [': 请至少填写一个退回商品的数量']],
  ])('%s', (_, change, expected) => {
    expect(check(change)).toEqual(expected)
  })
})

describe('stock documents', () => {
  const transfer = { ...head, sourceShopId: id(2), targetShopId: id(7), items: [line] }

  it.each([
    ['between two shops', {}, []],
    ['to itself', { targetShopId: id(2) }, ['targetShopId: 调入店不能与调出店相同，请重新选择']],
    [
      'from another shop',
      { sourceShopId: id(7) },
      ['sourceShopId: 调出店必须是当前门店，请先切换当前门店，再重新填写调拨单'],
    ],
    ['of nothing', { items: [] }, [': 调拨明细不能为空']],
  ])('a transfer %s', (_, change, expected) => {
    expect(issuesOf(validateInventoryTransferForPersistence({ ...transfer, ...change }))).toEqual(
      expected,
    )
  })

  it('a check may find more than a book that was below 0', () => {
    const detail = { skuBusinessId: id(5), bookQuantity: -1, actualQuantity: 3, costPrice: 5 }
    expect(issuesOf(validateInventoryCheckForPersistence(head, [detail]))).toEqual([])
    expect(issuesOf(validateInventoryCheckForPersistence(head, []))[0]).toBe(': 盘点明细不能为空')
    const miscounted = { ...detail, actualQuantity: 1.2345 }
    expect(issuesOf(validateInventoryCheckForPersistence(head, [miscounted]))).toEqual([
      '0.actualQuantity: 数量超出范围或小数超过3位',
    ])
    const { costPrice: _, ...unpriced } = detail
    expect(issuesOf(validateInventoryCheckForPersistence(head, [unpriced]))[0]).toMatch(/costPrice/)
  })
})

import { describe, expect, it } from 'vitest'
import { partitionOrderLinesForCheckout } from './checkoutPartition'
import { parseCustomerOrderApiError, parseCustomerOrderCompleteResult } from './orderRequestErrors'
import {
  buildCustomerOrderRequestSummary,
  formatWechatMiniBillingLineTexts,
  isSameWechatMiniPricedOrderLines,
  type PricedOrderLine,
  resolveWechatMiniSubmitLinePricing,
  validateWechatMiniPricedOrder,
  wechatMiniSubmitOrderBodySchema,
} from './orderSubmission'

const id = (last: number) => `00000000-0000-4000-8000-00000000000${last}`

describe('a submitted order', () => {
  const submit = (items: readonly object[], more = {}) => {
    const body = { clientRequestId: id(0), items, ...more }
    return wechatMiniSubmitOrderBodySchema
      .safeParse(body)
      .error?.issues.map((issue) => issue.message)
  }

  it.each([
    [3, undefined],
    [2.5, ['数量必须是整数']],
    [0, ['数量必须大于0']],
    [100_000_001, ['单行数量不能超过 100000000']],
  ])('of %s pieces is answered with %o', (quantity, messages) => {
    expect(submit([{ skuBusinessId: id(1), quantity }])).toEqual(messages)
  })

  it('names each variant once and nothing unknown', () => {
    const item = { skuBusinessId: id(1), quantity: 1 }
    expect(submit([item, item])).toEqual(['重复的规格不能重复提交'])
    expect(submit([item], { shopId: id(2) })).toHaveLength(1)
    expect(submit([])).toHaveLength(1)
  })
})

describe('pricing an order', () => {
  const line: PricedOrderLine = {
    skuBusinessId: id(1),
    productBusinessId: id(2),
    quantity: 3,
    unitPrice: 0.1,
    amount: 0.3,
    isPackPrice: false,
    packRatio: null,
    packUnitName: null,
  }

  it('keeps the price of a piece and shows packs only where there are packs', () => {
    const submitted = { catalogRetailPrice: 12.5, baseQuantity: 12, clientIsPackPrice: true }
    expect(resolveWechatMiniSubmitLinePricing({ ...submitted, packRatio: 6 })).toEqual({
      unitPrice: 12.5,
      amount: 150,
      isPackPrice: true,
      packRatio: 6,
      packUnitName: '盒',
    })
    expect(resolveWechatMiniSubmitLinePricing({ ...submitted, packRatio: 1 }).isPackPrice).toBe(
      false,
    )
    expect(
      formatWechatMiniBillingLineTexts({ ...line, quantity: 12, unitPrice: 5, amount: 60 })
        .lineText,
    ).toContain('¥60')
  })

  it('refuses an amount that is not price × quantity', () => {
    expect(() => validateWechatMiniPricedOrder([line])).not.toThrow()
    expect(() => validateWechatMiniPricedOrder([{ ...line, amount: 0.31 }])).toThrow(
      'amount must equal lineAmount (expected 0.3, got 0.31)',
    )
  })

  it('counts products, and knows the same lines in another order', () => {
    const other = { ...line, skuBusinessId: id(3) }
    expect(buildCustomerOrderRequestSummary([line, other])).toEqual({
      itemCount: 1,
      totalQuantity: 6,
      totalAmount: 0.6,
    })
    expect(isSameWechatMiniPricedOrderLines([line, other], [other, line])).toBe(true)
    expect(isSameWechatMiniPricedOrderLines([line], [{ ...line, amount: 0.4 }])).toBe(false)
  })
})

it.each([
  [{ status: 200 }, 'completed'],
  [{ status: 404, message: '请求已处理' }, 'completed'],
  [{ status: 404, message: 'Not found' }, 'failed'],
  [{ status: 409, code: 'CUSTOMER_ORDER_ALREADY_COMPLETED' }, 'completed'],
  [{ status: 409, code: 'CUSTOMER_ORDER_ALREADY_CLAIMED' }, 'failed'],
  [new Error('offline'), 'retry'],
  [{ status: 503 }, 'retry'],
  [{ status: 400 }, 'failed'],
])('reporting an order as taken, answered with %o, is %s', (failure, outcome) => {
  expect(parseCustomerOrderCompleteResult(parseCustomerOrderApiError(failure)).outcome).toBe(
    outcome,
  )
})

describe('taking an order', () => {
  const known = { productDeleted: false, skuDeleted: false, productStatus: 'active' }
  const sold = { line: 1, catalog: known, label: 'A' }
  const gone = { line: 2, catalog: { ...known, productStatus: 'inactive' }, label: ' B ' }

  it('skips what is off sale and says so', () => {
    expect(partitionOrderLinesForCheckout([sold, gone])).toMatchObject({
      keep: [1],
      skipped: [2],
      reminderMessage: '以下商品已删除或已下架，已自动跳过：「B」',
    })
  })

  it('stops at a product that this device does not know', () => {
    const unknown = ['C', 'D', 'C', 'E', 'F'].map((label) => ({ line: 3, label }))
    expect(partitionOrderLinesForCheckout([sold, ...unknown])).toMatchObject({
      code: 'unsynced',
      message: '找不到商品「C」、「D」、「E」等4款，请先同步后再取单',
    })
    expect(partitionOrderLinesForCheckout([gone])).toMatchObject({ code: 'none_orderable' })
  })
})

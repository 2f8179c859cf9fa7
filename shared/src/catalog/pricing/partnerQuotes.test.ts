import { describe, expect, it } from 'vitest'
import {
  assertPartnerQuoteSourcesForRole,
  type PartnerTradeFact,
  pickLatestPartnerQuotes,
  resolvePartnerQuoteForLine,
} from './partnerQuotes'

const query = { partnerId: 'anna', skuBusinessIds: ['black-m'], productBusinessIds: ['shirt'] }

function trade(piecePrice: number, values: Partial<PartnerTradeFact> = {}): PartnerTradeFact {
  return {
    source: 'sales_order',
    partnerId: 'anna',
    productBusinessId: 'shirt',
    skuBusinessId: 'black-m',
    piecePrice,
    billDateMs: 1,
    createdAtMs: 1,
    sequence: 1,
    sortOrder: 1,
    cancelled: false,
    ...values,
  }
}

describe("a partner's last price", () => {
  it.each<[string, PartnerTradeFact[], number | null]>([
    ['by bill date first', [trade(1, { createdAtMs: 9 }), trade(2, { billDateMs: 2 })], 2],
    ['then by creation', [trade(1, { sequence: 9 }), trade(2, { createdAtMs: 2 })], 2],
    ['then by sequence', [trade(1, { sortOrder: 9 }), trade(2, { sequence: 2 })], 2],
    ['then by place in the document', [trade(1), trade(2, { sortOrder: 2 })], 2],
    ['the first of equals', [trade(1), trade(2)], 1],
    ['never undated before dated', [trade(1, { billDateMs: null }), trade(2)], 2],
    ['not from a cancelled line', [trade(1), trade(2, { billDateMs: 2, cancelled: true })], 1],
    ['not of somebody else', [trade(1), trade(2, { billDateMs: 2, partnerId: 'bo' })], 1],
    ['0 when it was a gift', [trade(1), trade(0, { billDateMs: 2 })], 0],
    ['none without a trade', [], null],
  ])('%s', (_rule, facts, price) => {
    expect(pickLatestPartnerQuotes(facts, query)).toEqual({
      bySku: new Map([['black-m', price]]),
      byProduct: new Map([['shirt', price]]),
    })
  })

  it("is the product's for a SKU that was never traded", () => {
    const facts = [trade(1), trade(2, { billDateMs: 2, skuBusinessId: 'white-l' })]
    const skuBusinessIds = ['black-m', 'black-l']
    const quotes = pickLatestPartnerQuotes(facts, { ...query, skuBusinessIds })
    const quoteOf = (skuBusinessId?: string) =>
      resolvePartnerQuoteForLine(quotes, { skuBusinessId, productBusinessId: 'shirt' })
    expect(quoteOf('black-m')).toBe(1)
    expect(quoteOf('black-l')).toBe(2)
    expect(quoteOf()).toBe(2)
  })
})

it('refuses to quote a supplier from sales', () => {
  const assertSources = (...sources: string[]) =>
    assertPartnerQuoteSourcesForRole('supplier', sources)
  expect(() => assertSources('purchase_order')).not.toThrow()
  expect(() => assertSources('sales_order', 'purchase_order')).toThrow(
    '[partner-quote] sources sales_order do not belong to role "supplier"',
  )
})

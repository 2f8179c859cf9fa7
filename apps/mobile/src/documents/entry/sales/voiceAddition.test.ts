import { expect, it } from 'vitest'
import type { SalesProductIntent } from '../../../cart/salesDraft/spoken'
import { salesDraftLine } from '../../../cart/salesDraft/testDrafts'
import { cellsOf } from '../../../cart/testLines'
import { buildSalesDraftVoiceCandidate } from './voiceAddition'

const say = (line: Parameters<typeof buildSalesDraftVoiceCandidate>[0], said: SalesProductIntent) =>
  buildSalesDraftVoiceCandidate(line, { productCode: 'K1', ...said }, 'apparel')

it('adds packs to a line that is sold in packs, and takes a price without a quantity', () => {
  const packs = { isPackPrice: true, packRatio: 6, packUnitName: '手' }
  const line = salesDraftLine({ quantity: 5 })
  const draft = line.salesNewProductDraft
  const inPacks = {
    ...line,
    ...packs,
    ...(draft && { salesNewProductDraft: { ...draft, ...packs } }),
  }
  expect(say(inPacks, { quantity: 2 }).quantity).toBe(17)
  expect(line.quantity).toBe(5)
  const priced = say(line, { salePrice: 120 })
  expect(priced).toMatchObject({ quantity: 5, retailPrice: 120, linePricing: { entered: 120 } })
})

it('takes a bare number for the colour and size that were spoken of last, and asks when there are none', () => {
  const line = salesDraftLine({ sold: { '红/M': 1, '红/L': 1 } })
  expect(() => say(line, { quantity: 2 })).toThrow('请说明要加货的规格')
  const [mentioned] = Object.keys(
    (line.skuState?.mode === 'matrix' && line.skuState.allocations) || {},
  )
  const heard = { ...line, salesDraftVoiceContext: { lastMentionedSkuKey: mentioned } }
  expect(cellsOf(say(heard, { quantity: 2 }).skuState, 'quantity')).toEqual({
    '红/M': 3,
    '红/L': 1,
  })
  expect(() => say(heard, { quantity: Number.MAX_SAFE_INTEGER })).toThrow('商品数量超出范围')
  const only = salesDraftLine({ sold: { '红/M': 1 } })
  expect(cellsOf(say(only, { quantity: 2 }).skuState, 'quantity')).toEqual({ '红/M': 3 })
})

it('knows a colour by its name, and gives new sizes to all colours', () => {
  const line = salesDraftLine({ sold: { '红/M': 1, '蓝/M': 1 } })
  const more = say(line, {
    matrixQuantities: [{ axis1Value: '红 ', axis2Value: 'XL', quantity: 2, salePrice: 88 }],
  })
  expect(cellsOf(more.skuState, 'quantity')).toEqual({
    '红/M': 1,
    '红/XL': 2,
    '蓝/M': 1,
    '蓝/XL': 0,
  })
  expect(cellsOf(more.skuState, 'entered')).toMatchObject({ '红/XL': 88 })
  expect(cellsOf(say(more, { quantity: 1 }).skuState, 'quantity')).toMatchObject({ '红/XL': 3 })
})

/*
 * Checks which tiles `buildVisibleImpacts` yields for a view mode, and their labels and values.
 * The entries leave quantities out on purpose, so a piece count of 0 shows the default.
 */
import { expect, it } from 'vitest'
import { buildVisibleImpacts } from './impacts'

const amount = { amount: 1234.5, direction: 'increase', tone: 'danger' } as const
const accountImpact = { ...amount, label: '账增加' }
const moneyImpact = { ...amount, label: '钱收入' }

it('shows of an event what the view is about', () => {
  const sale = {
    eventType: 'sales_order',
    accountImpact,
    moneyImpact,
    goodsImpact: { label: '出库', direction: 'out' },
  } as const
  // Joins label and value, so one comparison covers the choice of tiles, their order and their
  // wording.
  const texts = (viewMode: Parameters<typeof buildVisibleImpacts>[1], entry = sale) =>
    buildVisibleImpacts(entry, viewMode).map(({ label, value }) => `${label} ${value}`)
  expect(texts('all')).toEqual(['账增加 ¥1234.5', '钱收入 ¥1234.5', '出库 0件'])
  expect(texts('account')).toEqual(texts('money'))
  expect(texts('account')).toEqual(['账增加 ¥1234.5', '钱收入 ¥1234.5'])
  expect(texts('goods')).toEqual(['出库 0件'])
})

it('tells what came back in an exchange from what went out', () => {
  // Only `returnQuantity` is given, so the returned tile reads 2 and the other falls back to 0.
  // The impact's own label appears in neither.
  const goodsImpact = { label: '退货并换出', direction: 'both', returnQuantity: 2 } as const
  const tiles = buildVisibleImpacts({ eventType: 'sales_exchange', goodsImpact }, 'all')
  expect(tiles.map(({ label, value }) => label + value)).toEqual(['退货2件', '换货0件'])
})

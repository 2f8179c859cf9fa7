import { expect, it } from 'vitest'
import { DAY_MS } from '../../catalog/businessDates'
import { buildProductShopActivityHint, isProductShopActivityHint } from './shopActivity'

it.each([
  [2, 20, '近7天销售过 · 近30天入库过'],
  [30, undefined, '近30天销售过'],
  [91, 90, '近90天入库过'],
  [-1, Number.NaN, undefined],
])('sold %s days ago and received %s days ago reads %s', (sold, received, hint) => {
  const nowMs = Date.UTC(2025, 5, 1)
  const daysAgo = (days: number | undefined) =>
    days === undefined ? undefined : nowMs - days * DAY_MS
  const times = { lastSaleAtMs: daysAgo(sold), lastInboundAtMs: daysAgo(received) }
  expect(buildProductShopActivityHint({ nowMs, ...times })).toBe(hint)
  expect(isProductShopActivityHint(hint)).toBe(hint !== undefined)
})

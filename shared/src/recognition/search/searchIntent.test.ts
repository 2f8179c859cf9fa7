/*
 * Two tables pin down how a typed or spoken keyword is read. The first parses it without a
 * catalogue and checks the code probe and the name words, joined by spaces. The second hands the
 * same kind of intent to the resolver, with a list of codes standing for the catalogue.
 */
import { expect, it } from 'vitest'
import { buildProductSearchIntent, resolveProductSearchIntentByItemNoRecall } from './searchIntent'

it.each([
  ['T1003', 'T1003', ''],
  ['t 1003。', 'T1003', ''],
  ['T1003红', 'T1003', '红'],
  ['T100338码', 'T1003', ''],
  ['k318 七分裤', 'K318', '七分裤'],
  ['K318/连衣裙', 'K318', '连衣裙'],
  ['6901234567892', '6901234567892', ''],
  ['红色 外套', '', '红色 外套'],
  ['T恤', '', 'T恤'],
  ['K318T恤', 'K318', 'T恤'],
  ['NIKE 运动鞋 42', '', 'NIKE 运动鞋'],
  ['38码凉鞋', '', '凉鞋'],
  ['连衣裙XL', '', '连衣裙'],
  ['98K玩具枪', '', '98K玩具枪'],
  ['lian yi qun', 'LIAN YI QUN', 'LIANYIQUN'],
  ['  ', '', ''],
])('the keyword "%s" looks for the code "%s" and the name "%s"', (keyword, code, name) => {
  const intent = buildProductSearchIntent(keyword)
  expect(intent.hProbe).toBe(code)
  expect(intent.nTerms.map(({ value }) => value).join(' ')).toBe(name)
})

it.each([
  ['K318 38', ['K318__连衣裙'], 'K318'],
  ['K318 38', ['K318__连衣裙', 'K31838__风衣'], 'K31838'],
  ['80 12', ['8012', '80'], '8012'],
  ['K318 A55 连衣裙', ['K318__连衣裙', 'K3180', 'A55'], 'A55'],
  ['K999 38', ['K318'], 'K999 38'],
])('of the ways to read "%s" the catalogue %j decides for %s', async (keyword, codes, code) => {
  // Counts by substring: K318 is in both K318__连衣裙 and K31838__风衣 and scores 2, K31838 scores 1
  // and wins as the rarer reading.
  const count = async (itemNos: readonly string[]) =>
    codes.filter((known) => itemNos.every((itemNo) => known.includes(itemNo))).length
  const intent = buildProductSearchIntent(keyword)
  const resolved = await resolveProductSearchIntentByItemNoRecall(intent, count)
  // Only the probe may change. When no reading is found, as for K999 38, the first one stays.
  expect(resolved).toEqual({ ...intent, hProbe: code })
})

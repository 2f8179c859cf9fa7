import { expect, it } from 'vitest'
import { openTestCatalogue } from '../../queries/products/testCatalogue'
import { buildMatrixFlashSuffixFromEntries } from './purchaseDraft'
import { matchPurchaseProduct } from './purchaseLookup'

const product = (code: string) => ({ tenant_id: 'a', is_latest: true, business_id: code, code })
const database = await openTestCatalogue({
  products: [
    { ...product('K1__大衣'), status: 'inactive' },
    product('2001__衬衫'),
    product('2001__长裤'),
  ],
})
const catalogue = {
  database,
  tenantId: 'a',
  getSupplierProductBusinessIds: async () => new Set(['2001__长裤']),
}

it.each([
  ['k1大衣', undefined, { kind: 'existing', productBusinessId: 'K1__大衣' }],
  ['2001', undefined, { kind: 'choose', productBusinessIds: ['2001__长裤', '2001__衬衫'] }],
  ['3001', undefined, { kind: 'new' }],
  ['', undefined, { kind: 'new' }],
  ['k1 大衣', { kind: 'new' }, { kind: 'rejected', error: 'duplicate_product_code:K1__大衣' }],
  ['2001', { kind: 'new' }, { kind: 'new' }],
] as const)('%s, chosen as %j, is %j', async (code, chosen, expected) => {
  expect(await matchPurchaseProduct(catalogue, code, chosen)).toEqual(expected)
})

const cells = (...all: readonly (readonly [string, string, number])[]) =>
  all.map(([colorName, sizeName, quantity]) => ({ colorName, sizeName, quantity }))

it.each([
  [
    '（红/黑 × S/M，各 2 件）',
    cells(['红', 'S', 2], ['红', 'M', 2], ['黑', 'S', 2], ['黑', 'M', 2]),
  ],
  ['（红/黑 × S）', cells(['红', 'S', 0], ['黑', 'S', 0])],
  ['（红S2件，红M3件）', cells(['红', 'S', 2], ['红', 'M', 3])],
  ['（红S2件，黑M2件）', cells(['红', 'S', 2], ['黑', 'M', 2])],
  ['（红，各 5 件）', cells(['红', '不分码', 5])],
  ['', cells(['不分色', '不分码', 5])],
  ['', []],
])('tells the cells of a new product as %s', (text, entries) => {
  expect(buildMatrixFlashSuffixFromEntries(entries)).toBe(text)
})

import { describe, expect, it } from 'vitest'
import {
  buildWechatMiniOrderSpecLabel,
  filterWechatMiniCatalogProducts,
  overlayCustomerHistoryPriceOntoCatalog,
  sortWechatMiniCatalogProducts,
} from './catalog'
import {
  buildWechatMiniCatalogSessionKey,
  paginateWechatMiniCatalogProducts,
  sliceWechatMiniCatalogFrozenRanking,
} from './catalogPaging'

const product = (productCode: string, categoryId: string | null, originCreatedAtMs = 0) => ({
  productBusinessId: productCode,
  productCode,
  categoryId,
  originCreatedAtMs,
})
const products = [product('xab1', 'c'), product('AB-2', null), product('A-B', 'd')]
const codes = (list: readonly { productCode: string }[]) => list.map((entry) => entry.productCode)

describe('the catalogue', () => {
  it.each([
    [{ search: ' AB ' }, ['xab1', 'AB-2']],
    [{ categoryId: 'c' }, ['xab1', 'AB-2']],
    [{ categoryId: 'd' }, ['A-B']],
    [{ categoryId: '__uncategorized__' }, ['AB-2']],
    [{ categoryId: '__all__' }, ['xab1', 'AB-2', 'A-B']],
  ])('filtered by %o shows %o', (filter, shown) => {
    const categories = [{ categoryId: 'c', name: '未分类' }]
    expect(codes(filterWechatMiniCatalogProducts(products, { ...filter, categories }))).toEqual(
      shown,
    )
  })

  it('shows the newest first', () => {
    const list = [product('b', null, 1), product('a', null, 1), product('c', null, 2)]
    expect(codes(sortWechatMiniCatalogProducts(list))).toEqual(['c', 'a', 'b'])
  })

  it('asks what the customer last paid, even when that was nothing', () => {
    const retailPrice = 20
    expect(overlayCustomerHistoryPriceOntoCatalog({ retailPrice, skuLatestPiece: 0 })).toBe(0)
    expect(
      overlayCustomerHistoryPriceOntoCatalog({
        retailPrice,
        skuLatestPiece: null,
        productLatestPiece: 9,
      }),
    ).toBe(9)
  })

  it('names a variant by what distinguishes it', () => {
    expect(buildWechatMiniOrderSpecLabel({ colorName: '红色', sizeName: '均码' })).toBe(
      '红色 / 均码',
    )
    expect(buildWechatMiniOrderSpecLabel({ colorName: '不分色', sizeName: '' })).toBe('默认规格')
  })
})

describe('scrolling through a ranking', () => {
  const sessionKey = buildWechatMiniCatalogSessionKey({ tenantId: 't', search: 'Ab' })
  const slice = (orderedProductIds: readonly string[], cursor?: string | null, key = sessionKey) =>
    sliceWechatMiniCatalogFrozenRanking({ orderedProductIds, cursor, sessionKey: key, limit: 2 })

  function cursorAfter(orderedProductIds: readonly string[]): string | null {
    const page = slice(orderedProductIds)
    return 'expired' in page ? null : page.nextCursor
  }

  it('gives every product once', () => {
    const ids = ['a', 'b', 'c']
    expect(slice(ids)).toMatchObject({ list: ['a', 'b'], total: 3 })
    expect(slice(ids, cursorAfter(ids))).toEqual({ list: ['c'], total: 3, nextCursor: null })
  })

  it('expires when the ranking has changed, and starts anew for another search', () => {
    const cursor = cursorAfter(['a', 'b', 'c'])
    expect(slice(['a', 'c', 'b'], cursor)).toEqual({ expired: true })
    expect(slice(['a', 'b', 'c'], '{"offset":20}')).toEqual({ expired: true })
    const other = buildWechatMiniCatalogSessionKey({ tenantId: 't', search: 'x' })
    expect(slice(['a', 'b', 'c'], cursor, other)).toMatchObject({ list: ['a', 'b'] })
    expect(buildWechatMiniCatalogSessionKey({ tenantId: 't', search: ' ab' })).toBe(sessionKey)
  })

  it.each([
    ['{"offset":1.9}', ['b']],
    ['{"offset":-3}', ['a']],
    ['{"offset":"1"}', ['a']],
    ['null', ['a']],
    ['nonsense', ['a']],
    [undefined, ['a']],
  ])('reads the older cursor %s', (cursor, list) => {
    expect(paginateWechatMiniCatalogProducts(['a', 'b'], { cursor, limit: 1 }).list).toEqual(list)
  })
})

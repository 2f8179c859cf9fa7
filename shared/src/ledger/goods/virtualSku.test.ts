import { describe, expect, it } from 'vitest'
import {
  aggregateDocumentLinesByVirtualSku,
  buildVirtualSkuKey,
  countDistinctRealSkus,
  mergeVirtualSkusByRealSku,
  upsertVirtualSkuAggregate,
  type VirtualSkuReportAggregate,
} from './virtualSku'

describe('goods of one SKU in several colours and sizes', () => {
  it('are told apart by the names on the line', () => {
    const sku = { skuBusinessId: 'a', colorName: '红__色', sizeName: ' M ' }
    expect(buildVirtualSkuKey({ ...sku, specMode: 'single' })).toBe('a__红_色__M')
    expect(buildVirtualSkuKey({ ...sku, specMode: 'multi' })).toBe('a')
  })

  it('are added up for each of them', () => {
    const line = (id: string, sizeName: string, quantity: number, unitPrice: number) => ({
      id,
      skuBusinessId: 'a',
      sizeName,
      quantity,
      unitPrice,
      sku: id === '1' ? '' : `sku-${id}`,
    })
    const lines = [line('1', 'M', 2, 9), line('2', 'S', 1, 8), line('3', 'M', 3, 12)]
    const amounts: Record<string, number> = { '1': 20, '2': 8, '3': 36 }
    const aggregates = aggregateDocumentLinesByVirtualSku(lines, ({ id }) => amounts[id])
    expect(aggregates).toMatchObject([
      {
        virtualSkuKey: 'a____M',
        ids: ['1', '3'],
        quantity: 5,
        amount: 56,
        unitPrice: 11.2,
        sku: 'sku-3',
      },
      { virtualSkuKey: 'a____S', ids: ['2'], quantity: 1, amount: 8, unitPrice: 8 },
    ])
    expect(mergeVirtualSkusByRealSku(aggregates)).toEqual({ a: 6 })
    expect(countDistinctRealSkus([...lines, { skuBusinessId: 'b' }, {}])).toBe(2)
  })

  it('are told apart on records as the database gives them', () => {
    class StoredLine {
      readonly id = '1'
      readonly quantity = 1
      readonly #names: readonly [string, string]
      constructor(skuBusinessId: string, sizeName: string) {
        this.#names = [skuBusinessId, sizeName]
      }
      get skuBusinessId() {
        return this.#names[0]
      }
      get sizeName() {
        return this.#names[1]
      }
    }
    const lines = [new StoredLine('a', 'M'), new StoredLine('b', 'M'), new StoredLine('a', 'S')]
    const aggregates = aggregateDocumentLinesByVirtualSku(lines, () => 1)
    expect(aggregates.map((line) => line.virtualSkuKey)).toEqual(['a____M', 'b____M', 'a____S'])
  })

  it('keep the price of a pack', () => {
    const pack = { skuBusinessId: 'a', quantity: 6, unitPrice: 5, isPackPrice: true, packRatio: 6 }
    const lines = [
      { ...pack, id: '1' },
      { ...pack, id: '2', unitPrice: 4 },
    ]
    const [merged] = aggregateDocumentLinesByVirtualSku(
      lines,
      (line) => line.quantity * line.unitPrice,
    )
    expect(merged).toMatchObject({ quantity: 12, amount: 54, unitPrice: 5, packRatio: 6 })
  })

  it('grow in a report row by row, each row filling in what was unknown', () => {
    const report = new Map<string, VirtualSkuReportAggregate>()
    const row = { skuBusinessId: 'a', productBusinessId: '', specMode: 'multi' }
    const add = (more: object) => upsertVirtualSkuAggregate(report, { ...row, ...more }, (it) => it)
    add({ quantity: 0, salesAmount: 0.1 })
    add({
      productBusinessId: 'p',
      colorName: '红',
      quantity: 2,
      salesAmount: 0.2,
      costAmount: null,
    })
    expect([...report.values()]).toEqual([
      {
        skuBusinessId: 'a',
        virtualSkuKey: 'a',
        productBusinessId: 'p',
        productCode: '',
        sku: '',
        colorName: '红',
        sizeName: null,
        quantity: 2,
        salesAmount: 0.3,
        costAmount: 0,
      },
    ])
  })
})

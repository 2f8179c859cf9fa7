import { describe, expect, it } from 'vitest'
import {
  analyzeCatalogMaterializationRequirements,
  analyzeProductCreationRequirements,
  analyzeSkuCreationRequirements,
  type CatalogLine,
} from './catalogueRequirements'

const context = { tenantId: 'T', originBillNo: 'P1', supplierId: 'S1' }
const identifierFields = [
  { name: '款号', value: 'K12' },
  { name: '名称', value: '连衣裙' },
]

function analyze(...lines: Omit<CatalogLine, 'identifierFields'>[]) {
  return analyzeCatalogMaterializationRequirements(
    lines.map((line) => ({ identifierFields, ...line })),
    context,
  )
}

describe('goods that the catalogue may lack', () => {
  it('are needed once each, however many lines name them', () => {
    const needs = analyze(
      { specMode: 'multi', colorName: '红', sizeName: 'S', costPrice: 50 },
      { specMode: 'multi', colorName: '黑', sizeName: 'M', costPrice: 50 },
      { specMode: 'multi', colorName: '红', sizeName: 'S', costPrice: 48 },
    )
    expect(Object.keys(needs.products)).toEqual(['T__K12__连衣裙'])
    expect(Object.keys(needs.colors)).toEqual(['T__红', 'T__黑'])
    expect(Object.keys(needs.sizes)).toEqual(['T__S', 'T__M'])
    expect(Object.values(needs.skus)).toMatchObject([
      {
        skuCode: 'K12__连衣裙__红__S',
        productKey: 'T__K12__连衣裙',
        colorKey: 'T__红',
        costPrice: 48,
      },
      { skuCode: 'K12__连衣裙__黑__M', costPrice: 50 },
    ])
  })

  it.each([
    [{ specMode: 'single', colorName: '红' }, 'K12__连衣裙__默认'],
    [{ specMode: 'multi', colorName: ' ', sizeName: 'M' }, 'K12__连衣裙__M'],
    [{ specMode: 'multi', colorName: '红__条' }, 'K12__连衣裙__红_条'],
  ])('have an SKU for %o', (line, skuCode) => {
    expect(Object.keys(analyze(line).skus)).toEqual([`T__${skuCode}`])
  })

  it('take colour and size from the slip when the line has none', () => {
    const fields = [...identifierFields, { name: '颜色', value: '红' }]
    const { colors } = analyzeCatalogMaterializationRequirements(
      [{ identifierFields: fields, specMode: 'multi' }],
      context,
    )
    expect(Object.keys(colors)).toEqual(['T__红'])
  })

  it('gather the details of all their lines; the first price paid and the highest retail price stand', () => {
    const { products } = analyze(
      { costPrice: 50, retailPrice: 99, isPackPrice: true, packRatio: 6 },
      { costPrice: 48, specMode: 'multi', barcode: '690' },
      { costPrice: 48, retailPrice: 129, barcode: '691' },
    )
    expect(Object.values(products)).toMatchObject([
      { costPrice: 50, retailPrice: 129, specMode: 'multi', barcode: '690', packRatio: 6 },
    ])
  })

  it('are linked to the supplier at the first price paid', () => {
    const paid = analyze({}, { supplierPrice: 0 }, { supplierPrice: 48 })
    expect(Object.values(paid.supplierLinks)).toMatchObject([
      { key: 'T__T__K12__连衣裙__S1', supplierPrice: 0, supplierProductCode: 'K12' },
    ])
    expect(analyze({}).supplierLinks).toEqual({})
  })

  it('come from a purchase with what was paid for them', () => {
    const items = [{ identifierFields, unitPrice: 50 }, { unitPrice: 7 }]
    const needs = analyzeProductCreationRequirements(items, { ...context, billNo: 'P2' })
    expect(Object.values(needs.products)).toMatchObject([{ costPrice: 50, originBillNo: 'P2' }])
    expect(Object.values(needs.supplierLinks)).toMatchObject([{ supplierPrice: 50 }])
  })
})

it('SKUs that an existing product lacks are needed once for each colour and size', () => {
  const sku = { tenantId: 'T', productBusinessId: 'B1', colorName: '红' }
  const needs = analyzeSkuCreationRequirements([
    sku,
    { ...sku, costPrice: 5 },
    { ...sku, sizeName: 'M' },
  ])
  expect(Object.keys(needs.skus)).toEqual(['B1__红__均码', 'B1__红__M'])
  expect(Object.values(needs.skus)).toMatchObject([{ costPrice: 5 }, { costPrice: 0, skuCode: '' }])
})

import { buildProductPrimaryDisplay, formatVisibleSkuSpecText } from '@corvane/shared/catalog'

interface NamedSku {
  readonly productCode: string
  readonly colorName: string
  readonly sizeName: string
}

/** K1 [蓝 M], or K1 alone for goods without colours and sizes. */
export function describeSku(sku: NamedSku): string {
  const spec = formatVisibleSkuSpecText(sku, { fallbackWhenAllSkip: false })
  const product = buildProductPrimaryDisplay(sku)
  return spec ? `${product} [${spec}]` : product
}

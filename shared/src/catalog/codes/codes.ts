/** The written form of product and SKU codes, and the names that mean "not split". */

export const CODE_SEPARATOR = '__'

export const CODE_CONFIG = {
  SEPARATOR: CODE_SEPARATOR,
  SUPPLIER_PREFIX: 'SUP',
  DEFAULT_SKU_SUFFIX: '默认',
  CLEAN_RULES: {
    removePrefix: ['补', '新', '特价'],
    removeSuffix: [/#.*$/s, /（.*）$/, /\(.*\)$/],
    replaceChars: [
      [CODE_SEPARATOR, '_'],
      ['  ', ' '],
    ],
    trim: true,
  },
} as const

/** The one colour and the one size of a product that isn't split by them. */
export const DEFAULT_SKU_IDENTIFIERS = {
  COLOR_CODE: 'ONE_COLOR',
  COLOR_NAME: '均色',
  SIZE_CODE: 'ONE_SIZE',
  SIZE_NAME: '均码',
  SKU_SUFFIX: CODE_CONFIG.DEFAULT_SKU_SUFFIX,
} as const

/** Names with which a slip or a product says that it has no split on an axis. */
export const SKIP_SKU_ATTRIBUTE_NAMES = { COLOR: '不分色', SIZE: '不分码' } as const

export type AttributeKind = 'color' | 'size'

export function cleanAttributeName(name: string): string {
  return name.replaceAll(CODE_SEPARATOR, '_').trim()
}

export function findNamedAttribute<Attribute extends { readonly name: string }>(
  attributes: readonly Attribute[],
  name: string,
): Attribute | undefined {
  const cleaned = cleanAttributeName(name)
  return attributes.find((attribute) => cleanAttributeName(attribute.name) === cleaned)
}

/** Who calls the size of a shirt in two colours 均码 means that it isn't split by size. */
export function nameAmongOthers<Name extends string | null | undefined>(
  kind: AttributeKind,
  name: Name,
): Name | string {
  const { COLOR_NAME, SIZE_NAME } = DEFAULT_SKU_IDENTIFIERS
  const { COLOR, SIZE } = SKIP_SKU_ATTRIBUTE_NAMES
  if (kind === 'color') return name === COLOR_NAME ? COLOR : name
  return name === SIZE_NAME ? SIZE : name
}

export function cleanCode(code: string): string {
  const { removePrefix, removeSuffix, replaceChars, trim } = CODE_CONFIG.CLEAN_RULES
  let text = code
  for (const prefix of removePrefix) {
    if (text.startsWith(prefix)) text = text.slice(prefix.length)
  }
  for (const suffix of removeSuffix) text = text.replace(suffix, '')
  for (const [from, to] of replaceChars) text = text.replaceAll(from, to)
  return trim ? text.trim() : text
}

/** Default names leave no trace in the code; a SKU with nothing but them ends in "默认". */
export function composeSkuCode(
  productCode: string,
  colorName?: string | null,
  sizeName?: string | null,
): string {
  const parts = [productCode]
  const color = colorName ?? DEFAULT_SKU_IDENTIFIERS.COLOR_NAME
  const size = sizeName ?? DEFAULT_SKU_IDENTIFIERS.SIZE_NAME
  if (color !== DEFAULT_SKU_IDENTIFIERS.COLOR_NAME) parts.push(cleanAttributeName(color))
  if (size !== DEFAULT_SKU_IDENTIFIERS.SIZE_NAME) parts.push(cleanAttributeName(size))
  if (parts.length === 1) parts.push(DEFAULT_SKU_IDENTIFIERS.SKU_SUFFIX)
  return parts.join(CODE_SEPARATOR)
}

export const generateSKU = composeSkuCode

/** The code of a SKU goes along with its product's, where it was made from it. */
export function renameSkuCode(
  skuCode: string,
  productCode: string,
  newProductCode: string,
): string {
  return skuCode.startsWith(productCode + CODE_SEPARATOR)
    ? newProductCode + skuCode.slice(productCode.length)
    : skuCode
}

export function generateDefaultSkuCode(productCode: string): string {
  return composeSkuCode(productCode)
}

/** The style number as printed, then the descriptor, usually the Chinese name. */
export function composeSpuCode(primarySegment: string, secondarySegment: string): string {
  const secondary = cleanCode(secondarySegment)
  if (!secondary) throw new Error('secondarySegment is required when composing SPU code')
  return cleanCode(primarySegment) + CODE_SEPARATOR + secondary
}

export const generateProductCode = composeSpuCode

export function parseSpuCodeSegments(productCode: string): {
  readonly primary: string
  readonly secondary: string | undefined
} {
  const end = productCode.indexOf(CODE_SEPARATOR)
  if (end < 0) return { primary: productCode, secondary: undefined }
  return {
    primary: productCode.slice(0, end),
    secondary: productCode.slice(end + CODE_SEPARATOR.length),
  }
}

export const parseProductCode = parseSpuCodeSegments

export function parseSKU(skuCode: string): {
  readonly primary: string
  readonly isDefault: boolean
} {
  const parts = skuCode.split(CODE_SEPARATOR)
  return {
    primary: parseSpuCodeSegments(skuCode).primary,
    isDefault: parts.includes(DEFAULT_SKU_IDENTIFIERS.SKU_SUFFIX),
  }
}

export function isDefaultSkuByFields(sku: {
  readonly colorName?: string | null | undefined
  readonly sizeName?: string | null | undefined
}): boolean {
  return (
    sku.colorName === DEFAULT_SKU_IDENTIFIERS.COLOR_NAME &&
    sku.sizeName === DEFAULT_SKU_IDENTIFIERS.SIZE_NAME
  )
}

/** Either name counts on either axis: slips mix them up. */
export function isSkipSkuAttributeName(name: string | null | undefined): boolean {
  const trimmed = name?.trim()
  return trimmed === SKIP_SKU_ATTRIBUTE_NAMES.COLOR || trimmed === SKIP_SKU_ATTRIBUTE_NAMES.SIZE
}

/** A recognised purchase row that names no variant. */
export function isPurchaseOcrSkuAbsentRow(
  colorName: string | null | undefined,
  sizeName: string | null | undefined,
): boolean {
  return isSkipSkuAttributeName(colorName) && isSkipSkuAttributeName(sizeName)
}

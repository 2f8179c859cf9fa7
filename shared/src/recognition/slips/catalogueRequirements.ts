/**
 * What the catalogue must hold before purchase lines can be written: each product, colour, size, SKU
 * and supplier link once, however many lines need it.
 */

import {
  CODE_SEPARATOR,
  cleanAttributeName,
  composeSkuCode,
  DEFAULT_SKU_IDENTIFIERS,
} from '../../catalog/codes/codes'
import type { PackFields } from '../../catalog/packs/pack'
import {
  extractColorFromFields,
  extractPrimaryTagFromFields,
  extractSizeFromFields,
  generateProductCodeFromFields,
} from './identifierFields'
import {
  type AttributeRequirement,
  type ByKey,
  type CatalogPrices,
  collectByKey,
  type ExistingProductSkuRequirement,
  keepFirst,
  keepLast,
  type Maybe,
  mergeProductRequirement,
  type NewProductSkuRequirement,
  type PackRequirement,
  type ProductDetails,
  type ProductRequirement,
  type SkuRequirement,
  type SupplierLinkRequirement,
} from './neededRecords'
import type { IdentifierField } from './slipColumns'

interface SpecNames {
  readonly colorName?: Maybe<string>
  readonly sizeName?: Maybe<string>
}

interface LineDetails extends ProductDetails, SpecNames, PackFields {
  /** A line without them names its goods in another way and needs nothing here. */
  readonly identifierFields?: Maybe<readonly IdentifierField[]>
  readonly retailPrice?: Maybe<number>
  /** "multi" for a line with its own colour and size. */
  readonly specMode?: Maybe<string>
}

export interface CatalogLine extends LineDetails {
  readonly costPrice?: Maybe<number>
  readonly supplierPrice?: Maybe<number>
}

export interface ProductCreationItem extends LineDetails {
  readonly unitPrice?: Maybe<number>
}

export interface SkuCreationItem extends CatalogPrices, SpecNames {
  readonly tenantId: string
  readonly productBusinessId: string
}

interface PurchaseContext {
  readonly tenantId: string
  readonly supplierId?: Maybe<string>
  /** For the writer, who checks them. */
  readonly permissions?: unknown
}

export interface CatalogContext extends PurchaseContext {
  readonly originBillNo: string
}

export interface ProductCreationContext extends PurchaseContext {
  readonly billNo: string
}

export interface CatalogRequirements<Sku extends SkuRequirement = NewProductSkuRequirement> {
  readonly products: ByKey<ProductRequirement>
  readonly skus: ByKey<Sku>
  readonly colors: ByKey<AttributeRequirement>
  readonly sizes: ByKey<AttributeRequirement>
  readonly supplierLinks: ByKey<SupplierLinkRequirement>
}

export function analyzeCatalogMaterializationRequirements(
  lines: readonly CatalogLine[],
  context: CatalogContext,
): CatalogRequirements {
  const needs = lines.flatMap((line) =>
    line.identifierFields ? [needsOfLine(line, line.identifierFields, context)] : [],
  )
  const products = needs.map(({ product }) => product)
  const supplierLinks = needs.flatMap(({ supplierLink }) => supplierLink ?? [])
  return {
    products: collectByKey(products, mergeProductRequirement),
    ...collectSkus(needs),
    supplierLinks: collectByKey(supplierLinks, keepFirst),
  }
}

/** What was paid is both the product's cost and the supplier's price. */
export function analyzeProductCreationRequirements(
  items: readonly ProductCreationItem[],
  { billNo, ...context }: ProductCreationContext,
): CatalogRequirements {
  const lines = items.map(({ unitPrice, ...details }) => ({
    ...details,
    costPrice: unitPrice,
    supplierPrice: unitPrice,
  }))
  return analyzeCatalogMaterializationRequirements(lines, { ...context, originBillNo: billNo })
}

/** For products that exist. Whoever writes the SKUs knows the products' codes and forms theirs. */
export function analyzeSkuCreationRequirements(
  items: readonly SkuCreationItem[],
): CatalogRequirements<ExistingProductSkuRequirement> {
  const needs = items.map(({ tenantId, productBusinessId, costPrice, retailPrice, ...names }) => {
    const spec = needsOfSpec(tenantId, names)
    const sku = {
      ...spec.sku,
      key: keyOf(productBusinessId, spec.color.name, spec.size.name),
      productBusinessId,
      skuCode: '',
      costPrice: costPrice || 0,
      retailPrice,
      originBillNo: '',
    }
    return { ...spec, sku }
  })
  return { products: {}, ...collectSkus(needs), supplierLinks: {} }
}

function needsOfLine(
  line: CatalogLine,
  fields: readonly IdentifierField[],
  { tenantId, originBillNo, supplierId }: CatalogContext,
) {
  const { costPrice, retailPrice, supplierPrice } = line
  const productCode = generateProductCodeFromFields(fields)
  const productKey = keyOf(tenantId, productCode)
  const isMulti = line.specMode === 'multi'
  const spec = needsOfSpec(tenantId, isMulti ? readSpecNames(line, fields) : {})
  const skuCode = composeSkuCode(productCode, spec.color.name, spec.size.name)
  const origin = { tenantId, originBillNo }
  const product: ProductRequirement = {
    ...origin,
    key: productKey,
    productCode,
    costPrice,
    retailPrice,
    specMode: isMulti ? 'multi' : 'single',
    productBusinessId: line.productBusinessId,
    barcode: line.barcode,
    description: line.description,
    images: line.images,
    categoryId: line.categoryId,
    ...packOf(line),
  }
  const sku = {
    ...spec.sku,
    ...origin,
    key: keyOf(tenantId, skuCode),
    productKey,
    skuCode,
    costPrice,
    retailPrice,
  }
  const supplierLink: SupplierLinkRequirement | undefined =
    supplierId && supplierPrice != null
      ? {
          ...origin,
          key: keyOf(tenantId, productKey, supplierId),
          productKey,
          supplierId,
          supplierProductCode: extractPrimaryTagFromFields(fields),
          supplierPrice,
          ...packOf(line),
        }
      : undefined
  return { ...spec, product, sku, supplierLink }
}

function needsOfSpec(tenantId: string, { colorName, sizeName }: SpecNames) {
  const color = needAttribute(tenantId, colorName, DEFAULT_SKU_IDENTIFIERS.COLOR_NAME)
  const size = needAttribute(tenantId, sizeName, DEFAULT_SKU_IDENTIFIERS.SIZE_NAME)
  const sku = {
    tenantId,
    colorKey: color.key,
    sizeKey: size.key,
    colorName: color.name,
    sizeName: size.name,
  }
  return { color, size, sku }
}

function needAttribute(
  tenantId: string,
  written: Maybe<string>,
  defaultName: string,
): AttributeRequirement {
  const name = cleanAttributeName(written ?? '') || defaultName
  return { key: keyOf(tenantId, name), tenantId, name }
}

function readSpecNames(line: SpecNames, fields: readonly IdentifierField[]): SpecNames {
  return {
    colorName: line.colorName?.trim() || extractColorFromFields(fields),
    sizeName: line.sizeName?.trim() || extractSizeFromFields(fields),
  }
}

function packOf({ isPackPrice, packRatio, packUnitName }: PackFields): PackRequirement {
  return { isPackPrice, packRatio: packRatio ?? null, packUnitName: packUnitName ?? null }
}

function collectSkus<Sku extends SkuRequirement>(
  needs: readonly {
    readonly color: AttributeRequirement
    readonly size: AttributeRequirement
    readonly sku: Sku
  }[],
) {
  return {
    skus: collectByKey(
      needs.map(({ sku }) => sku),
      keepLast,
    ),
    colors: collectByKey(
      needs.map(({ color }) => color),
      keepFirst,
    ),
    sizes: collectByKey(
      needs.map(({ size }) => size),
      keepFirst,
    ),
  }
}

function keyOf(...parts: readonly string[]): string {
  return parts.join(CODE_SEPARATOR)
}

/** What partners, products and their lists must be before they are written. */

import { z } from 'zod'
import { isValidPackRatio } from '../../catalog/packs/pack'
import { resolveCreateCostPrice } from '../../money/unitPrice'
import { decimalAmountSchema } from '../decimals'
import { productSpecModeSchema } from '../entities/enumerations'
import { optionalUuidSchema, uuidSchema } from '../fields'
import {
  categorySchema,
  colorSchema,
  createProductInputSchema,
  customerInputSchema,
  sizeSchema,
  supplierInputSchema,
} from '../inputs/masterData'
import { isPlainRecord } from '../keyCase'
import { packRatio } from '../plainFields'
import {
  identifierFieldsSchema,
  integerQuantitySchema,
  optionalTrimmedText,
  requiredTrimmedTextSchema,
  trimmedText,
} from './documentFields'
import {
  assertValidationResult,
  checkRecord,
  fieldOf,
  type PersistenceValidationResult,
} from './issues'

export const productCreationInputItemSchema = z
  .object({
    identifierFields: identifierFieldsSchema,
    colorName: optionalTrimmedText,
    sizeName: optionalTrimmedText,
    /** What it costs. */
    unitPrice: decimalAmountSchema,
    retailPrice: decimalAmountSchema.optional(),
    quantity: integerQuantitySchema,
    tenantId: optionalUuidSchema,
    specMode: z
      .string({
        error: ({ input }) =>
          input === undefined ? 'specMode 必填' : 'specMode 必须为 single 或 multi',
      })
      .pipe(productSpecModeSchema),
    isPackPrice: z.boolean(),
    packRatio,
    packUnitName: trimmedText.nullable().optional(),
  })
  .refine((input) => !input.isPackPrice || isValidPackRatio(input.packRatio), {
    message: '按盒建档必须填写有效 pack_ratio',
    path: ['packRatio'],
  })

export const productSupplierLinkSchema = z.object({
  productBusinessId: uuidSchema,
  supplierProductCode: optionalTrimmedText,
  supplierPrice: decimalAmountSchema.nullable().optional(),
  isPackPrice: z.boolean().optional(),
  packRatio: z.int().nullable().optional(),
  packUnitName: z.string().nullable().optional(),
})

export const warehouseLocationPersistenceSchema = z.object({
  name: requiredTrimmedTextSchema,
  shopId: uuidSchema,
  code: optionalTrimmedText,
  sortOrder: z.int().optional(),
  remark: z.string().optional(),
})

const name = requiredTrimmedTextSchema
export const categoryPersistenceSchema = categorySchema.extend({ name })
export const colorPersistenceSchema = colorSchema.extend({ name })
export const sizePersistenceSchema = sizeSchema.extend({ name })

const creationInputsSchema = z
  .array(productCreationInputItemSchema)
  .min(1, '至少需要一个待创建商品')

/** A customer may have left only the second number. */
export function validateCustomerForPersistence<Customer>(
  customer: Customer,
): PersistenceValidationResult<Customer> {
  const phone = fieldOf(customer, 'phone') ?? fieldOf(customer, 'mobile') ?? undefined
  return checkRecord(customer, customerInputSchema, { ...partnerFields(customer), phone })
}

export function validateSupplierForPersistence<Supplier>(
  supplier: Supplier,
): PersistenceValidationResult<Supplier> {
  return checkRecord(supplier, supplierInputSchema, partnerFields(supplier))
}

export const validateProductForPersistence = validatorOf(createProductInputSchema)
export const validateProductSupplierLinkForPersistence = validatorOf(productSupplierLinkSchema)
export const validateProductSupplierLinksForPersistence = validatorOf(
  z.array(productSupplierLinkSchema),
)
export const validateCategoryForPersistence = validatorOf(categoryPersistenceSchema)
export const validateColorForPersistence = validatorOf(colorPersistenceSchema)
export const validateSizeForPersistence = validatorOf(sizePersistenceSchema)
export const validateWarehouseLocationForPersistence = validatorOf(
  warehouseLocationPersistenceSchema,
)

/** Gives back copies in which a missing cost is 0. */
export function validateProductCreationInputsForPersistence<Input>(
  inputs: readonly Input[],
): PersistenceValidationResult<readonly Input[]> {
  const priced = Array.isArray(inputs) ? inputs.map(coerceProductCreationInputCost) : inputs
  return checkRecord(priced, creationInputsSchema)
}

export const assertCustomerForPersistence = <Customer>(customer: Customer) =>
  assertValidationResult(validateCustomerForPersistence(customer))
export const assertSupplierForPersistence = <Supplier>(supplier: Supplier) =>
  assertValidationResult(validateSupplierForPersistence(supplier))
export const assertProductForPersistence = <Product>(product: Product) =>
  assertValidationResult(validateProductForPersistence(product))
export const assertProductCreationInputsForPersistence = <Input>(inputs: readonly Input[]) =>
  assertValidationResult(validateProductCreationInputsForPersistence(inputs))
export const assertProductSupplierLinkForPersistence = <Link>(link: Link) =>
  assertValidationResult(validateProductSupplierLinkForPersistence(link))
export const assertProductSupplierLinksForPersistence = <Links>(links: Links) =>
  assertValidationResult(validateProductSupplierLinksForPersistence(links))
export const assertCategoryForPersistence = <Category>(category: Category) =>
  assertValidationResult(validateCategoryForPersistence(category))
export const assertColorForPersistence = <Color>(color: Color) =>
  assertValidationResult(validateColorForPersistence(color))
export const assertSizeForPersistence = <Size>(size: Size) =>
  assertValidationResult(validateSizeForPersistence(size))
export const assertWarehouseLocationForPersistence = <Location>(location: Location) =>
  assertValidationResult(validateWarehouseLocationForPersistence(location))

function validatorOf(schema: z.ZodType) {
  return <Value>(value: Value): PersistenceValidationResult<Value> => checkRecord(value, schema)
}

function partnerFields(record: unknown) {
  const fields = ['name', 'phone', 'contact', 'mobile', 'address', 'memberLevelId', 'remark']
  return Object.fromEntries(fields.map((field) => [field, fieldOf(record, field)]))
}

function coerceProductCreationInputCost<Input>(input: Input): Input {
  if (!isPlainRecord(input)) return input
  const { unitPrice } = input
  if (unitPrice !== undefined && unitPrice !== null && typeof unitPrice !== 'number') return input
  return { ...input, unitPrice: resolveCreateCostPrice(unitPrice) }
}

/** What a transfer between shops and an inventory check must be before they are written. */

import { z } from 'zod'
import {
  decimalAmountSchema,
  decimalQuantitySchema4,
  signedDecimalQuantitySchema3,
} from '../decimals'
import { uuidSchema } from '../fields'
import { createInventoryCheckInputSchema } from '../inputs/documentInputs'
import { packRatio } from '../plainFields'
import { optionalTrimmedText, requiredTrimmedTextSchema, trimmedText } from './documentFields'
import {
  assertValidationResult,
  buildValidationIssue,
  collectParsed,
  fieldOf,
  type PersistenceValidationResult,
  resultOf,
  type ValidationIssue,
} from './issues'
import { validateDraftResolvableSkuLine } from './lineReferences'
import { validateInventoryTransferShopIds } from './transferShops'

export const transferPersistenceLineSchema = z.object({
  productBusinessId: optionalTrimmedText,
  skuBusinessId: optionalTrimmedText,
  quantity: decimalQuantitySchema4,
  unitPrice: decimalAmountSchema.optional(),
})

export const inventoryCheckPersistenceDetailSchema = z.object({
  skuBusinessId: uuidSchema,
  bookQuantity: signedDecimalQuantitySchema3,
  actualQuantity: signedDecimalQuantitySchema3,
  costPrice: decimalAmountSchema,
  lineBusinessId: uuidSchema.optional(),
  isPackPrice: z.boolean().optional(),
  packRatio,
  packUnitName: trimmedText.nullable().optional(),
})

const transferLinesSchema = z.array(transferPersistenceLineSchema).min(1, '调拨明细不能为空')
const transferHeaderSchema = z.object({
  sourceShopId: uuidSchema,
  targetShopId: uuidSchema,
  billNo: requiredTrimmedTextSchema,
})
const checkHeadSchema = createInventoryCheckInputSchema.omit({ details: true })
const checkDetailsSchema = z.array(inventoryCheckPersistenceDetailSchema).min(1, '盘点明细不能为空')

export function validateInventoryTransferForPersistence<Transfer>(
  transfer: Transfer,
): PersistenceValidationResult<Transfer> {
  const issues: ValidationIssue[] = []
  const lines = collectParsed(issues, transferLinesSchema, fieldOf(transfer, 'items'))
  for (const [index, line] of lines?.entries() ?? []) {
    issues.push(...validateDraftResolvableSkuLine(line, ['items', String(index)]))
  }
  collectParsed(issues, transferHeaderSchema, transfer)
  const shops = validateInventoryTransferShopIds({
    currentShopId: textField(transfer, 'shopId'),
    sourceShopId: textField(transfer, 'sourceShopId'),
    targetShopId: textField(transfer, 'targetShopId'),
  })
  if (!shops.ok) issues.push(buildValidationIssue(shops.message, [shops.field]))
  return resultOf(transfer, issues)
}

export function assertInventoryTransferForPersistence<Transfer>(transfer: Transfer): Transfer {
  return assertValidationResult(validateInventoryTransferForPersistence(transfer))
}

export function validateInventoryCheckForPersistence<Check, Detail>(
  check: Check,
  details: readonly Detail[],
): PersistenceValidationResult<{ readonly data: Check; readonly details: readonly Detail[] }> {
  const issues: ValidationIssue[] = []
  collectParsed(issues, checkDetailsSchema, details)
  // Lines that were refused are there all the same: only a stocktake without any is called empty.
  const schema = details.length > 0 ? checkHeadSchema : createInventoryCheckInputSchema
  collectParsed(issues, schema, {
    shopId: fieldOf(check, 'shopId'),
    billNo: fieldOf(check, 'billNo'),
    checkDate: fieldOf(check, 'checkDate') ?? new Date(),
    details,
  })
  return resultOf({ data: check, details }, issues)
}

export function assertInventoryCheckForPersistence<Check, Detail>(
  check: Check,
  details: readonly Detail[],
) {
  return assertValidationResult(validateInventoryCheckForPersistence(check, details))
}

function textField(input: unknown, name: string): string | undefined {
  const value = fieldOf(input, name)
  return typeof value === 'string' ? value : undefined
}

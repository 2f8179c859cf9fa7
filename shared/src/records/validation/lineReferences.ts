/** How a line names its product: by a stored one, or by an id given for the time being. */

import { buildValidationIssue, type IssuePath, type ValidationIssue } from './issues'

interface LineReferences {
  readonly productBusinessId?: string | null | undefined
  readonly skuBusinessId?: string | null | undefined
}

export interface PurchaseLineReferences extends LineReferences {
  /** What a product that isn't in the catalogue yet was recognised by. */
  readonly identifierFields?: readonly unknown[] | undefined
}

export const UNRESOLVED_LINE_MESSAGE = '明细必须包含可解析的商品或规格引用'

const STRICT_UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i

export function isNonBlankText(value: unknown): value is string {
  return typeof value === 'string' && value.trim() !== ''
}

export function isStrictUuid(value: unknown): value is string {
  return isNonBlankText(value) && STRICT_UUID.test(value.trim())
}

/** Given to a colour, size or SKU that isn't in the catalogue yet. */
export function isTemporaryBusinessId(value: unknown): value is string {
  return isNonBlankText(value) && /^(temp_|new_)/.test(value.trim())
}

export function isResolvableSkuReference(value: unknown): value is string {
  return isStrictUuid(value) || isTemporaryBusinessId(value)
}

export function validateDraftResolvableSkuLine(
  line: LineReferences,
  path: IssuePath,
): ValidationIssue[] {
  const { productBusinessId, skuBusinessId } = line
  const issues: ValidationIssue[] = []
  const refuse = (message: string, ...field: string[]) =>
    issues.push(buildValidationIssue(message, [...path, ...field]))
  if (isNonBlankText(productBusinessId) && !isStrictUuid(productBusinessId)) {
    refuse('无效的ID格式', 'productBusinessId')
  }
  if (isNonBlankText(skuBusinessId) && !isResolvableSkuReference(skuBusinessId)) {
    refuse('无效的ID格式', 'skuBusinessId')
  }
  if (!namesStoredProduct(line)) refuse(UNRESOLVED_LINE_MESSAGE)
  return issues
}

export function validateDraftResolvablePurchaseLine(
  line: PurchaseLineReferences,
  path: IssuePath,
): ValidationIssue[] {
  const issues = validateDraftResolvableSkuLine(line, path)
  if (!line.identifierFields?.length) return issues
  return issues.filter((issue) => issue.message !== UNRESOLVED_LINE_MESSAGE)
}

export function purchaseItemHasResolvableIdentity(line: PurchaseLineReferences): boolean {
  return namesStoredProduct(line) || Boolean(line.identifierFields?.length)
}

function namesStoredProduct(line: LineReferences): boolean {
  return isStrictUuid(line.productBusinessId) || isResolvableSkuReference(line.skuBusinessId)
}

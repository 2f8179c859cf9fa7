/** What the catalogue receives when the draft of a purchase line is submitted. */

import { createSingleSkuState } from '@corvane/shared/catalog'
import { resolveCreateCostPrice } from '@corvane/shared/money'
import type { IdentifierField } from '@corvane/shared/recognition'
import { ValidationError } from '@corvane/shared/records'
import type { CartItem } from '../../cart/line'
import { readPurchaseDraftSource } from '../../cart/purchaseDraft/cartLine'
import type { PurchaseProductDraft } from '../../cart/purchaseDraft/draft'
import { logPurchaseDraftStage, snapshotDraftPriceDebug } from '../../cart/purchaseDraft/flowLog'
import { draftToFormSkus, resolveDraftMaxRetailPrice } from '../../cart/purchaseDraft/submission'
import { assertDraftSpecReady, describedFields, type ProductCreationInput } from './creationInput'

export interface PurchaseDraftCreationInput extends ProductCreationInput {
  /** What a piece costs. */
  readonly unitPrice: number
  /** Of the line. It is no opening stock: the goods come with the purchase. */
  readonly quantity: number
}

export interface CreationContext {
  readonly identifierFields: readonly IdentifierField[]
  readonly tenantId: string
}

/** One for each colour and size, whether or not any of it is bought. */
export function buildNewProductDraftCreationInputs(
  line: CartItem,
  context: CreationContext,
): readonly PurchaseDraftCreationInput[] {
  const source = readPurchaseDraftSource(line)
  if (!source.ok) throw new ValidationError(source.message)
  const { draft } = source
  const { specMode, pricing, productCode } = draft
  const isSingle = specMode === 'single'
  const skuState = (!isSingle && pricing?.matrix) || createSingleSkuState(line.skuBusinessId)
  const spec = { specMode, skuState, quantity: line.quantity }
  assertDraftSpecReady(`进货新品 ${productCode}`, spec)
  // Fails where a retail price can't be stored.
  resolveDraftMaxRetailPrice(draft)
  const product = { ...context, ...productFieldsOf(draft) }
  const inputs = isSingle
    ? [{ ...product, ...pricesOf(draft), quantity: draft.lineQuantity }]
    : draftToFormSkus(draft).map(({ colorName, sizeName, costPrice, retailPrice }) => ({
        ...product,
        colorName,
        sizeName,
        ...pricesOf({ spuCostPrice: costPrice, spuRetailPrice: retailPrice }),
        quantity: Math.max(1, Math.round(line.quantity)),
      }))
  logInputs(line, draft, inputs)
  return inputs
}

function productFieldsOf({
  productBusinessId,
  specMode,
  isPackPrice,
  packRatio,
  packUnitName,
  meta,
}: PurchaseProductDraft) {
  const pack = { isPackPrice, packRatio, packUnitName }
  return { productBusinessId, specMode, ...pack, ...describedFields(meta) }
}

/** What is missing is created as 0. */
function pricesOf({
  spuCostPrice,
  spuRetailPrice,
}: Pick<PurchaseProductDraft, 'spuCostPrice' | 'spuRetailPrice'>) {
  return { unitPrice: resolveCreateCostPrice(spuCostPrice), retailPrice: spuRetailPrice ?? 0 }
}

function logInputs(
  { id: cartItemId }: CartItem,
  draft: PurchaseProductDraft,
  inputs: readonly PurchaseDraftCreationInput[],
): void {
  const message =
    draft.specMode === 'single'
      ? 'single draft → creation inputs'
      : 'multi draft → creation inputs (retail SSOT)'
  logPurchaseDraftStage('ARCHIVE_CREATE_INPUTS', message, {
    cartItemId,
    draft: snapshotDraftPriceDebug(draft),
    inputs: inputs.map(({ specMode, colorName, sizeName, unitPrice, retailPrice, quantity }) => ({
      specMode,
      colorName,
      sizeName,
      unitPrice,
      retailPrice,
      quantity,
    })),
  })
}

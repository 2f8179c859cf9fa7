/** More of a new product that is on the sale already, as it was said: "two more of the red in M". */

import {
  allCells,
  buildSkuAllocationKey,
  cleanAttributeName,
  type DealSpecState,
  findMatrixAllocationByNames,
  isMatrixSkuState,
  type MatrixSkuState,
  reconcileMatrixSkuCatalog,
  type SkuAllocation,
  toBaseQty,
  toPiecePrice,
} from '@corvane/shared/catalog'
import type { SpecProfile } from '@corvane/shared/recognition'
import { ValidationError } from '@corvane/shared/records'
import type { CartItem } from '../../../cart/line'
import { transitionDealSpec } from '../../../cart/salesDraft/dealSpec'
import {
  applySalesDraftRetailEdits,
  finalizeSalesDraftEdit,
} from '../../../cart/salesDraft/lineEdits'
import type { MentionedSku } from '../../../cart/salesDraft/pendingProducts'
import {
  buildSalesProductDraftAddParams,
  type SalesProductIntent,
} from '../../../cart/salesDraft/spoken'
import {
  projectSalesDraftState,
  readDealSpecState,
  validateCartItemSpecState,
} from '../../../cart/spec/dealState'

/** A new line; the one that is given stays as it is. Fails in words for the user. */
export function buildSalesDraftVoiceCandidate(
  line: CartItem,
  addition: SalesProductIntent,
  profile: SpecProfile,
  lastMentioned?: MentionedSku,
): CartItem {
  if (!line.salesNewProductDraft || !validateCartItemSpecState(line).ok) refuse('新品草稿状态无效')
  const packRatio = line.isPackPrice ? line.packRatio : null
  const addressed = addressVoiceAddition(line, addition)
  const isSplit = Boolean(addressed.matrixQuantities?.length)
  const params = buildSalesProductDraftAddParams(
    // The cells carry their own prices.
    isSplit ? { ...addressed, salePrice: undefined, archiveRetailPrice: undefined } : addressed,
    line.productBusinessId,
    profile,
  )
  const state = transitionDealSpec(readDealSpecState(line), params.initialSpecMode)
  const candidate = { ...line }
  if (state.mode === 'multi' && params.skuState) {
    mergeMatrix(candidate, state, params.skuState, { packRatio, lastMentioned })
  } else {
    if (state.mode !== 'single') refuse('语音规格与商品模式不一致')
    const singleQuantity = addPieces(state.singleQuantity, toBaseQty(params.quantity, packRatio))
    projectSalesDraftState(candidate, { ...state, singleQuantity })
    const { salePrice } = addressed
    if (salePrice !== undefined) {
      applySalesDraftRetailEdits(candidate, { uniform: toPiecePrice(salePrice, packRatio) })
    }
  }
  return finalizeSalesDraftEdit(candidate) ?? refuse('新品编辑后的规格状态无效')
}

/** A bare number means the colour and size that were spoken of last. */
function addressVoiceAddition(line: CartItem, addition: SalesProductIntent): SalesProductIntent {
  const { skuState, salesDraftVoiceContext } = line
  const { quantity, matrixQuantities = [], salePrice } = addition
  if (matrixQuantities.length > 0) return addition
  if (!isMatrixSkuState(skuState)) return { ...addition, quantity: quantity ?? 0 }
  const cells = allCells(skuState)
  const mentioned = cells.find(({ key }) => key === salesDraftVoiceContext?.lastMentionedSkuKey)
  const cell = mentioned ?? (cells.length === 1 ? cells[0] : undefined)
  if (quantity === undefined || !cell) refuse('请说明要加货的规格')
  const { colorName: axis1Value, sizeName: axis2Value } = cell
  return { ...addition, matrixQuantities: [{ axis1Value, axis2Value, quantity, salePrice }] }
}

function mergeMatrix(
  line: CartItem,
  state: Extract<DealSpecState, { readonly mode: 'multi' }>,
  incoming: MatrixSkuState,
  {
    packRatio,
    lastMentioned,
  }: {
    readonly packRatio: number | null | undefined
    readonly lastMentioned: MentionedSku | undefined
  },
): void {
  const { catalog, allocations } = state.matrix
  const colors = align(catalog.colors, incoming.catalog.colors)
  const sizes = align(catalog.sizes, incoming.catalog.sizes)
  const merged: Record<string, SkuAllocation> = { ...allocations }
  const prices: Record<string, number> = {}
  let lastFilled: string | undefined
  for (const cell of allCells(incoming)) {
    const [color, size] = [colors.usedOf(cell.colorId), sizes.usedOf(cell.sizeId)]
    if (!color || !size) refuse('语音规格无法匹配')
    const key = buildSkuAllocationKey(color.id, size.id)
    const known = merged[key]
    merged[key] = {
      ...(known ?? { ...cell, key, colorId: color.id, sizeId: size.id }),
      quantity: addPieces(known?.quantity ?? 0, toBaseQty(cell.quantity, packRatio)),
    }
    if (cell.entered !== undefined) prices[key] = toPiecePrice(cell.entered, packRatio)
    if (cell.quantity > 0) lastFilled = key
  }
  const matrix = reconcileMatrixSkuCatalog({
    ...state.matrix,
    catalog: { ...catalog, colors: colors.all, sizes: sizes.all },
    allocations: merged,
  })
  projectSalesDraftState(line, { ...state, matrix })
  applySalesDraftRetailEdits(line, { byAllocationKey: prices })
  const mentioned =
    lastMentioned &&
    findMatrixAllocationByNames(matrix, lastMentioned.axis1Value, lastMentioned.axis2Value)
  line.salesDraftVoiceContext = {
    ...line.salesDraftVoiceContext,
    lastMentionedSkuKey: mentioned?.key ?? lastFilled,
    catalogResolutionIssue: undefined,
  }
}

/** Colours or sizes of the same name are one, whatever their ids. */
function align<Entry extends { readonly id: string; readonly name: string }>(
  own: readonly Entry[],
  incoming: readonly Entry[],
) {
  const byName = new Map(own.map((entry) => [cleanAttributeName(entry.name), entry]))
  const used = new Map<string, Entry>()
  for (const entry of incoming) {
    const name = cleanAttributeName(entry.name)
    const same = byName.get(name) ?? entry
    byName.set(name, same)
    used.set(entry.id, same)
  }
  return { all: [...byName.values()], usedOf: (id: string) => used.get(id) }
}

function addPieces(before: number, added: number): number {
  const pieces = before + added
  return Number.isSafeInteger(pieces) ? pieces : refuse('商品数量超出范围')
}

function refuse(message: string): never {
  throw new ValidationError(message)
}

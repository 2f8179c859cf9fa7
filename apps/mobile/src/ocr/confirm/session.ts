/** The rows of one slip while the user decides what each of them becomes. */

import { isWritableUnitPrice } from '@corvane/shared/money'
import {
  deriveOcrRowUnitPriceSummary,
  getOcrBlockingIssueMessage,
  hasInvalidOcrQuantity,
  hasUnreadSkuPrice,
  isMixedPriceOcrRow,
  type PendingOcrRow,
  type RowIdentity,
  type SlipField,
} from '@corvane/shared/recognition'
import type { OcrMatch, OcrMatchedProduct } from './matching'

export type OcrRowSelection =
  | { readonly type: 'pending' }
  | { readonly type: 'new' }
  | { readonly type: 'existing'; readonly selectedProduct: OcrMatchedProduct }
  | { readonly type: 'skipped' }

export type OcrRowCategory = 'attention' | 'skipped' | 'new_product' | 'matched' | 'loading'

export interface OcrConfirmRow extends PendingOcrRow, RowIdentity {
  readonly selection: OcrRowSelection
  /** The latest answer of the catalogue. */
  readonly suggestion: OcrMatch | undefined
  /** The catalogue hasn't answered for the goods that the row names now. */
  readonly awaitsMatch: boolean
  /** The user has decided: later answers of the catalogue don't. */
  readonly isLockedByUser: boolean
  /** Grows with each edit that asks for another match; answers to an older one are dropped. */
  readonly rematchVersion: number
  readonly isReturnAcknowledged: boolean
  readonly codeConflictHint: string | undefined
}

export type OcrConfirmState = readonly OcrConfirmRow[]

export type OcrConfirmAction =
  | { readonly type: 'ROWS_REMOVED'; readonly rowIds: readonly string[] }
  | ({ readonly rowId: string } & RowAction)

type RowAction =
  | { readonly type: 'IDENTIFIER_FIELDS_REPLACED'; readonly fields: readonly SlipField[] }
  | { readonly type: 'QUANTITY_CHANGED'; readonly quantity: number }
  | { readonly type: 'UNIT_PRICE_CHANGED'; readonly unitPrice: number }
  | {
      readonly type: 'SKU_BREAKDOWN_UNIT_PRICE_CHANGED'
      readonly colorName: string
      readonly sizeName: string
      readonly unitPrice: number
    }
  | { readonly type: 'REMATCH_RESOLVED'; readonly version: number; readonly match: OcrMatch }
  | { readonly type: 'MATCH_CONFIRMED'; readonly product: OcrMatchedProduct }
  | { readonly type: 'MARKED_AS_NEW'; readonly discriminator: string | undefined }
  | { readonly type: 'CODE_CONFLICT_HINT_SET'; readonly hint: string | undefined }
  | { readonly type: 'SUSPECTED_RETURN_ACKNOWLEDGED' }
  | { readonly type: 'SKIPPED' }

/** Rows that wait for the user come first. */
export const CATEGORY_ORDER: Readonly<Record<OcrRowCategory, number>> = {
  attention: 0,
  skipped: 1,
  new_product: 2,
  matched: 3,
  loading: 4,
}

export function startOcrConfirm(rows: readonly PendingOcrRow[]): OcrConfirmState {
  return rows.map((row) => ({
    ...row,
    selection: { type: 'pending' },
    suggestion: undefined,
    awaitsMatch: true,
    isLockedByUser: false,
    rematchVersion: 0,
    isReturnAcknowledged: false,
    codeConflictHint: undefined,
  }))
}

/** The same rows, and the same list, when nothing changes. */
export function ocrConfirmReducer(
  state: OcrConfirmState,
  action: OcrConfirmAction,
): OcrConfirmState {
  if (action.type === 'ROWS_REMOVED') {
    return state.filter(({ id }) => !action.rowIds.includes(id))
  }
  const row = state.find(({ id }) => id === action.rowId)
  const changed = row && changeRow(row, action)
  return changed === row ? state : state.map((each) => (each === row && changed ? changed : each))
}

export function resolveOcrRowCategory(row: OcrConfirmRow): OcrRowCategory {
  const { selection } = row
  if (selection.type === 'skipped') return 'skipped'
  if (getOcrBlockingIssueMessage(row) || getSuspectedReturnMessage(row)) return 'attention'
  if (row.awaitsMatch && !row.isLockedByUser) return 'loading'
  if (selection.type === 'existing') return 'matched'
  return selection.type === 'new' ? 'new_product' : 'attention'
}

/** Undefined once the user has said that the goods were bought. */
export function getSuspectedReturnMessage(row: OcrConfirmRow): string | undefined {
  if (row.isReturnAcknowledged) return undefined
  return row.issues.find(({ code }) => code === 'SUSPECTED_RETURN_PREFIX')?.message
}

/** Of pieces that are missing from a row whose other lines were counted. */
export function getUnreadQuantityMessage(row: OcrConfirmRow): string | undefined {
  if (hasInvalidOcrQuantity(row)) return undefined
  const unread = row.issues.filter(({ code }) => code === 'INVALID_QUANTITY')
  return unread.map(({ message }) => message).join('\n') || undefined
}

/** What the reader wasn't sure of. */
export function getDoubtsMessage({ issues }: OcrConfirmRow): string | undefined {
  const doubts = issues.filter(({ code }) => code === 'DOUBTFUL_TEXT')
  return doubts.map(({ message }) => message).join('\n') || undefined
}

/** What may go back to the supplier creates nothing yet. */
export function isNewProductRow(row: OcrConfirmRow): boolean {
  return row.selection.type === 'new' && getSuspectedReturnMessage(row) === undefined
}

function changeRow(row: OcrConfirmRow, action: RowAction): OcrConfirmRow {
  switch (action.type) {
    case 'IDENTIFIER_FIELDS_REPLACED':
      return rematch({
        ...row,
        editedFields: action.fields,
        nameDiscriminator: undefined,
        awaitsMatch: true,
        // What the user chose was for the code that stood there.
        isLockedByUser: row.isLockedByUser && row.selection.type !== 'existing',
      })
    case 'QUANTITY_CHANGED':
      if (isMixedPriceOcrRow(row) && !hasInvalidOcrQuantity(row)) return row
      return {
        ...row,
        quantity: action.quantity,
        quantityMissing: false,
        issues: row.issues.filter(({ code }) => code !== 'INVALID_QUANTITY'),
      }
    case 'UNIT_PRICE_CHANGED': {
      if (isMixedPriceOcrRow(row)) return row
      const { unitPrice } = action
      // A price for what has none leaves those that were read.
      const isForUnread = hasUnreadSkuPrice(row)
      const skuBreakdown = row.skuBreakdown.map((line) =>
        isForUnread && isWritableUnitPrice(line.unitPrice) ? line : { ...line, unitPrice },
      )
      const priced = { ...row, unitPrice, skuBreakdown }
      const mean = isMixedPriceOcrRow(priced) ? deriveOcrRowUnitPriceSummary(priced) : unitPrice
      return rematch({ ...priced, unitPrice: mean })
    }
    case 'SKU_BREAKDOWN_UNIT_PRICE_CHANGED': {
      const { colorName, sizeName, unitPrice } = action
      const skuBreakdown = row.skuBreakdown.map((line) =>
        line.colorName === colorName && line.sizeName === sizeName ? { ...line, unitPrice } : line,
      )
      const priced = { ...row, skuBreakdown }
      return rematch({ ...priced, unitPrice: deriveOcrRowUnitPriceSummary(priced) })
    }
    case 'REMATCH_RESOLVED':
      return action.version < row.rematchVersion ? row : applyMatch(row, action.match)
    case 'MATCH_CONFIRMED':
      return bind({ ...row, isLockedByUser: true }, action.product)
    case 'MARKED_AS_NEW':
      return {
        ...row,
        selection: { type: 'new' },
        isLockedByUser: true,
        nameDiscriminator: action.discriminator,
        codeConflictHint: undefined,
      }
    case 'CODE_CONFLICT_HINT_SET':
      return action.hint === row.codeConflictHint ? row : { ...row, codeConflictHint: action.hint }
    case 'SUSPECTED_RETURN_ACKNOWLEDGED':
      return { ...row, isReturnAcknowledged: true }
    case 'SKIPPED':
      return {
        ...row,
        selection: { type: 'skipped' },
        isLockedByUser: true,
        codeConflictHint: undefined,
      }
  }
}

function rematch(row: OcrConfirmRow): OcrConfirmRow {
  return { ...row, rematchVersion: row.rematchVersion + 1 }
}

/** An answer in doubt leaves a row with its product, but never gives it the one that it no longer names. */
function applyMatch(row: OcrConfirmRow, match: OcrMatch): OcrConfirmRow {
  const answered = { ...row, suggestion: match, awaitsMatch: false }
  if (row.isLockedByUser) return answered
  const { resolution, matchedProduct } = match
  if (resolution === 'new_product') return { ...answered, selection: { type: 'new' } }
  const bound = row.selection.type === 'existing' ? row.selection.selectedProduct : undefined
  const isSame = bound?.productBusinessId === matchedProduct?.productBusinessId
  if (matchedProduct && (resolution === 'matched' || (bound && isSame))) {
    return bind(answered, matchedProduct)
  }
  return { ...answered, selection: { type: 'pending' } }
}

/** Goods without colours that were written without a number are one. */
function bind(row: OcrConfirmRow, selectedProduct: OcrMatchedProduct): OcrConfirmRow {
  const isOne = row.quantityMissing && selectedProduct.specMode === 'single'
  return {
    ...row,
    ...(isOne && { quantity: 1, quantityMissing: false }),
    nameDiscriminator: undefined,
    codeConflictHint: undefined,
    selection: { type: 'existing', selectedProduct },
  }
}

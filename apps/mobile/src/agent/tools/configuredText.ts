/** Tells the user what a line or a new product is like after a sentence has changed it. */

import {
  allCells,
  type DealSpecState,
  formatVisibleSkuSpecParts,
  isSkipSkuAttributeName,
  type MatrixSkuState,
  type SkuAllocation,
} from '@corvane/shared/catalog'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import {
  DEFAULT_PURCHASE_MARKUP_RATE_PERCENT,
  DEFAULT_PURCHASE_TAIL_DIGIT,
} from '@corvane/shared/records'
import type { CartItem } from '../../cart/line'
import { readDealSpecState } from '../../cart/spec/dealState'
import type { DraftConfigured, LineConfigured } from './outcomes'

const PRODUCT_CHANGED = '已更新商品信息'
/**
 * Compared with null, not tested for truth, so that a default digit of 0 would still be named.
 */
const TAIL_DIGIT =
  DEFAULT_PURCHASE_TAIL_DIGIT === null ? '不指定尾数' : `尾数 ${DEFAULT_PURCHASE_TAIL_DIGIT}`
const DEFAULT_MARKUP_NOTE = `；售价按系统默认加价 ${DEFAULT_PURCHASE_MARKUP_RATE_PERCENT}%、${TAIL_DIGIT}计算`

/**
 * The texts are functions so that only the one picked by specs is built: the spec state of the
 * line is read for a changed line alone.
 */
export function describeConfiguredLine({ item, specs, usedDefaultMarkup }: LineConfigured): string {
  const code = formatIdentifierCodeForDisplay(item.productCode)
  const texts = {
    changed: () => formatLineSpecResult(item, code),
    kept: () => `${PRODUCT_CHANGED}：${code}`,
    alreadySo: () => `${code} 规格和数量已是指定值`,
  }
  return texts[specs]() + (usedDefaultMarkup ? DEFAULT_MARKUP_NOTE : '')
}

export function describeConfiguredDraft({
  state,
  specs,
  usedDefaultMarkup,
}: DraftConfigured): string {
  // Any result but kept is told from the state that came out of it.
  const text = specs === 'kept' ? PRODUCT_CHANGED : formatDraftSpecs(state)
  return text + (usedDefaultMarkup ? DEFAULT_MARKUP_NOTE : '')
}

function formatDraftSpecs(state: DealSpecState): string {
  if (state.mode === 'single') return '已配置单规格'
  const { colors, sizes } = state.matrix.catalog
  // Counts the names in the catalogue, not the cells: two colours and three sizes read as 2 and 3,
  // whatever their quantities.
  return `已配置多规格，共 ${colors.length} 个规格一、${sizes.length} 个规格二`
}

function formatLineSpecResult(line: CartItem, code: string): string {
  const state = readDealSpecState(line)
  const { isNewProductDraft, specMode, quantity } = line
  // A line without the flag counts as stored; only an explicit true marks a new product.
  const isStored = isNewProductDraft !== true
  if (state.mode === 'single') {
    return isStored
      ? `已更新 ${code} 数量，共 ${quantity} 件`
      : `已将 ${code} 配置为单规格，共 ${quantity} 件`
  }
  // The total is the one the line holds; it isn't added up from the cells here.
  const counted = `${describeCells(state.matrix)}，共 ${quantity} 件`
  // Its colours and sizes are no news, and may be many.
  if (isStored && specMode === 'multi') return `已更新 ${code} 数量：${counted}`
  // The catalogue doesn't split these goods; the document counts their colours all the same.
  const done = isStored ? `已为 ${code} 登记规格` : `已将 ${code} 配置为多规格`
  return `${done}：${describeAxes(state.matrix)}，${counted}`
}

/**
 * Empty and skipped names go first, then any axis left without names, so no × dangles: 红 and 黑
 * with one nameless size give 红、黑, and with M and L they give 红、黑 × M、L.
 */
function describeAxes({ catalog: { colors, sizes } }: MatrixSkuState): string {
  const axes = [colors, sizes].map((values) => {
    const names = values.map(({ name }) => name)
    return names.filter((name) => name !== '' && !isSkipSkuAttributeName(name)).join('、')
  })
  return axes.filter((names) => names !== '').join(' × ') || '尚无规格'
}

function describeCells(matrix: MatrixSkuState): string {
  const cells = allCells(matrix)
  const [first] = cells
  if (!first) return '尚无规格格'
  // Equal quantities are said once, however many cells there are. This includes all zeros, which
  // would leave the list below empty.
  if (cells.every(({ quantity }) => quantity === first.quantity)) {
    return `每格 ${first.quantity} 件`
  }
  // Here the quantities differ, and cells at zero are left out: 红/M at 2 and 红/L at 0 give just
  // 红/M 2 件.
  return cells
    .filter(({ quantity }) => quantity > 0)
    .map((cell) => `${nameCell(cell)} ${cell.quantity} 件`)
    .join('、')
}

function nameCell(cell: SkuAllocation): string {
  // A cell with no visible part would otherwise be a bare number.
  return formatVisibleSkuSpecParts(cell).join('/') || '默认规格'
}

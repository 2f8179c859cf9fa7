/** What the lines of a purchase still lack, in words for the user. */

import { isMatrixSkuState, specAxisPair } from '@corvane/shared/catalog'
import { DEFAULT_SPEC_AXIS_LABELS, type SpecAxisLabels } from '@corvane/shared/records'
import { type CartItem, codeLabel, isPurchaseNewProductDraft } from '../../../cart/line'
import { readPurchaseDraftFromCart } from '../../../cart/purchaseDraft/cartLine'
import { validatePurchaseProductDraft } from '../../../cart/purchaseDraft/submission'
import { validateCartItemSpecState } from '../../../cart/spec/dealState'

export interface Reminder {
  readonly hasIssues: boolean
  /** Empty without an issue. */
  readonly message: string
}

export interface PurchaseReminders {
  /** New products whose retail prices can't be written. */
  readonly missingRetailPrice: Reminder
  readonly pendingAllocation: Reminder
  /** Products that were created a moment ago and have no colours or sizes to buy. */
  readonly missingAttributes: Reminder
}

export function validatePurchaseCartBeforeSubmit(
  lines: readonly CartItem[],
  labels: SpecAxisLabels = DEFAULT_SPEC_AXIS_LABELS,
): PurchaseReminders {
  return {
    missingRetailPrice: remindOfRetailPrices(lines, labels),
    pendingAllocation: remindOfLines(
      lines.filter((line) => !validateCartItemSpecState(line, { requireSettled: true }).ok),
      '以下商品的规格或数量异常，请检查后再提交：',
      ' 规格或数量尚未确认',
    ),
    missingAttributes: remindOfLines(
      lines.filter(lacksAttributes),
      `以下新品尚未添加${specAxisPair(labels, '或')}，请补充后再确认进货：`,
    ),
  }
}

/** Codes that are named in full; the others are counted. */
const MOST_CODES = 3

function remindOfRetailPrices(lines: readonly CartItem[], labels: SpecAxisLabels): Reminder {
  const failing = lines.flatMap((line) => {
    if (!isPurchaseNewProductDraft(line) || !line.purchaseNewProductDraft) return []
    const reason = validatePurchaseProductDraft(readPurchaseDraftFromCart(line), labels)
    return reason === null ? [] : [{ code: line.productCode.trim() || '未命名商品', reason }]
  })
  const [first] = failing
  if (!first) return NO_ISSUE
  const codes = failing.slice(0, MOST_CODES).map(({ code }) => code)
  const count = failing.length > MOST_CODES ? `等${failing.length}款` : ''
  return { hasIssues: true, message: `${codes.join('、')}${count}：${first.reason}` }
}

function remindOfLines(lines: readonly CartItem[], heading: string, remark = ''): Reminder {
  if (lines.length === 0) return NO_ISSUE
  const list = lines.map(({ productCode }) => `• ${codeLabel(productCode)}${remark}`)
  return { hasIssues: true, message: `${heading}\n\n${list.join('\n')}` }
}

function lacksAttributes({ isNewProduct, specMode, skuState }: CartItem): boolean {
  if (isNewProduct !== true || specMode === 'single') return false
  if (!isMatrixSkuState(skuState)) return true
  const { colors, sizes } = skuState.catalog
  return colors.length === 0 || sizes.length === 0
}

const NO_ISSUE: Reminder = { hasIssues: false, message: '' }

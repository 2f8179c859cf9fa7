/** What a user may not see is masked, and sentences don't give it away. */

import { formatCurrencyCompact } from '../../money/amountText'

export type SensitiveKind = 'text' | 'currency' | 'percent' | 'phone'

export interface SensitiveValue {
  readonly kind?: SensitiveKind | undefined
  readonly allowed: boolean
  readonly value?: number | string | null | undefined
  readonly mask?: string | undefined
}

const HIDDEN = '****'
export const HIDDEN_AMOUNT = '¥**'

export function formatSensitiveValue({ kind, allowed, value, mask }: SensitiveValue): string {
  if (allowed) return shownValue(kind, value)
  if (mask) return mask
  if (kind === 'currency') return HIDDEN_AMOUNT
  if (kind === 'percent') return '**%'
  return kind === 'phone' ? maskPhone(value) : HIDDEN
}

export function formatSensitiveInventory(
  value: number | string | null | undefined,
  allowed: boolean,
): string {
  return formatSensitiveValue({ kind: 'text', allowed, value, mask: HIDDEN })
}

/** Pieces over variants: 12/3. */
export function formatSensitiveInventoryWithSkuCount(
  quantity: number | null | undefined,
  skuCount: number | null | undefined,
  allowed: boolean,
): string {
  return `${formatSensitiveInventory(quantity ?? 0, allowed)}/${skuCount || 1}`
}

/** A colour would tell that there is something. */
export function sensitivePositiveValueStyle<Style>(
  allowed: boolean,
  value: number,
  style: Style,
): Style | undefined {
  return allowed && value > 0 ? style : undefined
}

interface DeactivationWithStock {
  readonly scope: 'single' | 'batch'
  readonly canViewQuantity: boolean
  readonly totalQuantity: number
  readonly productCount: number
}

export function buildDeactivateInventoryConfirmMessage({
  scope,
  canViewQuantity,
  totalQuantity,
  productCount,
}: DeactivationWithStock): string {
  if (scope === 'single') {
    return canViewQuantity
      ? `该商品还有 ${totalQuantity} 件库存，确定要下架吗？`
      : '该商品仍有库存，确定要下架吗？'
  }
  return canViewQuantity
    ? `选中的商品中有 ${productCount} 个有库存（共 ${totalQuantity} 件），确定要下架吗？`
    : `选中的商品中有 ${productCount} 个仍有库存，确定要下架吗？`
}

export function formatInventoryShortageMessage(quantity: number, includeQuantity = true): string {
  return includeQuantity ? `库存${quantity}` : '库存不足'
}

function shownValue(kind: SensitiveKind | undefined, value: SensitiveValue['value']): string {
  if (value === undefined || value === null || value === '') return ''
  if (kind === 'currency') return formatCurrencyCompact(Number(value), { grouping: true })
  if (kind === 'percent') return `${Number(value).toFixed(2)}%`
  return String(value)
}

function maskPhone(value: SensitiveValue['value']): string {
  const phone = String(value ?? '')
  return phone.length > 7 ? `${phone.slice(0, 3)}${HIDDEN}${phone.slice(-4)}` : HIDDEN
}

/** How a breakdown by colour and size is shown: its axes, its focused row, and what must stay out of it. */

import { DEFAULT_SKU_IDENTIFIERS, isSkipSkuAttributeName } from '../codes/codes'
import { isSystemSeedColorName } from '../codes/seedData'
import type { SkuBreakdown } from './skuBreakdown'

export type SkuBreakdownAxisMode = 'empty' | 'color_only' | 'size_only' | 'matrix'

/** Throws for the colour and size of goods that are not split: they never stand beside real ones. */
export function assertNoDefaultEntriesInBreakdown({
  breakdown,
  defaultColorId,
  defaultSizeId,
}: {
  readonly breakdown: SkuBreakdown
  readonly defaultColorId?: string | undefined
  readonly defaultSizeId?: string | undefined
}): void {
  for (const { colorId, colorName, sizes } of breakdown) {
    if (colorName === DEFAULT_SKU_IDENTIFIERS.COLOR_NAME || colorId === defaultColorId) {
      throw new Error('默认颜色不允许进入可见细化矩阵')
    }
    const isDefaultSize = sizes.some(
      ({ sizeId, sizeName }) =>
        sizeName === DEFAULT_SKU_IDENTIFIERS.SIZE_NAME || sizeId === defaultSizeId,
    )
    if (isDefaultSize) throw new Error('默认尺码不允许进入可见细化矩阵')
  }
}

/** The colour row to open: the one asked for, the one chosen before, else the first real colour. */
export function resolveSelectedSkuColor({
  colors,
  selectedColorId,
  pendingFocusColorId,
}: {
  readonly colors: readonly { readonly colorId: string; readonly colorName: string }[]
  readonly selectedColorId?: string | null | undefined
  readonly pendingFocusColorId?: string | null | undefined
}): string | null {
  const hasRow = (id: string) => colors.some(({ colorId }) => colorId === id)
  const pending = pendingFocusColorId?.trim()
  if (pending && (hasRow(pending) || selectedColorId === pending)) return pending
  if (selectedColorId && hasRow(selectedColorId)) return selectedColorId
  const first = colors.find(({ colorName }) => !isSystemSeedColorName(colorName)) ?? colors[0]
  return first?.colorId ?? null
}

export function resolveSkuBreakdownAxisMode(breakdown: SkuBreakdown): SkuBreakdownAxisMode {
  const [first, ...others] = breakdown
  if (!first) return 'empty'
  const isSplitByColorOnly = breakdown.every(
    ({ colorName, sizes }) =>
      !isSkipSkuAttributeName(colorName) &&
      sizes.length === 1 &&
      isSkipSkuAttributeName(sizes[0]?.sizeName),
  )
  if (isSplitByColorOnly) return 'color_only'
  const isSplitBySizeOnly =
    others.length === 0 && isSkipSkuAttributeName(first.colorName) && first.sizes.length > 0
  return isSplitBySizeOnly ? 'size_only' : 'matrix'
}

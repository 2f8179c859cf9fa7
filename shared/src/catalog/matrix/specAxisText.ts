/** Every text that names the two spec axes, in the shop's own words for them. */

import {
  DEFAULT_SPEC_AXIS_LABELS,
  type SpecAxisLabels,
} from '../../records/settings/specAxisLabels'
import {
  DEFAULT_SKU_IDENTIFIERS,
  isSkipSkuAttributeName,
  SKIP_SKU_ATTRIBUTE_NAMES,
} from '../codes/codes'

export type SpecAxis = keyof SpecAxisLabels

/** As settings and snapshots hold them: older ones may lack a word. */
type Labels = { readonly [axis in SpecAxis]?: string | null | undefined } | null | undefined

export interface SkuSpecNames {
  readonly colorName?: string | null | undefined
  readonly sizeName?: string | null | undefined
}

export interface SkuSpecTextOptions {
  readonly separator?: string | undefined
  /** Whether a SKU that is split on neither axis says so, or says nothing. */
  readonly fallbackWhenAllSkip?: boolean | undefined
  readonly labels?: Labels
  readonly fallbackSeparator?: string | undefined
}

/** One word of the shop beside one of ours would confuse: both or none. */
export function resolveSpecAxisLabels(labels: Labels): SpecAxisLabels {
  const color = labels?.color?.trim()
  const size = labels?.size?.trim()
  return color && size ? { color, size } : DEFAULT_SPEC_AXIS_LABELS
}

export function specAxisNoun(labels: Labels, axis: SpecAxis): string {
  return resolveSpecAxisLabels(labels)[axis]
}

export function specAxisPair(labels: Labels, separator = ''): string {
  const { color, size } = resolveSpecAxisLabels(labels)
  return color + separator + size
}

export function specAxisDefaultFallbackNoun(labels: Labels, axis: SpecAxis): string {
  return `默认${specAxisNoun(labels, axis)}`
}

/** A "not split" name reads in the words of the axis it stands on. */
export function specAxisValueDisplayName(labels: Labels, axis: SpecAxis, value: string): string {
  const name = value.trim()
  if (!isSkipSkuAttributeName(name)) return name
  if (specAxisNoun(labels, axis) !== DEFAULT_SPEC_AXIS_LABELS[axis]) {
    return specAxisDefaultFallbackNoun(labels, axis)
  }
  return axis === 'color' ? SKIP_SKU_ATTRIBUTE_NAMES.COLOR : SKIP_SKU_ATTRIBUTE_NAMES.SIZE
}

export function formatVisibleSkuSpecParts(sku: SkuSpecNames): string[] {
  return describingNames(sku)
    .map(({ name }) => name)
    .filter((name) => !isSkipSkuAttributeName(name))
}

export function formatVisibleSkuSpecText(
  sku: SkuSpecNames,
  options: SkuSpecTextOptions = {},
): string | undefined {
  const { separator = ' ', fallbackWhenAllSkip = true, fallbackSeparator = ' / ' } = options
  const visible = formatVisibleSkuSpecParts(sku)
  if (visible.length > 0) return visible.join(separator)
  if (!fallbackWhenAllSkip) return undefined
  const notSplit = describingNames(sku).map(({ axis, name }) =>
    specAxisValueDisplayName(options.labels, axis, name),
  )
  return notSplit.join(fallbackSeparator) || undefined
}

/** For fixed texts: they speak of colours and sizes, which the shop may call something else. */
export function inSpecAxisWords(labels: Labels, text: string): string {
  const { color, size } = resolveSpecAxisLabels(labels)
  return text.replace(/颜色|尺码/g, (noun) => (noun === '颜色' ? color : size))
}

export function specAxisSkuColumnHeader(labels: Labels): string {
  return `货号·${specAxisPair(labels, '·')}`
}

export function specAxisAddSizePickColorTitle(labels: Labels): string {
  const { color, size } = resolveSpecAxisLabels(labels)
  return `请选择要加${size}的${color}`
}

export function specAxisBatchFillHint(labels: Labels): string {
  return `点击后输入数字，将复制到当前${specAxisPair(labels, '全部')}`
}

export function specAxisNeedOneOfEachMessage(labels: Labels): string {
  return `请至少添加一种${specAxisPair(labels, '或')}`
}

export function specAxisReduceCountMessage(labels: Labels, count: number, limit: number): string {
  return `SKU 组合数量 ${count} 超过上限 ${limit}，请减少${specAxisPair(labels, '或')}数量`
}

export function specAxisSalesNotFoundRetryMessage(labels: Labels): string {
  return `没找到这件商品，这次没有加入开单。刚才的信息不会保留，请重新完整说一次款号、${specAxisPair(labels, '、')}和数量，我会按新一轮帮你开单。`
}

/** Names that say nothing about a SKU: it has one colour or one size. */
const DEFAULT_SINGLE_NAMES: readonly string[] = [
  DEFAULT_SKU_IDENTIFIERS.COLOR_NAME,
  DEFAULT_SKU_IDENTIFIERS.SIZE_NAME,
  '默认颜色',
  '默认尺码',
]

function describingNames(sku: SkuSpecNames): { readonly axis: SpecAxis; readonly name: string }[] {
  const names = [
    { axis: 'color' as const, name: sku.colorName?.trim() ?? '' },
    { axis: 'size' as const, name: sku.sizeName?.trim() ?? '' },
  ]
  return names.filter(({ name }) => name !== '' && !DEFAULT_SINGLE_NAMES.includes(name))
}

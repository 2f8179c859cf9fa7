/** What choosing colours or sizes on the picker's screen does to a line or a product. */

import type { SkuRefinementSource } from '../matrix/source'
import type { AttributeItem, AttributeType } from '../stores/attributeStore'

export interface AxisValue {
  readonly id: string
  readonly name: string
}

export function valuesOfAxis(
  { skuBreakdown }: Pick<SkuRefinementSource, 'skuBreakdown'>,
  type: AttributeType,
): readonly AxisValue[] {
  if (type === 'color') {
    return skuBreakdown.map(({ colorId, colorName }) => ({ id: colorId, name: colorName }))
  }
  const names = new Map(
    skuBreakdown.flatMap(({ sizes }) => sizes.map(({ sizeId, sizeName }) => [sizeId, sizeName])),
  )
  return [...names].map(([id, name]) => ({ id, name }))
}

/** What a choice takes away, but for what the stored product has. */
export function valuesLeftOut(
  source: SkuRefinementSource,
  type: AttributeType,
  chosen: readonly AxisValue[],
): readonly AxisValue[] {
  const staying = new Set([
    ...(type === 'color' ? source.lockedColorIds : source.lockedSizeIds),
    ...chosen.map(({ id }) => id),
  ])
  return valuesOfAxis(source, type).filter(({ id }) => !staying.has(id))
}

/** Adds what is new and removes what is left out. */
export function applyAttributeChoice(
  source: SkuRefinementSource,
  type: AttributeType,
  chosen: readonly AttributeItem[],
): void {
  const isColor = type === 'color'
  const colorId = source.selectedColorId ?? ''
  const known = valuesOfAxis(source, type).map(({ id }) => id)
  const leftOut = valuesLeftOut(source, type, chosen)
  for (const { id, name, sortOrder = 0 } of chosen) {
    if (known.includes(id)) continue
    if (isColor) source.onAddColor({ id, name })
    else source.onAddSize(colorId, { id, name, sortOrder })
  }
  // Of several new ones, the first is filled in first.
  const firstNew = chosen.find(({ id }) => !known.includes(id))
  if (isColor && firstNew) source.onColorSelect(firstNew.id)
  for (const { id } of leftOut) {
    if (isColor) source.onDeleteColor(id)
    else source.onDeleteSize(colorId, id)
  }
}

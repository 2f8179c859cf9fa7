/** A colour or size that a cart line has made up. It gets a row when the line's document is submitted. */

import {
  cleanAttributeName,
  generateId,
  type SkuCatalogColor,
  type SkuCatalogSize,
} from '@corvane/shared/catalog'

const COLOR_PREFIX = 'tmp_color_'
const SIZE_PREFIX = 'tmp_size_'

export function createTemporaryColorData(name: string): SkuCatalogColor {
  return { id: COLOR_PREFIX + generateId(), name: cleanAttributeName(name) }
}

export function createTemporarySizeData(name: string): SkuCatalogSize {
  return { id: SIZE_PREFIX + generateId(), name: cleanAttributeName(name), sortOrder: 0 }
}

/** Such an id is never looked up in the catalogue. */
export function isTemporaryAttributeId(id: unknown): boolean {
  return typeof id === 'string' && (id.startsWith(COLOR_PREFIX) || id.startsWith(SIZE_PREFIX))
}

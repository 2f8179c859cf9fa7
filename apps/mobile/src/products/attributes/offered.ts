/** The colours or sizes that can be chosen for a line. */

import { cleanAttributeName } from '@corvane/shared/catalog'
import { isUnsplitAttributeName } from '@corvane/shared/recognition'
import type { AttributeItem } from '../../cart/ui/stores/attributeStore'

/**
 * The shop's, and those that only the line has: their quantities would go with them. Values that mean "not split"
 * are offered only where the line has them.
 */
export function offeredAttributes(
  ofShop: readonly AttributeItem[],
  selected: readonly AttributeItem[],
): readonly AttributeItem[] {
  const known = new Set(ofShop.map(({ id }) => id))
  const ofLine = selected.filter(({ id }) => !known.has(id))
  const namesOfLine = new Set(ofLine.map(({ name }) => cleanAttributeName(name)))
  const isOffered = ({ id, name }: AttributeItem) =>
    selected.some((item) => item.id === id) ||
    !(isUnsplitAttributeName(name) || namesOfLine.has(cleanAttributeName(name)))
  return [...ofShop.filter(isOffered), ...ofLine]
}

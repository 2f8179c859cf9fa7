/*
 * Joins the price field and the quantity field of one line into a single editing state. Two edit
 * hooks hold the drafts and commit them through the item's `updatePrice` and `setQuantity`. Drafts
 * and committed values together go into the pricing display, whose typed change is passed on under
 * the price editor's key. What is typed in the line's cells is read under that same key and
 * counted in. Quantities are in screen units within the field and in base units outside it.
 */
import { usePermission } from '../../../services/rights/rights'
import {
  displayPackQuantityToBase,
  resolveCartDisplayRatio,
  resolveCartPackContext,
  resolveCartScreenQuantity,
} from '../../packs'
import { policyOf } from '../../policies/policies'
import { useInlineMoneyEdit } from '../edit/useInlineMoneyEdit'
import { useQuantityStepperEdit } from '../edit/useQuantityStepperEdit'
import { useTypedChange, useTypedInCells } from '../edit/useTypedChanges'
import { nameLineFields } from './fieldIds'
import type { ProductItem } from './LineProvider'
import {
  resolveProductContentDealPriceChrome,
  resolveProductContentDisplayUnitPrice,
  resolveProductContentPricingDisplay,
} from './pricingDisplay'
import { toPricedLine } from './restingLine'

export type LineEditors = ReturnType<typeof useLineEditors>

/** Price and quantity of a line as they are typed, and what they make of its amount meanwhile. */
export function useLineEditors(item: ProductItem) {
  const { data, config, scene, itemId = '' } = item
  const canViewSensitivePrice = usePermission('sensitive.price.purchase')
  const fields = nameLineFields(config, `${scene ?? 'line'}:${itemId}`)
  const pack = resolveCartPackContext(data)
  const line = toPricedLine(item)
  const displayRatio = resolveCartDisplayRatio(data)

  const price = useInlineMoneyEdit({
    editorKey: fields.priceEditorKey,
    committedValue: resolveProductContentDisplayUnitPrice({ ...line, displayRatio }),
    notifyCommitEvenIfUnchanged: true,
    onCommit: item.updatePrice,
  })
  const typedInCells = useTypedInCells(itemId, fields.priceEditorKey)
  // The pieces are added before the conversion, so both must be in base units: 20 stored and 4
  // typed in cells are converted as 24.
  const committedQuantity = resolveCartScreenQuantity(data.quantity + typedInCells.pieces, pack)
  const minQuantity = scene ? policyOf(scene).minQuantity : 0
  const quantity = useQuantityStepperEdit({
    editorKey: fields.quantityEditorKey,
    inputId: fields.quantityInputId,
    committedQuantity,
    minQuantity,
    // Who empties the field and is called away has not asked for one piece.
    emptyQuantity: minQuantity === 0 ? 0 : committedQuantity,
    onCommit: (typed) =>
      item.setQuantity(displayPackQuantityToBase(typed, pack.isPackPrice, pack.ratio)),
  })
  const { effectiveQuantity } = quantity
  const pricing = resolveProductContentPricingDisplay({
    ...line,
    minQuantity,
    isExpanded: item.isExpanded,
    canViewSensitivePrice,
    showRetailPrice: item.isNewProductDraft,
    localPrice: price.draftText,
    localQty: quantity.quantityText,
    effectiveUnitPrice: price.committedValue,
    effectiveQuantity: displayPackQuantityToBase(effectiveQuantity, pack.isPackPrice, pack.ratio),
    usePriceDraftDisplay: price.isEditing || price.hasPendingDraft,
    useQtyDraftDisplay: quantity.isFocused,
    isPriceEditing: price.isEditing,
    isPriceTyped: price.hasPendingDraft,
    typedInCells: typedInCells.yuan,
  })
  // The difference is in screen units: 3 committed and 5 typed give 2, and an unchanged field
  // gives 0.
  useTypedChange(fields.priceEditorKey, pricing.typedChange, effectiveQuantity - committedQuantity)
  return {
    fields,
    pack,
    pricing,
    quantity,
    price: {
      ...price,
      // Has to follow the spread, which brings a `startEditing` of its own. For a `session-range`
      // the draft is emptied after editing has begun, so that typing starts from a blank field.
      startEditing: () => {
        price.startEditing()
        const { kind } = resolveProductContentDealPriceChrome(line)
        if (kind === 'session-range') price.setDraftText('')
      },
    },
  }
}

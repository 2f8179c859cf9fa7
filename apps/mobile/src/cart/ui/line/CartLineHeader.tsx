/*
 * Fits a cart line to the general product header: the texts, stock and badges come from the line,
 * the switches from its config, and a delete button goes in as the header's child where the config
 * allows it. The live line and the resting one both draw it, the resting one with a delete handler
 * that does nothing.
 */
import { memo } from 'react'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { thumbSlop } from '../../../ui/containers/thumbSlop'
import { useChromeSize } from '../../../ui/density/useDensityTokens'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { Colors } from '../../../ui/tokens'
import type { CartItem } from '../../line'
import type { InlineBadge } from './badges'
import type { LineItemConfig } from './config'
import { ProductHeader } from './LineHeader'
import { unifiedStyles } from './styles'

export interface CartLineHeaderProps {
  readonly data: CartItem
  readonly config: LineItemConfig
  readonly leadingBadge: InlineBadge | undefined
  /**
   * Without it the header shows no edit button, not even on a draft.
   */
  readonly onEditDraft?: (() => void) | undefined
  readonly onDelete: () => void
}

/** The header of a product that stands in a cart. */
export function CartLineHeader({
  data,
  config: { showDelete, showInventory, showAccuracyWarning },
  leadingBadge,
  onEditDraft,
  onDelete,
}: CartLineHeaderProps) {
  // A missing flag counts as false. On a draft it brings the draft badge, hides the stock and lets
  // the edit action appear.
  const isNewProductDraft = data.isNewProductDraft === true
  return (
    <ProductHeader
      productCode={data.customFields?.displaySku ?? data.productCode}
      inventory={data.inventory}
      badges={data.badges}
      leadingBadge={leadingBadge}
      showInventory={showInventory}
      showAccuracyWarning={showAccuracyWarning}
      isNewProductDraft={isNewProductDraft}
      showEditDraftAction={isNewProductDraft}
      onEditDraft={onEditDraft}
      inventoryReadPack={data}
    >
      {showDelete && <DeleteButton onPress={onDelete} />}
    </ProductHeader>
  )
}

/** For those who have a mouse, or don't know the swipe. */
const DeleteButton = memo(function DeleteButton({ onPress }: { readonly onPress: () => void }) {
  // The box and its touch slop are worked out from the same number, so change them together.
  const size = useChromeSize(30)
  return (
    <TouchArea
      accessibilityLabel="删除商品"
      hitSlop={thumbSlop(size, size)}
      onPress={onPress}
      style={[unifiedStyles.deleteButton, { width: size, height: size }]}
    >
      <AppIcon name="Delete" size={useChromeSize(16)} color={Colors.error.main} />
    </TouchArea>
  )
})

import { createLogger } from '../../../log/logger'
import { usePermissionCheck } from '../../../services/rights/rights'
import { hasSyncWritePermission } from '../../../services/rights/writeOptions'
import { canTapLineImageForPick, resolveCartItemImage } from '../../images'
import type { CartItem } from '../../line'
import {
  applyCartLineProductImage,
  canReceiveCartLineImage,
  writeImageOfProduct,
} from './takenPicture'
import { useProductImageUpload } from './useProductImageUpload'

const log = createLogger('useCartProductImage')

/** Takes a picture for the product of a cart line. */
export function useCartProductImage(line: CartItem) {
  const { permissions } = usePermissionCheck()
  const { pickImage, uploading } = useProductImageUpload((image) => {
    log.info('Cart product image uploaded, applying', { itemId: line.id })
    return applyCartLineProductImage(line, image, {
      writeProductImage: writeImageOfProduct,
    })
  })
  const isNewProductDraft = line.isNewProductDraft === true
  const { imageMediaRef, imageUrl } = resolveCartItemImage(line)
  const canPickImage = canTapLineImageForPick({
    canPick:
      canReceiveCartLineImage(line) &&
      (isNewProductDraft || hasSyncWritePermission(permissions, UPDATE_OF_PRODUCT)),
    isNewProductDraft,
    hasLineImage: Boolean(imageMediaRef || imageUrl),
  })
  return { canPickImage, pickCartProductImage: pickImage, uploading }
}

const UPDATE_OF_PRODUCT = { table: 'products', operation: 'update', record: {} } as const

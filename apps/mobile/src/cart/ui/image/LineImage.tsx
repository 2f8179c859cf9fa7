import { useChromeSize } from '../../../ui/density/useDensityTokens'
import { ProductThumbnail } from '../../../ui/ProductThumbnail'
import { resolveCartItemImage } from '../../images'
import type { CartItem } from '../../line'
import { useCartProductImage } from './useCartProductImage'

/** The picture of a line's product. Where there is none, the user can take one. */
export function LineImage({ line }: { readonly line: CartItem }) {
  const { canPickImage, pickCartProductImage, uploading } = useCartProductImage(line)
  return (
    <ProductThumbnail
      {...resolveCartItemImage(line)}
      size={useChromeSize(52)}
      onPick={canPickImage ? pickCartProductImage : undefined}
      isUploading={uploading}
    />
  )
}

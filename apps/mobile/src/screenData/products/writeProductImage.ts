import { writeProductImageIfEmpty } from '../../bookkeeping/product/firstImage'
import type { ProductImageWriter } from '../../cart/ui/image/takenPicture'
import { mobileContainer } from '../../services/container'
import { getSessionUser } from '../../services/session/authState'
import { createProductCommands } from './useProductCommands'

/** Gives a product its first picture, in the name of who is signed in. */
export const writeProductImage: ProductImageWriter = (productBusinessId, image) => {
  const user = getSessionUser()
  return writeProductImageIfEmpty({
    database: mobileContainer.resolve('DATABASE'),
    tenantId: user?.tenantId ?? '',
    productBusinessId,
    image,
    updateProduct: createProductCommands(user).updateProduct,
  })
}

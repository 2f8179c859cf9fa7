/*
 * Reads the product's pictures, and only if there are none sends an update on condition that there
 * still are none. The outcome tells a written picture from one that was already there and from a
 * failure. The write itself is left to the updateProduct passed in, whose refusal code decides
 * whether to read again.
 */
import { type MediaReference, parseMediaReferences } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import type { ImageWriteOutcome } from '../../cart/ui/image/takenPicture'
import { findLatestByBusinessId } from '../../database/queries/versionedRows'
import type { ProductCommandResult } from './commands'
import type { ProductUpdate } from './update'

/** Gives a product its first picture. One that has a picture, or gets one meanwhile, keeps it. */
export async function writeProductImageIfEmpty({
  database,
  tenantId,
  productBusinessId,
  image,
  updateProduct,
}: {
  readonly database: Database
  readonly tenantId: string
  readonly productBusinessId: string
  readonly image: MediaReference
  readonly updateProduct: (update: ProductUpdate) => Promise<ProductCommandResult>
}): Promise<ImageWriteOutcome> {
  const readExisting = async () => {
    const product = await findLatestByBusinessId(database, 'products', tenantId, productBusinessId)
    // No product gives a falsy value, while a product without pictures gives an empty list, which
    // is truthy. The two checks below depend on that difference.
    return product && parseMediaReferences(product.images)
  }
  const existing = await readExisting()
  if (!existing) return { kind: 'failed' }
  if (existing.length > 0) return { kind: 'already-has-image', existing }
  const result = await updateProduct({
    productBusinessId,
    spu: { images: JSON.stringify([image]) },
    preconditions: { emptyImages: true },
  })
  if (result.success) return { kind: 'written' }
  if (result.error.code !== 'PRODUCT_ALREADY_HAS_IMAGE') return { kind: 'failed' }
  // The pictures read before were empty, so the ones that got in first have to be fetched anew.
  const meanwhile = (await readExisting()) ?? []
  return meanwhile.length > 0
    ? { kind: 'already-has-image', existing: meanwhile }
    : { kind: 'failed' }
}

/*
 * Lets the user pick a picture for one product, stores it and reports which product got it, while
 * telling the screen which row is uploading.
 */
import { useCallback, useRef, useState } from 'react'
import { useProductImageUpload } from '../cart/ui/image/useProductImageUpload'
import { writeProductImage } from '../screenData/products/writeProductImage'
import { usePermissionCheck } from '../services/rights/rights'
import { hasSyncWritePermission } from '../services/rights/writeOptions'
import { useLatestRef } from '../services/tasks/useLatestRef'

/** Gives products that have none a picture, one at a time. */
export function useMissingPictures(onTaken?: (productBusinessId: string) => void) {
  const { permissions } = usePermissionCheck()
  // The upload callback reads the product from this ref, which is set at once; pictured holds the
  // same id as state, so that the row is rendered again.
  const wanted = useRef('')
  const [pictured, setPictured] = useState('')
  const { pickImage, uploading } = useProductImageUpload(async (image) => {
    const productBusinessId = wanted.current
    const outcome = await writeProductImage(productBusinessId, image)
    if (outcome.kind === 'failed') throw new Error('The picture could not be stored')
    onTaken?.(productBusinessId)
  })
  const latest = useLatestRef({ pickImage, uploading })
  const pick = useCallback(
    (productBusinessId: string) => {
      // A tap during an upload is ignored, so both ids stay with the product being uploaded.
      if (latest.current.uploading) return
      wanted.current = productBusinessId
      setPictured(productBusinessId)
      void latest.current.pickImage()
    },
    [latest],
  )
  const mayPick = hasSyncWritePermission(permissions, { table: 'products', operation: 'update' })
  return {
    /** Missing for those who may not change products. */
    pick: mayPick ? pick : undefined,
    uploadingId: uploading ? pictured : undefined,
  }
}

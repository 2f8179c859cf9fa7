import { useCallback, useRef, useState } from 'react'
import { writeProductImageIfEmpty } from '../cart/ui/image/lineImage'
import { useProductImageUpload } from '../cart/ui/image/useProductImageUpload'
import { useDatabase } from '../database/DatabaseProvider'
import { useProductCommands } from '../documents/data/products/useProductCommands'
import { useSessionShop } from '../documents/data/useSessionShop'
import { hasSyncWritePermission } from '../documents/write/writeOptions'
import { usePermissionCheck } from '../services/rights/rights'
import { useLatestRef } from '../services/tasks/useLatestRef'

/** Gives products that have none a picture, one at a time. */
export function useMissingPictures(onTaken?: (productBusinessId: string) => void) {
  const database = useDatabase()
  const { tenantId } = useSessionShop()
  const { updateProduct } = useProductCommands()
  const { permissions } = usePermissionCheck()
  const wanted = useRef('')
  const [pictured, setPictured] = useState('')
  const { pickImage, uploading } = useProductImageUpload(async (image) => {
    const productBusinessId = wanted.current
    const picture = { database, tenantId, productBusinessId, image, updateProduct }
    const outcome = await writeProductImageIfEmpty(picture)
    if (outcome.kind === 'failed') throw new Error('The picture could not be stored')
    onTaken?.(productBusinessId)
  })
  const latest = useLatestRef({ pickImage, uploading })
  const pick = useCallback(
    (productBusinessId: string) => {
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

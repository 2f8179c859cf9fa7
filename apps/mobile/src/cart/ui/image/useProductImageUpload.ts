import type { MediaReference } from '@corvane/shared/records'
import { useRef, useState } from 'react'
import { createLogger } from '../../../log/logger'
import { ImageService } from '../../../media/imageService'
import { promptPickProductImageUris } from '../../../media/pickImage'
import { createImagePickSession } from '../../../media/pickSession'
import { showAlert } from '../../../platform/alert'
import { normalizeUserErrorMessage } from '../../../services/errors/userErrorMessage'
import { useLatestRef } from '../../../services/tasks/useLatestRef'

const log = createLogger('useProductImageUpload')

/** Takes one picture, sends it to the server and hands it to `apply`, as the view has it by then. */
export function useProductImageUpload(apply: (image: MediaReference) => Promise<void>) {
  const latest = useLatestRef(apply)
  const [session] = useState(createImagePickSession)
  const [uploading, setUploading] = useState(false)
  const lastUpload = useRef(Promise.resolve())
  const upload = async (address: string) => {
    setUploading(true)
    try {
      const [image] = await ImageService.compressAndUpload('product', [address])
      if (image) await latest.current(image)
    } catch (error) {
      log.error('Upload failed', error)
      const words = { title: '上传失败', fallback: '图片上传失败，请重试' }
      void showAlert(normalizeUserErrorMessage(error, words))
    } finally {
      setUploading(false)
    }
  }
  const pickImage = async () => {
    if (uploading) return
    log.info('Product image pick tapped')
    const [address] = await promptPickProductImageUris(session)
    if (address !== undefined) lastUpload.current = upload(address)
  }
  return {
    pickImage,
    uploading,
    /** Whoever saves what the picture belongs to waits for it; also when it fails. */
    waitForUpload: () => lastUpload.current,
  }
}

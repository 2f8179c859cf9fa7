/** Gives the controls and the preview, which know no business, the pictures of the shop. */

import { StyleSheet } from 'react-native'
import { useImagePreviewStore } from '../services/imagePreview/imagePreviewStore'
import { provideImageFiles } from '../services/imagePreview/previewImages'
import { registerSessionCache } from '../services/session/sessionCaches'
import { provideProductPictures, type StoredPicture } from '../ui/ProductThumbnail'
import { CachedImage } from './CachedImage'
import { resetMediaAccessCache, resolveMediaDisplayUrl } from './displayUrls'
import { ImageCacheService } from './imageCache'

/** Once, when the application starts. */
export function connectPictures(): void {
  const { getCachedUri, downloadAndCache } = ImageCacheService
  provideImageFiles({ resolveMediaDisplayUrl, getCachedUri, downloadAndCache })
  provideProductPictures({
    Picture: FillingPicture,
    openPreview: useImagePreviewStore.getState().openPreview,
  })
  registerSessionCache(resetMediaAccessCache)
}

function FillingPicture({ uri, ...picture }: StoredPicture) {
  return <CachedImage url={uri} {...picture} style={StyleSheet.absoluteFill} />
}

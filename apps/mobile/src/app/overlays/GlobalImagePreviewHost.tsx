/*
 * Shows the image preview whenever its store says that one is open, and passes the store's
 * `closePreview` on to it.
 */
import { useImagePreviewStore } from '../../services/imagePreview/imagePreviewStore'
import { FullscreenImagePreview } from './FullscreenImagePreview'

/** Stands once beside the screens. Each opening begins anew. */
export function GlobalImagePreviewHost() {
  const { visible, images, initialIndex, closePreview } = useImagePreviewStore()
  // Returning null unmounts the preview, and the page it had reached goes with it, so the next
  // opening starts from its own `initialIndex`.
  if (!visible) return null
  return (
    <FullscreenImagePreview
      visible
      images={images}
      initialIndex={initialIndex}
      onClose={closePreview}
    />
  )
}

import { lazy, Suspense } from 'react'
import { useImagePreviewStore } from './imagePreviewStore'

const FullscreenImagePreview = lazy(async () => {
  const { FullscreenImagePreview } = await import('./FullscreenImagePreview')
  return { default: FullscreenImagePreview }
})

/** Stands once beside the screens. Each opening begins anew. */
export function GlobalImagePreviewHost() {
  const { visible, images, initialIndex, closePreview } = useImagePreviewStore()
  if (!visible) return null
  return (
    <Suspense>
      <FullscreenImagePreview
        visible
        images={images}
        initialIndex={initialIndex}
        onClose={closePreview}
      />
    </Suspense>
  )
}

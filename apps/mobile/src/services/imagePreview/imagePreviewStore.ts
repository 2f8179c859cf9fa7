/*
 * Keeps the state of the full-screen picture preview in one store, where opening sets the list,
 * the starting index and the visibility in a single update.
 */
import { create } from 'zustand'
import type { PreviewImage } from './previewImages'

interface ImagePreviewStore {
  readonly visible: boolean
  readonly images: readonly PreviewImage[]
  readonly initialIndex: number
  readonly openPreview: (images: readonly PreviewImage[], initialIndex: number) => void
  readonly closePreview: () => void
}

/** Any screen shows pictures over the whole window by it. */
export const useImagePreviewStore = create<ImagePreviewStore>((set) => ({
  visible: false,
  images: [],
  initialIndex: 0,
  openPreview: (images, initialIndex) => set({ images, initialIndex, visible: true }),
  // The pictures and the index stay until the next opening replaces them.
  closePreview: () => set({ visible: false }),
}))

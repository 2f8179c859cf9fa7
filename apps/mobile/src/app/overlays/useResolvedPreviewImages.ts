import { useEffect, useMemo, useState } from 'react'
import {
  findPreviewAddress,
  normalizePreviewImages,
  type PreviewImage,
  type PreviewImageSource,
  previewSignature,
} from '../../services/imagePreview/previewImages'

/** The pictures at once from where they are, and each from a better place as soon as one is found. */
export function useResolvedPreviewImages(
  images: readonly PreviewImage[],
  active: boolean,
): readonly PreviewImageSource[] {
  const signature = previewSignature(images)
  // biome-ignore lint/correctness/useExhaustiveDependencies: an equal list must not begin anew
  const sources = useMemo(() => normalizePreviewImages(images), [signature])
  const [found, setFound] = useState<ReadonlyMap<PreviewImageSource, string>>(new Map())

  useEffect(() => {
    if (!active) return
    let isOver = false
    for (const source of sources) {
      void findPreviewAddress(source).then((address) => {
        if (!isOver && address) setFound((known) => new Map(known).set(source, address))
      })
    }
    return () => {
      isOver = true
    }
  }, [sources, active])

  return useMemo(
    () => sources.map((source) => ({ ...source, uri: found.get(source) ?? source.uri })),
    [sources, found],
  )
}

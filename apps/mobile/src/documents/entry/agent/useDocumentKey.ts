import { generateId } from '@corvane/shared/catalog'
import { useState } from 'react'
import type { CartScene } from '../../../cart/scenes'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import { useWhenEmptied } from '../frame/useWhenEmptied'

/** Another for each document: "2001" of the last customer is none of the next one's. */
export function useDocumentKey(scenes: readonly CartScene[]): string {
  const [documentKey, setDocumentKey] = useState(generateId)
  const lineCount = useCartStore(({ carts }) =>
    scenes.reduce((count, scene) => count + carts[scene].ids.length, 0),
  )
  useWhenEmptied(lineCount, () => setDocumentKey(generateId()))
  // A parked sale may take the place of another one between two drawings.
  const finished = useCartStore((state) =>
    scenes.reduce((count, scene) => count + (state.finished[scene] ?? 0), 0),
  )
  return `${documentKey}:${finished}`
}

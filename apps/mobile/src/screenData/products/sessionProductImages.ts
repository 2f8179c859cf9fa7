/** Pictures that products have got since the user signed in, for lists that were read before. */

import type { MediaReference } from '@corvane/shared/records'
import { create } from 'zustand'
import { registerSessionCache } from '../../services/session/sessionCaches'

interface SessionProductImages {
  /** By product business id. */
  readonly images: ReadonlyMap<string, MediaReference>
  readonly setProductImage: (productBusinessId: string, image: MediaReference) => void
  readonly clearProductImage: (productBusinessId: string) => void
}

export const useSessionProductImageStore = create<SessionProductImages>()((set) => ({
  images: new Map(),
  setProductImage: (productBusinessId, image) =>
    set(({ images }) => ({ images: new Map(images).set(productBusinessId, image) })),
  clearProductImage: (productBusinessId) =>
    set(({ images }) => ({
      images: new Map([...images].filter(([id]) => id !== productBusinessId)),
    })),
}))

registerSessionCache(() => useSessionProductImageStore.setState({ images: new Map() }))

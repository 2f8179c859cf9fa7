import { createContext, useContext } from 'react'

/** What the gallery's sections take for the state of the network. */
export const GalleryOfflineContext = createContext(false)

export const useGalleryOffline = () => useContext(GalleryOfflineContext)

import { createContext, useContext } from 'react'

/** Inside it, buttons and fields are drawn as they look and do nothing: a picture is drawn in half the time. */
export const StillContext = createContext(false)

export const useIsStill = (): boolean => useContext(StillContext)

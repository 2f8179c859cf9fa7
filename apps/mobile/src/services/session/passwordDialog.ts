import { create } from 'zustand'
import { registerSessionCache } from './sessionCaches'

/** Opened in the settings. It has the fields of the sign-in, so the application itself shows it. */
export const usePasswordDialog = create(() => ({ isOpen: false }))

export const openPasswordDialog = () => usePasswordDialog.setState({ isOpen: true })
export const closePasswordDialog = () => usePasswordDialog.setState({ isOpen: false })

registerSessionCache(closePasswordDialog)

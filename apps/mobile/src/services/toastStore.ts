import { create } from 'zustand'

interface ToastStore {
  readonly message: string | null
  /** Grows with every call, so that the same text can be shown again. */
  readonly triggerId: number
  readonly show: (message: string) => void
}

/** A short notice over whatever the user is doing. The latest replaces the one on screen. */
export const useGlobalTransientToastStore = create<ToastStore>((set) => ({
  message: null,
  triggerId: 0,
  show: (message) => set(({ triggerId }) => ({ message, triggerId: triggerId + 1 })),
}))

/** Gives back what takes it off before its time. A notice of somebody else's that has taken its place stays. */
export function showToast(message: string): () => void {
  const { show } = useGlobalTransientToastStore.getState()
  show(message)
  return () => {
    if (useGlobalTransientToastStore.getState().message === message) show('')
  }
}

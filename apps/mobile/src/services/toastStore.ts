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

export function showToast(message: string): void {
  useGlobalTransientToastStore.getState().show(message)
}

import { create } from 'zustand'
import { registerUserScopedStore } from '../../services/session/userScopedStores'

/** Whether the menu of the home is open; it stays as the user left it until they sign out. */
export const useMoreMenuStore = create(() => ({ isExpanded: false }))

let owner: string | undefined

registerUserScopedStore((userId) => {
  if (userId !== owner) useMoreMenuStore.setState({ isExpanded: false })
  owner = userId
})

export function toggleMoreMenu(): void {
  useMoreMenuStore.setState(({ isExpanded }) => ({ isExpanded: !isExpanded }))
}

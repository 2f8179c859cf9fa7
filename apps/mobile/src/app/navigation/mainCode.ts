import { secureStorage } from '../../services/session/credentials'

/** Most of the code belongs to whoever is signed in. The sign-in screen doesn't wait for it. */
export async function loadMainNavigator() {
  return (await import('./MainNavigator')).MainNavigator
}

/** Before it is needed. Whoever opens it without having it is told, and may try again. */
export function fetchMainNavigator(): void {
  loadMainNavigator().catch(() => {})
}

/** While the database opens. Without a user, the sign-in screen comes first. */
export async function fetchMainNavigatorOfUser(): Promise<void> {
  if (await secureStorage.getUser()) fetchMainNavigator()
}

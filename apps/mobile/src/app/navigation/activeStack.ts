export type ActiveStackScreen =
  'ForceUpgrade' | 'BootstrapLoading' | 'Auth' | 'SetPassword' | 'Main'

export interface StackSituation {
  readonly needsForceUpgrade: boolean
  /** Nobody knows yet who is signed in, or whether this version may be used. */
  readonly isStartupLoading: boolean
  readonly isAuthenticated: boolean
  readonly needsPasswordSetup: boolean
}

/** What the whole window shows. */
export function decideActiveStackScreen(situation: StackSituation): ActiveStackScreen {
  if (situation.needsForceUpgrade) return 'ForceUpgrade'
  if (situation.isStartupLoading) return 'BootstrapLoading'
  if (!situation.isAuthenticated) return 'Auth'
  return situation.needsPasswordSetup ? 'SetPassword' : 'Main'
}

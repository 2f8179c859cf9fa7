import { type ReactNode, useEffect } from 'react'
import { startSession } from '../../services/session/session'

/** Stands once, below the database: the session begins with it. Screens read it with `useAppSession`. */
export function AuthProvider({ children }: { readonly children: ReactNode }) {
  useEffect(startSession, [])
  return children
}

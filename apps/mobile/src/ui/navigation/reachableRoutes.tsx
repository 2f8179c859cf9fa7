/*
 * Tells menus which routes lead somewhere for this user. The provider makes one predicate out of
 * the screens and the permission check and shares it through the context.
 */
import { createContext, type ReactNode, useCallback, useContext } from 'react'
import { usePermissionCheck } from '../../services/rights/rights'
import { isOpen } from '../permissions/PermissionGate'
import type { RouteTarget } from './routes'
import type { MainScreen } from './screens'

type IsReachable = (target: RouteTarget) => boolean

/**
 * Outside a provider no route counts as reachable.
 */
const ReachableRoutesContext = createContext<IsReachable>(() => false)

interface ReachableRoutesProviderProps {
  readonly screens: readonly MainScreen[]
  readonly children: ReactNode
}

export function ReachableRoutesProvider({ screens, children }: ReachableRoutesProviderProps) {
  const check = usePermissionCheck()
  const isReachable = useCallback<IsReachable>(
    ([name, params]) => {
      const screen = screens.find((one) => one.name === name)
      if (!screen?.component) return false
      // Keys worked out from the parameters go before the fixed ones. A screen with neither is
      // open to everybody, whereas `isOpen` would refuse an object without keys.
      const keys = screen.accessFor?.(params) ?? screen.access
      return !keys || isOpen(keys, check)
    },
    [screens, check],
  )
  return <ReachableRoutesContext value={isReachable}>{children}</ReachableRoutesContext>
}

/** Whether a screen is there and the user may open it: a menu shows no other way. */
export function useIsReachable(): IsReachable {
  return useContext(ReachableRoutesContext)
}

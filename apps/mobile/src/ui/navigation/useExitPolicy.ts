import { useEffect, useMemo, useRef } from 'react'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import type { PlainRouteName } from './routes'
import type { MainNavigation } from './useMainNavigation'

type ExitAction = Parameters<MainNavigation['dispatch']>[0]

/** As much of the stack of screens as leaving one takes. */
interface Leaving extends Pick<MainNavigation, 'canGoBack' | 'goBack'> {
  readonly dispatch: (action: ExitAction) => void
  readonly navigate: (name: PlainRouteName) => void
  readonly addListener: (
    event: 'beforeRemove',
    listener: (removal: {
      readonly data: { readonly action: ExitAction }
      readonly preventDefault: () => void
    }) => void,
  ) => () => void
}

interface Exit {
  /** What the user wanted when they were held back. */
  readonly action?: ExitAction | undefined
  readonly fallbackRoute?: PlainRouteName | undefined
}

interface ExitPolicy {
  /** Where to go when the screen is the first one. */
  readonly fallbackRoute?: PlainRouteName | undefined
  /** Holds the user back until it calls `continueExit`. The action is missing when the screen itself asks to leave. */
  readonly onBeforeRemove?:
    | ((continueExit: (exit?: Exit) => void, action: ExitAction | undefined) => void)
    | undefined
}

/** How a screen that was opened for a choice is left: by its own buttons, and by Back. */
export function useExitPolicy(navigation: Leaving, policy: ExitPolicy) {
  const latest = useLatestRef(policy)
  const isExiting = useRef(false)
  const exits = useMemo(() => {
    const continueExit = ({ action, fallbackRoute }: Exit = {}): void => {
      const elsewhere = fallbackRoute ?? latest.current.fallbackRoute
      isExiting.current = true
      try {
        if (action) navigation.dispatch(action)
        else if (navigation.canGoBack()) navigation.goBack()
        else if (elsewhere) navigation.navigate(elsewhere)
      } finally {
        isExiting.current = false
      }
    }
    const requestExit = (): void => {
      const { onBeforeRemove } = latest.current
      if (onBeforeRemove) onBeforeRemove(continueExit, undefined)
      else continueExit()
    }
    return { continueExit, requestExit }
  }, [navigation, latest])
  const isHeld = policy.onBeforeRemove !== undefined
  useEffect(() => {
    if (!isHeld) return
    return navigation.addListener('beforeRemove', (event) => {
      const { onBeforeRemove } = latest.current
      if (isExiting.current || !onBeforeRemove) return
      event.preventDefault()
      const { action } = event.data
      onBeforeRemove((exit) => exits.continueExit({ action, ...exit }), action)
    })
  }, [navigation, isHeld, exits, latest])
  return exits
}

/*
 * Joins one recycled list and the fields in its rows to a KeyboardAvoidanceCoordinator by way of a
 * React context. The provider tells the coordinator whether the screen is in use and where the
 * keyboard's top edge is; the list and the fields below report themselves through the functions of
 * the scope. What they report is held in the coordinator and not in React state, so a scroll or a
 * keyboard event draws nothing anew here.
 */
import {
  createContext,
  type ReactNode,
  type RefObject,
  useContext,
  useEffect,
  useMemo,
} from 'react'
import { Keyboard, type NativeScrollEvent, type NativeSyntheticEvent } from 'react-native'
import type { ListHandle } from '../listHandle'
import { KeyboardAvoidanceCoordinator, type MeasurableView } from './KeyboardAvoidanceCoordinator'
import { useIsScreenFocused } from './useIsScreenFocused'

export interface KeyboardBumpScope {
  readonly scopeId: string
  /**
   * False in the default value of the context, thus outside a provider: lists then keep their own
   * holder and fields report nothing.
   */
  readonly isActive: boolean
  readonly setActiveInput: (target: MeasurableView | null, label: string) => void
  readonly clearActiveInput: (label: string) => void
  /** Takes the place of the caller's own list holder, and fills that too. */
  readonly assignListRef: (list: ListHandle | null) => void
  readonly handleListScroll: (event: NativeSyntheticEvent<NativeScrollEvent>) => void
}

const noop = () => undefined

const KeyboardBumpContext = createContext<KeyboardBumpScope>({
  scopeId: 'none',
  isActive: false,
  setActiveInput: noop,
  clearActiveInput: noop,
  assignListRef: noop,
  handleListScroll: noop,
})

export function useFlashListKeyboardBump(): KeyboardBumpScope {
  return useContext(KeyboardBumpContext)
}

export interface FlashListKeyboardBumpProviderProps {
  readonly scopeId: string
  readonly listRef?: RefObject<ListHandle | null> | undefined
  /** Follows the focus of the screen when not given. */
  readonly enabled?: boolean | undefined
  readonly children: ReactNode
}

/** Keeps the fields in the rows of a recycled list above the keyboard. */
export function FlashListKeyboardBumpProvider({
  scopeId,
  listRef,
  enabled,
  children,
}: FlashListKeyboardBumpProviderProps) {
  const isScreenFocused = useIsScreenFocused()
  const isEnabled = enabled ?? isScreenFocused
  // A new scopeId makes a coordinator that knows no list, keyboard or field yet; the effects below
  // depend on it and run again.
  const coordinator = useMemo(() => new KeyboardAvoidanceCoordinator({ scopeId }), [scopeId])

  useEffect(() => coordinator.setEnabled(isEnabled), [coordinator, isEnabled])

  useEffect(() => {
    // An empty or absent holder is passed over, so that it can't take away a list that came
    // through assignListRef.
    if (listRef?.current) coordinator.setList(listRef.current)
  }, [coordinator, listRef])

  useEffect(() => {
    const subscriptions = [
      Keyboard.addListener('keyboardDidShow', (event) =>
        coordinator.setKeyboardTop(event.endCoordinates.screenY),
      ),
      Keyboard.addListener('keyboardDidHide', () => coordinator.setKeyboardTop(undefined)),
    ]
    return () => {
      for (const subscription of subscriptions) subscription.remove()
      // Cut at its last colon, this label is the scope's own name, which clears whichever field is
      // active and voids a measurement still under way.
      coordinator.clearActiveInput(`${coordinator.scopeId}:unmount`)
    }
  }, [coordinator])

  // Were assignListRef a new function on every render, React would call the old one with null and
  // the new one with the list each time.
  const scope = useMemo(
    (): KeyboardBumpScope => ({
      scopeId,
      isActive: true,
      setActiveInput: (target, label) => coordinator.setActiveInput(target, label),
      clearActiveInput: (label) => coordinator.clearActiveInput(label),
      assignListRef: (list) => {
        if (listRef) listRef.current = list
        coordinator.setList(list)
      },
      handleListScroll: coordinator.handleScroll,
    }),
    [coordinator, listRef, scopeId],
  )
  return <KeyboardBumpContext value={scope}>{children}</KeyboardBumpContext>
}

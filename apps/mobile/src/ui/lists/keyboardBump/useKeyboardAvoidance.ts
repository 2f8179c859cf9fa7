/** How a recycled list and the fields in its rows join the keyboard scope around them, if any. */

import { type RefObject, useCallback, useMemo, useRef } from 'react'
import type { View } from 'react-native'
import { SCROLL_EVENT_INTERVAL_MS } from '../AppFlashList'
import type { ListHandle } from '../listHandle'
import { useFlashListKeyboardBump } from './FlashListKeyboardBumpProvider'
import type { MeasurableView } from './KeyboardAvoidanceCoordinator'

/** For every list inside a scope, in place of its own holder. */
export function useKeyboardAvoidanceListProps(listRef: RefObject<ListHandle | null>) {
  const { isActive, assignListRef, handleListScroll } = useFlashListKeyboardBump()
  return useMemo(
    () =>
      isActive
        ? {
            listRef: assignListRef,
            onScroll: handleListScroll,
            scrollEventThrottle: SCROLL_EVENT_INTERVAL_MS,
          }
        : { listRef },
    [isActive, assignListRef, handleListScroll, listRef],
  )
}

export interface KeyboardAvoidanceReport {
  readonly label?: string | undefined
  readonly target?: MeasurableView | undefined
}

export function useKeyboardAvoidanceInput(
  labelPrefix: string,
  targetHolder: { readonly current: MeasurableView | null },
) {
  const { isActive, setActiveInput, clearActiveInput } = useFlashListKeyboardBump()
  return useCallback(
    (kind: 'focus' | 'blur' | 'press', options: KeyboardAvoidanceReport = {}) => {
      if (!isActive) return
      const label = options.label ?? `${labelPrefix}:${kind}`
      if (kind === 'blur') clearActiveInput(label)
      else setActiveInput(options.target ?? targetHolder.current, label)
    },
    [isActive, setActiveInput, clearActiveInput, labelPrefix, targetHolder],
  )
}

/** For a field's box. Mark that view `collapsable={false}`, or Android has nothing to measure. */
export function useKeyboardAvoidanceTarget(inputId: string) {
  const { isActive } = useFlashListKeyboardBump()
  const targetRef = useRef<View>(null)
  const report = useKeyboardAvoidanceInput(inputId, targetRef)
  return useMemo(
    () => ({
      targetRef,
      isActive,
      registerFocus: () => report('focus'),
      registerBlur: () => report('blur'),
      registerPress: () => report('press'),
    }),
    [isActive, report],
  )
}

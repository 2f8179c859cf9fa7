import { useFocusEffect } from '@react-navigation/native'
import { useCallback } from 'react'
import { consumeSelectorResults, type SelectorResult } from '../../../services/selectorResults'
import { useLatestRef } from '../../../services/tasks/useLatestRef'
import type { PlainRouteName } from '../../../ui/navigation/routes'

/** Takes what the user has picked on another screen for this one. */
export function useSelectorPicks(
  route: PlainRouteName,
  onPick: (result: SelectorResult) => void,
): void {
  const latest = useLatestRef(onPick)
  useFocusEffect(
    useCallback(() => {
      for (const result of consumeSelectorResults(route)) latest.current(result)
    }, [route, latest]),
  )
}

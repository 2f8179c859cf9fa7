import { useFocusEffect } from '@react-navigation/native'
import { type QueryKey, useQueryClient } from '@tanstack/react-query'
import { useCallback, useRef } from 'react'
import { useLatestRef } from '../../services/tasks/useLatestRef'

/** Calls back whenever the user returns to the screen; its first display doesn't count. */
export function useRefreshOnFocus(callback: () => void): void {
  const latest = useLatestRef(callback)
  const isFirstFocus = useRef(true)
  useFocusEffect(
    useCallback(() => {
      if (isFirstFocus.current) isFirstFocus.current = false
      else latest.current()
    }, [latest]),
  )
}

/** Marks what the server answered under these keys as stale whenever the user returns to the screen. */
export function useInvalidateQueriesOnFocus(keys: readonly QueryKey[]): void {
  const queries = useQueryClient()
  useRefreshOnFocus(() => {
    for (const queryKey of keys) void queries.invalidateQueries({ queryKey })
  })
}

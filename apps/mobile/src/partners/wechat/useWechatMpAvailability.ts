import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useState } from 'react'
import { useLatestTask } from '../../services/tasks/useLatestTask'
import { loadWechatMpAvailability, wechatMpAvailability } from './availability'

/** Refreshed whenever the screen has the focus. */
export function useWechatMpAvailability() {
  const task = useLatestTask()
  const [availability, setAvailability] = useState(wechatMpAvailability.peek)
  const [loading, setLoading] = useState(availability === undefined)
  const refresh = useCallback(
    async (force = false): Promise<void> => {
      const probe = task.begin()
      if (!wechatMpAvailability.peek()) setLoading(true)
      const answer = await loadWechatMpAvailability(force)
      if (!task.isCurrent(probe)) return
      setAvailability(answer)
      setLoading(false)
    },
    [task],
  )
  useFocusEffect(useCallback(() => void refresh(), [refresh]))
  return { availability, available: availability?.available ?? false, loading, refresh }
}

import { useEffect } from 'react'
import { BackHandler } from 'react-native'
import { useLatestRef } from '../../services/tasks/useLatestRef'

/** While active, Back asks the handler first; true means that it has dealt with it. The latest listener is asked first. */
export function useBackHandler(active: boolean, handler: () => boolean): void {
  const latest = useLatestRef(handler)
  useEffect(() => {
    if (!active) return
    const subscription = BackHandler.addEventListener('hardwareBackPress', () => latest.current())
    return () => subscription.remove()
  }, [active, latest])
}

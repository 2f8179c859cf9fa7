import { useCallback, useEffect, useRef } from 'react'
import { showAlert } from '../../platform/alert'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { useMainNavigation } from './useMainNavigation'

/** Asks before the screen is left with what was typed on it. The answer lets it go once everything is saved. */
export function useUnsavedChanges(hasChanges: boolean): () => void {
  const navigation = useMainNavigation()
  const latest = useLatestRef(hasChanges)
  const isFree = useRef(false)
  // A swipe takes the screen away before anybody can be asked.
  useEffect(() => navigation.setOptions({ gestureEnabled: !hasChanges }), [navigation, hasChanges])
  useEffect(
    () =>
      navigation.addListener('beforeRemove', (event) => {
        if (isFree.current || !latest.current) return
        event.preventDefault()
        void mayLeave().then((isAllowed) => {
          if (!isAllowed) return
          isFree.current = true
          navigation.dispatch(event.data.action)
        })
      }),
    [navigation, latest],
  )
  return useCallback(() => {
    isFree.current = true
  }, [])
}

async function mayLeave(): Promise<boolean> {
  const leave = { text: '放弃', style: 'destructive' } as const
  const stay = { text: '继续填写', style: 'cancel' } as const
  return (await showAlert({ title: '放弃填写的内容？', buttons: [stay, leave] })) === leave
}

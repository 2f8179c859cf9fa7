import { useCallback, useEffect, useRef } from 'react'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { askIfSure } from '../alerts/askIfSure'
import { useMainNavigation } from './useMainNavigation'
import { useReloadQuestion } from './useReloadQuestion'

/** Asks before the screen is left with what was typed on it. The answer lets it go once everything is saved. */
export function useUnsavedChanges(hasChanges: boolean): () => void {
  const navigation = useMainNavigation()
  const latest = useLatestRef(hasChanges)
  const isFree = useRef(false)
  useReloadQuestion(hasChanges)
  // A swipe takes the screen away before anybody can be asked.
  useEffect(() => navigation.setOptions({ gestureEnabled: !hasChanges }), [navigation, hasChanges])
  useEffect(
    () =>
      navigation.addListener('beforeRemove', (event) => {
        if (isFree.current || !latest.current) return
        event.preventDefault()
        void askIfSure(LEAVING).then((isSure) => {
          if (!isSure) return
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

const LEAVING = { title: '放弃填写的内容？', answer: '放弃', refusal: '继续填写' }

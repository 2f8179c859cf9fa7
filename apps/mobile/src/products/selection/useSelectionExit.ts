import type { NavigationAction } from '@react-navigation/native'
import { useEffect, useRef } from 'react'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { confirm } from '../changes'
import type { CartSelection } from './cartSelection'
import { buildExitDiscardMessage } from './items'

/** Whoever goes back without "选好了" is asked, and gets the cart back as it was. */
export function useSelectionExit(model: CartSelection, hasDraftChanges: boolean) {
  const navigation = useMainNavigation()
  const isLeaving = useRef(false)
  useEffect(() => {
    // A swipe can't be stopped halfway to ask.
    navigation.setOptions({ gestureEnabled: !hasDraftChanges })
  }, [navigation, hasDraftChanges])
  useEffect(() => {
    const leave = async (action: NavigationAction) => {
      await model.whenAdded()
      const message = buildExitDiscardMessage(
        model.getSelectionList(),
        model.entrySnapshotProductBusinessIds,
      )
      const isSure =
        !model.hasChanges() || (await confirm({ title: '放弃本次选款？', message, answer: '放弃' }))
      if (!isSure || isLeaving.current) return
      isLeaving.current = true
      await model.rollback()
      navigation.dispatch(action)
    }
    return navigation.addListener('beforeRemove', (event) => {
      if (isLeaving.current || !model.hasChanges()) return
      event.preventDefault()
      void leave(event.data.action)
    })
  }, [navigation, model])
  return {
    /** With what is selected. */
    leave: async () => {
      if (isLeaving.current) return
      isLeaving.current = true
      await model.whenAdded()
      navigation.goBack()
    },
  }
}

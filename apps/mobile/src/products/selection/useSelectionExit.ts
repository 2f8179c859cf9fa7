import type { NavigationAction } from '@react-navigation/native'
import { useEffect, useRef } from 'react'
import type { InlineEditController } from '../../cart/ui/edit/inlineEdits'
import { askIfSure } from '../../ui/alerts/askIfSure'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import type { CartSelection } from './cartSelection'
import { buildExitDiscardMessage } from './items'

/** Whoever goes back without "选好了" is asked, and gets the cart back as it was. */
export function useSelectionExit(
  model: CartSelection,
  hasDraftChanges: boolean,
  { finalizeAllEditors }: Pick<InlineEditController, 'finalizeAllEditors'>,
) {
  const navigation = useMainNavigation()
  const stage = useRef<'open' | 'asking' | 'leaving'>('open')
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
        !model.hasChanges() ||
        (await askIfSure({ title: '放弃本次选款？', message, answer: '放弃' }))
      stage.current = isSure ? 'leaving' : 'open'
      if (!isSure) return
      await model.rollback()
      navigation.dispatch(action)
    }
    return navigation.addListener('beforeRemove', (event) => {
      // What is typed would otherwise reach the cart when the fields go, after it has been given back.
      finalizeAllEditors()
      if (stage.current === 'leaving' || !model.hasChanges()) return
      event.preventDefault()
      if (stage.current === 'asking') return
      stage.current = 'asking'
      void leave(event.data.action)
    })
  }, [navigation, model, finalizeAllEditors])
  return {
    /** With what is selected. */
    leave: async () => {
      if (stage.current !== 'open') return
      stage.current = 'leaving'
      await model.whenAdded()
      navigation.goBack()
    },
  }
}

import { type ReactNode, useCallback, useLayoutEffect } from 'react'
import { useLatestRef } from '../../../services/tasks/useLatestRef'
import { HeaderDangerActionButton } from '../../../ui/header/HeaderDangerActionButton'
import { useDetailPresentation } from '../../../ui/layout/DetailPresentationProvider'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'

export interface HeaderDangerAction {
  readonly visible: boolean
  readonly onPress: () => void
  readonly testID: string
}

/**
 * Voids the document that the page shows: from the title bar. A page that stands beside a list has none, and gets
 * the button to place it itself.
 */
export function useHeaderDangerAction({ visible, onPress, testID }: HeaderDangerAction): ReactNode {
  const navigation = useMainNavigation()
  const isPane = useDetailPresentation() === 'pane'
  const latest = useLatestRef(onPress)
  const press = useCallback(() => latest.current(), [latest])
  useLayoutEffect(() => {
    if (isPane) return
    navigation.setOptions({
      headerRight: () =>
        visible ? <HeaderDangerActionButton testID={testID} onPress={press} /> : null,
    })
  }, [isPane, navigation, press, testID, visible])
  if (!isPane || !visible) return null
  return <HeaderDangerActionButton testID={testID} onPress={press} style={{ marginRight: 0 }} />
}

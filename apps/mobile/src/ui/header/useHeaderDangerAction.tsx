import { type ReactNode, useCallback, useLayoutEffect } from 'react'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { useDetailPresentation } from '../layout/DetailPresentationProvider'
import { useMainNavigation } from '../navigation/useMainNavigation'
import {
  HeaderDangerActionButton,
  type HeaderDangerActionButtonProps,
} from './HeaderDangerActionButton'

export interface HeaderDangerAction
  extends Pick<HeaderDangerActionButtonProps, 'icon' | 'onPress'> {
  readonly visible: boolean
  readonly testID: string
}

/**
 * Voids or deletes what the page shows: from the title bar. A page that stands beside a list has none, and gets the
 * button to place it itself.
 */
export function useHeaderDangerAction({
  visible,
  icon,
  onPress,
  testID,
}: HeaderDangerAction): ReactNode {
  const navigation = useMainNavigation()
  const isPane = useDetailPresentation() === 'pane'
  const latest = useLatestRef(onPress)
  const press = useCallback(() => latest.current(), [latest])
  useLayoutEffect(() => {
    if (isPane) return
    navigation.setOptions({
      headerRight: () =>
        visible ? <HeaderDangerActionButton icon={icon} testID={testID} onPress={press} /> : null,
    })
  }, [isPane, navigation, press, icon, testID, visible])
  if (!isPane || !visible) return null
  return (
    <HeaderDangerActionButton
      icon={icon}
      testID={testID}
      onPress={press}
      style={{ marginRight: 0 }}
    />
  )
}

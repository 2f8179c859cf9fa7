import { useLayoutEffect } from 'react'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { useMainNavigation } from '../navigation/useMainNavigation'
import { HeaderActionTextButton } from './HeaderActionTextButton'

/** The one thing that can be done from the header of this screen; without a label nothing. */
export function useHeaderAction(
  label: string | undefined,
  onPress: () => void,
  { isDisabled = false }: { readonly isDisabled?: boolean } = {},
): void {
  const navigation = useMainNavigation()
  const latest = useLatestRef(onPress)
  useLayoutEffect(() => {
    navigation.setOptions({
      headerRight: () =>
        label && (
          <HeaderActionTextButton
            label={label}
            disabled={isDisabled}
            onPress={() => latest.current()}
          />
        ),
    })
  }, [navigation, label, isDisabled, latest])
}

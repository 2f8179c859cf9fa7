import { Activity, type PropsWithChildren } from 'react'
import { useIsScreenFocused } from './keyboardBump/useIsScreenFocused'

/**
 * Browsers take covered screens out of the page. A list that went on there would measure its rows as nothing, and
 * begin at its top when the user comes back.
 */
export function PausedBelow({ children }: PropsWithChildren) {
  return <Activity mode={useIsScreenFocused() ? 'visible' : 'hidden'}>{children}</Activity>
}

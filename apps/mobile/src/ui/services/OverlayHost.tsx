import { type ReactNode, useSyncExternalStore } from 'react'
import { Portal } from 'react-native-paper'
import { openOverlays } from './openOverlays'
import { ScreenLayer } from './overlayLayers'

/**
 * Overlays are drawn here, above the children. It stands inside the navigation container, around its screens,
 * so that toasts and the voice button, which stand outside, stay visible and usable above a dialog.
 */
export function OverlayHost({ children }: { readonly children: ReactNode }) {
  const isCovered = useSyncExternalStore(openOverlays.subscribe, openOverlays.isAnyOpen)
  return (
    <Portal.Host>
      <ScreenLayer isCovered={isCovered}>{children}</ScreenLayer>
    </Portal.Host>
  )
}

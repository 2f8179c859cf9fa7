import { NavigationContext, NavigationRouteContext } from '@react-navigation/native'
import { type ReactNode, useContext, useEffect, useRef, useSyncExternalStore } from 'react'
import { Portal } from 'react-native-paper'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { type Overlay, openOverlays } from './openOverlays'
import { OverlayLayer, type OverlayLayerProps } from './overlayLayers'
import { useBackHandler } from './useBackHandler'

export interface AppOverlayModalProps {
  readonly visible: boolean
  /** Back, Escape and the reader's closing gesture. The overlay keeps them from the screen in every case. */
  readonly onRequestClose?: (() => void) | undefined
  /** For one that only tells something: goods that are scanned close it. */
  readonly givesWay?: boolean | undefined
  readonly onDidHide?: (() => void) | undefined
  readonly animationType?: OverlayLayerProps['animationType'] | undefined
  readonly children: ReactNode
}

/**
 * Covers the screen with its children. They are drawn where the `OverlayHost` stands: of the screen's contexts
 * they have only its navigation and route, everything else goes in as properties.
 */
export function AppOverlayModal({
  visible,
  onRequestClose,
  givesWay = false,
  onDidHide,
  animationType = 'fade',
  children,
}: AppOverlayModalProps) {
  const navigation = useContext(NavigationContext)
  const route = useContext(NavigationRouteContext)
  const isCovered = useOverlay(visible, useLatestRef(givesWay ? onRequestClose : undefined))
  useDidHide(visible, onDidHide)
  useBackHandler(visible, () => {
    onRequestClose?.()
    return true
  })
  if (!visible) return null
  return (
    <Portal>
      <NavigationContext value={navigation}>
        <NavigationRouteContext value={route}>
          <OverlayLayer
            isCovered={isCovered}
            animationType={animationType}
            onRequestClose={onRequestClose}
          >
            {children}
          </OverlayLayer>
        </NavigationRouteContext>
      </NavigationContext>
    </Portal>
  )
}

/** Whether another overlay lies above this one. */
function useOverlay(visible: boolean, overlay: Overlay): boolean {
  useEffect(() => (visible ? openOverlays.add(overlay) : undefined), [overlay, visible])
  return useSyncExternalStore(openOverlays.subscribe, () => openOverlays.isCovered(overlay))
}

function useDidHide(visible: boolean, onDidHide: (() => void) | undefined): void {
  const latest = useLatestRef(onDidHide)
  const wasVisible = useRef(visible)
  useEffect(() => {
    if (wasVisible.current && !visible) latest.current?.()
    wasVisible.current = visible
  }, [latest, visible])
}

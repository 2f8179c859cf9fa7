/*
 * Puts the gallery's children into a chosen situation of user, network and phone. The flags reach
 * the children by context, except for the text size, which is set on the whole document.
 * OverlayHost sits inside the other providers, so what it renders gets the same rights, network
 * state and insets as the page.
 */
import type { ReactNode } from 'react'
import { RightsProvider } from '../../services/rights/rights'
import { ContentDensityDebugOverlay } from '../density/ContentDensityDebugOverlay'
import { ENABLE_CONTENT_DENSITY_DEBUG_OVERLAY } from '../density/textStyleProbe'
import { OverlayHost } from '../services/OverlayHost'
import { SystemButtons } from './SystemButtons'
import { GalleryOfflineContext } from './useGalleryOffline'
import { useTextSize } from './useTextSize'

export const ORDINARY = {
  hasRights: true,
  isOffline: false,
  hasLargeText: false,
  hasSystemButtons: false,
}

/**
 * Each name must be a key of ORDINARY; as const keeps the names as literal types, so they can
 * index that object.
 */
export const SWITCHES = [
  { label: '权限', name: 'hasRights' },
  { label: '离线', name: 'isOffline' },
  { label: '大字', name: 'hasLargeText' },
  { label: '系统按键', name: 'hasSystemButtons' },
] as const

/** What the controls find around them: the user, the network, the phone. */
export function Situation(props: typeof ORDINARY & { readonly children: ReactNode }) {
  const { hasRights, isOffline, hasLargeText, hasSystemButtons, children } = props
  useTextSize(hasLargeText ? 1.2 : 1)
  return (
    <RightsProvider permissions={hasRights ? ALL : NONE} isSuperAdmin={hasRights}>
      <GalleryOfflineContext value={isOffline}>
        <SystemButtons isShown={hasSystemButtons}>
          <OverlayHost>{children}</OverlayHost>
          {ENABLE_CONTENT_DENSITY_DEBUG_OVERLAY && <ContentDensityDebugOverlay />}
        </SystemButtons>
      </GalleryOfflineContext>
    </RightsProvider>
  )
}

/**
 * Both lists live outside the component, so the provider gets the same array on each render and
 * not a fresh one.
 */
const ALL = ['*']
const NONE: readonly string[] = []

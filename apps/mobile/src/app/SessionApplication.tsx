/*
 * Puts together everything that runs once the session is known: rights around it all, then the
 * coordinators, the navigation, and the hosts that lie over the screens. The rights come from the
 * session's user, so a change of user reaches every component inside through the provider. Hosts
 * placed after the navigation container are its siblings, which keeps them mounted while routes
 * change.
 */
import { DefaultTheme, NavigationContainer } from '@react-navigation/native'
import { CameraHost } from '../ocr/scan/CameraHost'
import { getCurrentShopPermissions } from '../services/rights/currentShop'
import { RightsProvider } from '../services/rights/rights'
import { useAppSession } from '../services/session/useAppSession'
import { navigationRef } from '../ui/navigation/navigationRef'
import { OverlayHost } from '../ui/services/OverlayHost'
import { Colors } from '../ui/tokens'
import { VoiceRecordingProvider } from '../voice/VoiceRecordingProvider'
import { PasswordDialog } from './account/PasswordDialog'
import { ClockWarning } from './ClockWarning'
import { InvitationsDialog } from './invitations/InvitationsDialog'
import { RootNavigator } from './navigation/RootNavigator'
import { logRouteChange } from './navigation/routeLog'
import { useBrowserBack } from './navigation/useBrowserBack'
import { GlobalImagePreviewHost } from './overlays/GlobalImagePreviewHost'
import { GlobalTransientToast } from './overlays/GlobalTransientToast'
import { AutoSyncScheduler } from './session/AutoSyncScheduler'
import { PostLoginSyncOverlay } from './session/PostLoginSyncOverlay'
import { JPushSyncCoordinator } from './sync/JPushSyncCoordinator'
import { AppVersionBootstrapCheck } from './version/AppVersionBootstrapCheck'
import { SuggestedUpgradePrompt } from './version/SuggestedUpgradePrompt'
import { VersionGateSyncCoordinator } from './version/VersionGateSyncCoordinator'

/** The screens of whoever is signed in, or nobody, with what works beside them and lies above them. */
export function SessionApplication() {
  // The user may be absent; super admin then falls back to false, and the empty user id keeps the
  // invitations dialog unmounted.
  const { user, userId } = useAppSession()
  useBrowserBack()
  // Keying the invitations dialog by user id remounts it when another user signs in, so no state
  // of the previous user carries over.
  return (
    <RightsProvider
      permissions={getCurrentShopPermissions(user)}
      isSuperAdmin={user?.isSuperAdmin ?? false}
    >
      <AppVersionBootstrapCheck />
      <VersionGateSyncCoordinator />
      <JPushSyncCoordinator />
      <SuggestedUpgradePrompt />
      <ClockWarning />
      <AutoSyncScheduler />
      <NavigationContainer
        ref={navigationRef}
        theme={NAVIGATION_THEME}
        documentTitle={{ formatter: formatDocumentTitle }}
        onStateChange={logRouteChange}
      >
        <OverlayHost>
          <RootNavigator />
        </OverlayHost>
      </NavigationContainer>
      <GlobalImagePreviewHost />
      <CameraHost />
      <VoiceRecordingProvider />
      <GlobalTransientToast />
      {userId !== '' && <InvitationsDialog key={userId} />}
      <PasswordDialog />
      <PostLoginSyncOverlay />
    </RightsProvider>
  )
}

/**
 * Kept outside the component so that each render passes the same object. The default theme is
 * spread first to supply what isn't overridden.
 */
const NAVIGATION_THEME = {
  ...DefaultTheme,
  colors: {
    ...DefaultTheme.colors,
    primary: Colors.primary.main,
    background: Colors.background.tertiary,
    card: Colors.background.primary,
    text: Colors.text.primary,
    border: Colors.border.light,
  },
}

function formatDocumentTitle(options?: { readonly title?: string | undefined }): string {
  // A screen titled 库存 gives "库存 · 澄序"; a missing or blank title gives the name alone.
  return options?.title ? `${options.title} · 澄序` : '澄序'
}

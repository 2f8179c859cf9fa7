/** Navigation for code outside screens. While no screens are shown, it does nothing. */

import { createNavigationContainerRef } from '@react-navigation/native'
import type { RouteName, RouteParams, RouteTarget } from './routes'

export const navigationRef = createNavigationContainerRef<RouteParams>()

export function navigate(...target: RouteTarget): void {
  if (navigationRef.isReady()) navigationRef.navigate<RouteName>(...target)
}

export function goBack(): void {
  if (navigationRef.isReady() && navigationRef.canGoBack()) navigationRef.goBack()
}

import { createLogger } from '../../log/logger'
import { navigationRef } from '../../ui/navigation/navigationRef'

const logger = createLogger('App')
let loggedKey: string | undefined

/** Writes down each screen that the user comes to. Of what it was opened with only the names: the rest is business. */
export function logRouteChange(): void {
  const route = navigationRef.getCurrentRoute()
  if (!route || route.key === loggedKey) return
  loggedKey = route.key
  logger.info(`RouteChanged: [${route.name}]`, { params: Object.keys(route.params ?? {}) })
}

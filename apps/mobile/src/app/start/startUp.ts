import { connectCarts } from '../../cart/ui/stores/connectCarts'
import { keepListFilters } from '../../documents/data/filters/useListFilters'
import { connectPictures } from '../../documents/data/media/connectPictures'
import { createLogger } from '../../log/logger'
import { keyValue } from '../../platform/keyValue'
import { getRuntimeConfig, prepareRuntimeConfig } from '../../services/config/runtimeConfig'
import { watchServerReachability } from '../../services/network/reachability'
import { provideSideEffectHandlers } from '../../services/network/sideEffects'
import { SecurityWipeService } from '../../services/session/session'
import { handleApiGateForceUpgrade } from '../version/refusedVersion'
import { connectCamera } from './connectCamera'

const logger = createLogger('App')

/** What the first screen already relies on. Fails when nobody says which server this application belongs to. */
export async function startUp(): Promise<void> {
  await prepareRuntimeConfig()
  const { appVersion, environment } = getRuntimeConfig()
  logger.info('应用启动', { appVersion, environment })
  watchServerReachability()
  connectCarts()
  connectPictures()
  connectCamera()
  keepListFilters(keyValue)
  provideSideEffectHandlers({
    securityWipe: SecurityWipeService.run,
    forceUpgrade: handleApiGateForceUpgrade,
  })
}

import { connectCarts } from '../../cart/ui/stores/connectCarts'
import { connectPictures } from '../../documents/data/media/connectPictures'
import { createLogger } from '../../log/logger'
import { getRuntimeConfig, prepareRuntimeConfig } from '../../services/config/runtimeConfig'
import { watchServerReachability } from '../../services/network/reachability'
import { provideSideEffectHandlers } from '../../services/network/sideEffects'
import { SecurityWipeService } from '../../services/session/session'
import { handleApiGateForceUpgrade } from '../version/refusedVersion'

const logger = createLogger('App')

/** What the first screen already relies on. Fails when nobody says which server this application belongs to. */
export async function startUp(): Promise<void> {
  await prepareRuntimeConfig()
  const { appVersion, environment } = getRuntimeConfig()
  logger.info('应用启动', { appVersion, environment })
  watchServerReachability()
  connectCarts()
  connectPictures()
  provideSideEffectHandlers({
    securityWipe: SecurityWipeService.run,
    forceUpgrade: handleApiGateForceUpgrade,
  })
}

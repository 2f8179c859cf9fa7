import { connectCarts } from '../../cart/ui/stores/connectCarts'
import { LogCollector } from '../../log/logCollector'
import { createLogger } from '../../log/logger'
import { connectPictures } from '../../media/connectPictures'
import { readDeviceFacts } from '../../platform/deviceFacts'
import { keyValue } from '../../platform/keyValue'
import { devicePrinterPorts } from '../../platform/printer/ports'
import { providePrinterPorts } from '../../printing/link/ports'
import { restorePrinters } from '../../printing/store'
import { keepListFilters } from '../../screenData/filters/useListFilters'
import { getRuntimeConfig, prepareRuntimeConfig } from '../../services/config/runtimeConfig'
import { watchServerReachability } from '../../services/network/reachability'
import { provideSideEffectHandlers } from '../../services/network/sideEffects'
import {
  formatExportDeviceInfoText,
  getExportDeviceDetails,
} from '../../services/runLog/deviceDetails'
import { SecurityWipeService } from '../../services/session/session'
import { confirmPermissionPurpose } from '../../ui/permissions/permissionDialogs'
import { connectVoice } from '../../voice/connectVoice'
import { fetchMainNavigatorOfUser } from '../navigation/mainCode'
import { updateClient } from '../ota/updateClient'
import { handleApiGateForceUpgrade } from '../version/refusedVersion'
import { connectCamera } from './connectCamera'

const logger = createLogger('App')

/** What the first screen already relies on. Fails when nobody says which server this application belongs to. */
export async function startUp(): Promise<void> {
  void fetchMainNavigatorOfUser()
  await prepareRuntimeConfig()
  const { appVersion, environment } = getRuntimeConfig()
  LogCollector.headWith(() =>
    formatExportDeviceInfoText(getExportDeviceDetails(readDeviceFacts(), updateClient.bundleId)),
  )
  logger.info('应用启动', { appVersion, environment })
  watchServerReachability()
  connectCarts()
  connectPictures()
  connectCamera()
  connectVoice()
  keepListFilters(keyValue)
  providePrinterPorts({ ...devicePrinterPorts, confirmPermissionPurpose })
  await restorePrinters(keyValue)
  provideSideEffectHandlers({
    securityWipe: SecurityWipeService.run,
    forceUpgrade: handleApiGateForceUpgrade,
  })
}

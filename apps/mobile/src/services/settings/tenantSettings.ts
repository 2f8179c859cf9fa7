/** All settings of a business that this device keeps: restored, entered and loaded together. */

import { REQUEST_HEADERS } from '@corvane/shared/records'
import { createLogger } from '../../log/logger'
import type { KeyValueStore } from '../../platform/keyValue'
import type { SessionUser } from '../session/credentials'
import { loadSetting } from './exchangeSetting'
import { printSettings } from './printSettings'
import { pricingScope, purchasePricing } from './purchasePricing'
import { enterSpecAxisLabels, specAxisLabels } from './specAxisLabels'
import { hangtagCapture, packUnit } from './switches'
import { systemApiClient } from './systemApi'

type SettingsUser = Pick<SessionUser, 'tenantId' | 'shopId' | 'token'>

const logger = createLogger('TenantSettings')

/** Before the first screen, so that it begins with the shop's own words and prices. */
export async function restoreTenantSettings(
  storage: Pick<KeyValueStore, 'get' | 'set'>,
): Promise<void> {
  const settings = [specAxisLabels, purchasePricing, hangtagCapture, packUnit, printSettings]
  // The settings are read side by side. If one fails, the others still finish, though this may
  // return before they do. The failed one never gets its storage, so what it keeps later lasts
  // only until the application ends.
  await Promise.all(settings.map((setting) => setting.restore(storage))).catch((error: unknown) =>
    logger.warn('Kept settings could not be read', error),
  )
}

/**
 * Without a user each setting shows its defaults again. It may run before or after restoring, as
 * both end by showing the entered scope.
 */
export function enterTenantSettings(user: SettingsUser | undefined): void {
  enterSpecAxisLabels(user?.tenantId)
  hangtagCapture.enter(user?.tenantId)
  packUnit.enter(user?.tenantId)
  printSettings.enter(user?.tenantId)
  // Prices go by shop, so this one has to be entered again when only the shop changes.
  purchasePricing.enter(user && pricingScope(user.tenantId, user.shopId))
}

/** Never fails: without an answer the device goes on with what it knows. */
export async function loadTenantSettings({ tenantId, shopId, token }: SettingsUser): Promise<void> {
  // Fixed here together with the scopes, so that an answer is kept for the business and shop it
  // was asked for, even when somebody else has been entered meanwhile.
  const origin = { sessionToken: token, headers: { [REQUEST_HEADERS.shopId]: shopId } }
  const ofTenant = { scope: tenantId, origin }
  const ofShop = { scope: pricingScope(tenantId, shopId), origin }
  const api = systemApiClient
  const loads = [
    loadSetting({ setting: specAxisLabels, endpoint: api.specAxisLabels, ...ofTenant }),
    loadSetting({ setting: hangtagCapture, endpoint: api.hangtagCapture, ...ofTenant }),
    loadSetting({ setting: packUnit, endpoint: api.packUnit, ...ofTenant }),
    loadSetting({ setting: printSettings, endpoint: api.printSettings, ...ofTenant }),
    loadSetting({ setting: purchasePricing, endpoint: api.purchasePricing, ...ofShop }),
  ]
  // allSettled waits for every load and never rejects, so one failing setting doesn't hold back
  // the others.
  for (const load of await Promise.allSettled(loads)) {
    if (load.status === 'rejected') logger.debug('A setting could not be loaded', load.reason)
  }
}

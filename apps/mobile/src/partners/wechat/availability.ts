import { getSessionUser } from '../../services/session/authState'
import { registerSessionCache } from '../../services/session/sessionCaches'
import { systemApiClient } from '../../services/settings/systemApi'
import { createAvailabilityCache } from './availabilityCache'

/** Whether the business has a mini-program, for all screens that want to know. */
export const wechatMpAvailability = createAvailabilityCache(
  () => systemApiClient.getWechatMpAvailability(),
  () => getSessionUser()?.tenantId ?? '',
)
registerSessionCache(wechatMpAvailability.clear)

export const loadWechatMpAvailability = wechatMpAvailability.load

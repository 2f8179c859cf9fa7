import {
  AFTER_FIRST_UNLOCK_THIS_DEVICE_ONLY,
  deleteItemAsync,
  getItemAsync,
  setItemAsync,
} from 'expo-secure-store'
import { type DeviceSecrets, inCallOrder } from './deviceSecretsRules'

/**
 * The system's own store for secrets. Texts go in whole: the limit of 2 KB that guides name belongs to
 * versions of iOS older than those the application runs on. A text that is refused rejects the call.
 */
export const deviceSecrets: DeviceSecrets = inCallOrder({
  get: (name) => getItemAsync(name),
  set: async (name, text) => {
    // Readable while the phone is locked, since synchronising goes on; never copied to another phone.
    await setItemAsync(name, text, { keychainAccessible: AFTER_FIRST_UNLOCK_THIS_DEVICE_ONLY })
    return true
  },
  remove: (name) => deleteItemAsync(name),
})

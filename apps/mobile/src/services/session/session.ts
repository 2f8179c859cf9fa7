/** The session of the running application: its actions, and what begins with its start. */

import { getDatabase } from '../../database/instance'
import { createLogger } from '../../log/logger'
import { showAlert } from '../../platform/alert'
import { files } from '../../platform/files'
import { keyValue } from '../../platform/keyValue'
import { watchDatabaseFile } from '../../platform/sqlite/lostFile'
import { useImagePreviewStore } from '../imagePreview/imagePreviewStore'
import { clearSelectorResults } from '../selectorResults'
import { enterTenantSettings, restoreTenantSettings } from '../settings/tenantSettings'
import { useSyncStore, whenIdle } from '../sync/requests/syncStore'
import { api, type PasswordReset } from './authApi'
import { authEvents } from './authEvents'
import { useAuthStore } from './authState'
import { setInitialPassword } from './firstPassword'
import { resumeFirstSync } from './firstSync'
import { leaveLostFile } from './lostDatabaseFile'
import { restoreSession } from './restoreSession'
import { registerSessionCache } from './sessionCaches'
import type { SessionNeeds } from './sessionNeeds'
import { refreshUserProfile, updateUserLocally } from './sessionUser'
import { changePassword, login, loginWithSms, registerWithSms, resetPassword } from './signIn'
import {
  deleteAccount,
  finishInterruptedWipe,
  type LogoutOptions,
  logout,
  wipeRevokedAccess,
} from './signOut'
import { sendSmsCode } from './smsCode'
import { switchShop } from './switchShop'
import { offerWorkSetAside as offerWorkSetAsideWith } from './workSetAside/offerWorkSetAside'
import { readWorkSetAside } from './workSetAside/workSetAside'

const { requestSync, haltSync, reinitializeSync } = useSyncStore.getState()

/**
 * The one set of dependencies that all actions below share. Tests call the same functions with
 * needs of their own.
 */
const needs: SessionNeeds = {
  api,
  sync: {
    requestSync,
    haltSync,
    reinitializeSync,
    whenIdle,
    // Read from the store at each call, because the value changes while the application runs. The
    // functions above are taken once, at load.
    hasEverSynced: () => useSyncStore.getState().hasEverSynced,
  },
  keyValue,
  showAlert,
  getDatabase,
  removeFiles: files.removeAll,
}

const logger = createLogger('AuthProvider')

// Both are registered when the module loads, so they are in place before any sign-out or wipe
// clears the caches.
registerSessionCache(clearSelectorResults)
registerSessionCache(useImagePreviewStore.getState().closePreview)

/** What screens may do with the session. */
export const sessionActions = {
  login: (username: string, password: string) => login(needs, username, password),
  loginWithSms: (phone: string, code: string) => loginWithSms(needs, phone, code),
  registerWithSms: (phone: string, code: string, inviterPhone?: string) =>
    registerWithSms(needs, { phone, code, inviterPhone }),
  sendSmsCode: (phone: string, purpose: 'login' | 'register') => sendSmsCode(needs, phone, purpose),
  resetPassword: (reset: PasswordReset) => resetPassword(needs, reset),
  changePassword: (reset: PasswordReset) => changePassword(needs, reset),
  setInitialPassword: (password: string) => setInitialPassword(needs, password),
  logout: (options?: LogoutOptions) => logout(needs, options),
  deleteAccount: () => deleteAccount(needs),
  switchShop: (shopId: string) => switchShop(needs, shopId),
  refreshUserProfile: () => refreshUserProfile(needs),
  updateUserLocally,
}

/** Once the device has the records of the business, and again in each shop. */
export const offerWorkSetAside = () => offerWorkSetAsideWith(needs)

/** For the network, when the server says that the account is gone. */
export const SecurityWipeService = {
  // A wipe that fails rejects here too, so the caller has to handle that.
  run: (reason: string) => wipeRevokedAccess(needs, reason),
}

/** Brings back who was signed in, and follows what the server says about it. The answer ends that. */
export function startSession(): () => void {
  const stops = [
    // Before the screens hear of a user or a shop: they begin with its own words and prices.
    useAuthStore.subscribe(({ user }, before) => {
      // Compared by reference: other changes of the auth state, such as the end of bootstrapping,
      // don't enter the settings again.
      if (user !== before.user) enterTenantSettings(user)
    }),
    authEvents.on('sessionExpired', () => {
      // Neither the logout nor the alert is awaited, so the user is told at once, however long the
      // logout takes.
      void sessionActions.logout({ mode: 'forced' })
      void showAlert({ title: '登录已失效', message: '请重新登录。数据仍在这台设备上。' })
    }),
    authEvents.on('accessRevoked', () => {
      void sessionActions.logout({ mode: 'access_revoked' })
      void tellOfRevokedAccess()
    }),
    watchDatabaseFile((file) => void leaveLostFile(needs, file)),
  ]
  // Started after the listeners are in place: begin may itself emit accessRevoked, and the user it
  // restores has to reach enterTenantSettings.
  void begin()
  // Ends the listening only. A begin that is still running goes on to its end.
  return () => {
    for (const stop of stops) stop()
  }
}

async function begin(): Promise<void> {
  // Comes before the session is restored, because setting the user makes the listener enter that
  // user's settings.
  await restoreTenantSettings(keyValue)
  try {
    // True means that a wipe was left over and is now done. The event then tells the user just as
    // if access had been revoked while the application was running.
    if (await finishInterruptedWipe(needs)) authEvents.emit('accessRevoked')
  } catch (error) {
    // A wipe that fails again is only logged, and the start goes on.
    logger.error('An interrupted security wipe could not be finished', error)
  }
  // Restoring is handed over as a function, so it does not begin before resumeFirstSync calls it.
  await resumeFirstSync(needs, () => restoreSession(needs))
}

async function tellOfRevokedAccess(): Promise<void> {
  const left = await readWorkSetAside(getDatabase()).catch(() => [])
  // A single piece of work set aside is enough for the hint that a manager can upload it; an empty
  // list leaves the hint out.
  const advice = left.length > 0 ? '\n还没有上传的内容留在这台设备上，店长登录后可以上传。' : ''
  await showAlert({ title: '账号已停用', message: `请联系店铺管理员。${advice}` })
}

/** Where device and server meet, relative to the server's address. */

import { APP_VERSION_POLICY_API_PATH } from './settings/appVersion'

/** What a device says of itself and its shop with each request. */
export const REQUEST_HEADERS = {
  shopId: 'x-shop-id',
  appPlatform: 'x-app-platform',
  appVersion: 'x-app-version',
  appVersionCode: 'x-app-version-code',
  appEnv: 'x-app-env',
} as const

/** Where a page hears from its server what a phone knows from its host. */
export const RUNTIME_CONFIG_PATH = '/runtime-config.json'

/** What the paths of an area begin with, and those of the synchronisation. */
export const API_ENDPOINTS = {
  AUTH: '/api/auth',
  SYNC: { PULL: '/api/sync/pull', PUSH: '/api/sync/push' },
  NEW_ARRIVALS: '/api/new-arrivals',
  MEDIA: '/api/media',
} as const

const { AUTH, SYNC, NEW_ARRIVALS, MEDIA } = API_ENDPOINTS
const SYSTEM = '/api/system'

/** By area and name. */
export const ENDPOINTS = {
  auth: {
    login: `${AUTH}/login`,
    sendSmsCode: `${AUTH}/sms/send`,
    smsLogin: `${AUTH}/sms/login`,
    smsRegister: `${AUTH}/sms/register`,
    setInitialPassword: `${AUTH}/set-password`,
    resetPassword: `${AUTH}/reset-password`,
    sessionStatus: `${AUTH}/session/status`,
    logout: `${AUTH}/logout`,
    deleteAccount: `${AUTH}/account`,
    profile: `${AUTH}/profile`,
    invitations: `${AUTH}/invitations`,
  },
  sync: { pull: SYNC.PULL, push: SYNC.PUSH },
  system: {
    staff: `${SYSTEM}/staff`,
    roles: `${SYSTEM}/roles`,
    permissions: `${SYSTEM}/permissions`,
    shops: `${SYSTEM}/shops`,
    printSettings: `${SYSTEM}/print-settings`,
    purchasePricingSettings: `${SYSTEM}/purchase-pricing-settings`,
    hangtagCaptureSettings: `${SYSTEM}/hangtag-capture-settings`,
    packUnitSettings: `${SYSTEM}/pack-unit-settings`,
    newArrivalsHomeSettings: `${SYSTEM}/new-arrivals-home-settings`,
    specAxisLabelsSettings: `${SYSTEM}/spec-axis-labels-settings`,
    invitations: `${SYSTEM}/invitations`,
    appVersionPolicy: `/api${APP_VERSION_POLICY_API_PATH}`,
    wechatMpAvailability: `${SYSTEM}/wechat-mp/availability`,
    wechatMpCustomers: `${SYSTEM}/wechat-mp/customers`,
  },
  ai: { chat: '/api/ai/chat' },
  ocr: { recognize: '/api/ocr/recognize', readerFiles: '/api/ocr/reader' },
  hints: { root: '/api/hints' },
  newArrivals: {
    root: NEW_ARRIVALS,
    feed: `${NEW_ARRIVALS}/feed`,
    tenantSettings: `${NEW_ARRIVALS}/tenant-settings`,
  },
  media: {
    root: MEDIA,
    uploadSessions: `${MEDIA}/upload-sessions`,
    accessUrls: `${MEDIA}/access-urls`,
    batchAccessUrls: `${MEDIA}/access-urls/batch`,
  },
  customerStatements: { root: '/api/customer-statements' },
  customerOrders: { root: '/api/customer-orders' },
  documentTickets: { root: '/api/document-tickets' },
} as const

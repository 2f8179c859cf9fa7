import type { SyncPullReason } from '@corvane/shared/sync'

/**
 * For how many milliseconds after a synchronisation began a further request for this reason needs none of its
 * own. Zero: something has changed, here or on another device, and waits to be moved.
 */
export const SYNC_THROTTLE_MS: Readonly<Record<SyncPullReason, number>> = {
  manual: 2_000,
  interval: 10_000,
  app_resume: 10_000,
  network_reconnect: 10_000,
  post_login: 0,
  post_register: 0,
  post_sms_login: 0,
  post_startup: 3_000,
  post_shop_switch: 3_000,
  shop_management: 3_000,
  document_center_refresh: 3_000,
  post_write: 0,
  pre_create_check: 0,
  peer_write: 0,
}

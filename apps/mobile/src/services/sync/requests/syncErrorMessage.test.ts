/*
 * Pins which sentence the user reads for each kind of failure, given as an error, as text or not
 * at all.
 */
import { expect, it } from 'vitest'
import { localizeSyncErrorMessage } from './syncErrorMessage'

const GENERIC = '同步失败，请稍后重试'

// A conflict without the rollback text gets the general sentence. Length decides too: 40
// characters pass unchanged, 41 do not.
it.each([
  [new Error('设备离线'), '设备离线'],
  ['Server push failed: 客户 已存在', '服务器拒绝了本次同步请求，请检查数据后重试。'],
  ['Post-pull phase failed: x', '同步后财务数据尚未完全对齐，请稍后重试同步。'],
  [
    'Sync failed: 1 conflict. Server transaction rolled back',
    '检测到同步冲突，服务器已回滚本次同步。请稍后重试。',
  ],
  ['Sync failed: 1 conflict', GENERIC],
  ['Network request failed', '网络不太稳定，请检查网络后重试'],
  ['Request timeout', '请求超时，请稍后重试'],
  ['无法连接 192.168.1.4', GENERIC],
  ['错'.repeat(40), '错'.repeat(40)],
  ['错'.repeat(41), GENERIC],
  [undefined, GENERIC],
])('%s', (error, message) => {
  expect(localizeSyncErrorMessage(error)).toBe(message)
})

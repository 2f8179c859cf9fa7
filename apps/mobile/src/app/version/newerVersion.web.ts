import type {
  newerVersionLabel as labelOfDevice,
  openNewerVersion as openOnDevice,
} from './newerVersion'

export const newerVersionLabel: typeof labelOfDevice = '刷新页面以更新'

/** A page gets the newest version by being loaded anew. */
export const openNewerVersion: typeof openOnDevice = async () => window.location.reload()

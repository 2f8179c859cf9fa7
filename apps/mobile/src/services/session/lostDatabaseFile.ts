/**
 * Somebody has cleared the browser's data under the open application. The database goes on, but only as long as the page:
 * what the server lacks has to get there first.
 */

import { hasUnsentChanges } from '../../database/objectLayer/unsentChanges'
import { createLogger } from '../../log/logger'
import type { LostFile } from '../../platform/sqlite/lostFile'
import { getSessionUser } from './authState'
import { storeLocalDataOwnerAgain } from './dataOwner'
import type { SessionNeeds } from './sessionNeeds'
import { readWorkSetAside } from './workSetAside/workSetAside'

const TITLE = '浏览器清除了本网站的数据'
const RETRY = 10_000

const logger = createLogger('LostDatabaseFile')

export async function leaveLostFile(needs: SessionNeeds, file: LostFile): Promise<void> {
  logger.warn('The database has lost its file')
  file.holdPage()
  await storeLocalDataOwnerAgain(needs)
  let isTold = false
  while (!(await isAllSent(needs))) {
    if (!isTold) {
      const message = '还有内容没有上传。请不要关闭或刷新页面，联网后会自动上传。'
      void needs.showAlert({ title: TITLE, message })
    }
    isTold = true
    await new Promise((resolve) => setTimeout(resolve, RETRY))
  }
  if (getSessionUser()) {
    await needs.showAlert({
      title: TITLE,
      message: '录入的内容都已上传。店铺数据要重新下载到这台设备。',
      buttons: [{ text: '重新下载' }],
    })
    // Something may have been written while the question stood open.
    if (!(await isAllSent(needs))) return leaveLostFile(needs, file)
  }
  file.openAnew()
}

async function isAllSent({ getDatabase, sync }: SessionNeeds): Promise<boolean> {
  const database = getDatabase()
  const isLeft = async () =>
    (await hasUnsentChanges(database)) || (await readWorkSetAside(database)).length > 0
  if (!(await isLeft())) return true
  await sync.requestSync('post_write').catch((error: unknown) => logger.warn('Not sent yet', error))
  return !(await isLeft())
}

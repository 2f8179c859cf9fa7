/** Work that somebody left on this device goes out with the next who may send it, and with their word. */

import { hasAnyPermission } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { fetchInFieldChunks } from '../../../database/queries/chunks'
import { createLogger } from '../../../log/logger'
import { listWorks } from '../../sync/notices/workNames'
import { getSessionUser } from '../authState'
import type { SessionUser } from '../credentials'
import type { SessionNeeds } from '../sessionNeeds'
import { switchShop } from '../switchShop'
import { type LeftWork, readLeftWork, takeUpLeftWork } from './leftWork'

const TITLE = '有内容还没有上传'
const LATER = { text: '稍后', style: 'cancel' } as const
const SEND = { text: '立即上传' } as const

const logger = createLogger('LeftWork')
/** Who was asked about what, by session: once is enough until they sign in again. */
const asked = new Set<string>()

/** To be called when the device has the records of the business, and again in another shop. Never fails. */
export async function offerLeftWork(needs: SessionNeeds): Promise<void> {
  const user = getSessionUser()
  if (!user) return
  try {
    const left = await readLeftWork(needs.getDatabase())
    for (const work of left.filter(({ tenantId }) => tenantId === user.tenantId)) {
      if (await maySend(needs, user, work)) await send(needs, user, work)
    }
  } catch (error) {
    logger.error('Work that was left on this device could not be taken up', error)
  }
}

async function maySend(needs: SessionNeeds, user: SessionUser, work: LeftWork): Promise<boolean> {
  const { userId, shopId = user.shopId } = work
  const isOwn = userId === user.id
  const isHere = shopId === user.shopId
  if (isOwn && isHere) return true
  const question = `${user.token}:${work.rows[0]?.raw.id}`
  if (asked.has(question)) return false
  asked.add(question)

  const author = isOwn ? '您' : await readName(needs.getDatabase(), userId)
  const message = `${author}在这台设备上录入的以下内容还没有上传：\n${listWorks(work.works)}`
  const shop = user.shops.find(({ id }) => id === shopId)
  const rights = shop?.role.permissions ?? []
  if (!shop || !(isOwn || hasAnyPermission(rights, ['settings.staff.edit']))) {
    const advice = `请${isOwn ? '' : `${author}或`}店长在这台设备上登录后上传。`
    await needs.showAlert({ title: TITLE, message: `${message}\n${advice}` })
    return false
  }
  const change = isHere ? '' : `\n上传前会切换到${shop.name}。`
  const buttons = [LATER, SEND] as const
  const answer = await needs.showAlert({ title: TITLE, message: message + change, buttons })
  return answer?.text === SEND.text && (isHere || switchShop(needs, shop.id))
}

async function send(needs: SessionNeeds, { id }: SessionUser, work: LeftWork): Promise<void> {
  // The question may have stood open while somebody else signed in.
  if (getSessionUser()?.id !== id) return
  await takeUpLeftWork(needs.getDatabase(), work)
  logger.info('Took up work that was left on this device', { writtenBy: work.userId })
  // Without a network it goes out later, as all work does.
  needs.sync.requestSync('post_write').catch((error: unknown) => logger.warn('Not sent yet', error))
}

async function readName(database: Database, userId: string): Promise<string> {
  const [user] = await fetchInFieldChunks(database, 'users', 'id', [userId])
  return user?.name || '同事'
}

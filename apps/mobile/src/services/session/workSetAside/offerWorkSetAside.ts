/** Work that somebody left on this device goes out with the next who may send it, and with their word. */

import {
  hasAnyPermission,
  holdsEveryPermission,
  SYSTEM_ROLES,
  USER_STATUS,
} from '@corvane/shared/records'
import { canPerformSyncWrite, isLWWTable } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { fetchInFieldChunks } from '../../../database/queries/chunks'
import { createLogger } from '../../../log/logger'
import { createCallOrder } from '../../../platform/callOrder'
import { listWorks } from '../../sync/notices/workNames'
import { getSessionUser } from '../authState'
import type { SessionUser } from '../credentials'
import type { SessionNeeds } from '../sessionNeeds'
import { refreshUserProfile } from '../sessionUser'
import { switchShop } from '../switchShop'
import {
  forgetReturnedCopy,
  readWorkSetAside,
  takeUpWorkSetAside,
  type WorkSetAside,
} from './workSetAside'

const TITLE = '有内容还没有上传'
const LATER = { text: '稍后', style: 'cancel' } as const
const SEND = { text: '立即上传' } as const
const STAFF_RIGHT = 'settings.staff.edit'

const logger = createLogger('WorkSetAside')
/** Else a second offer would take what the first is sending for refused. */
const inCallOrder = createCallOrder()
/** Who was asked or advised about what, by session: once is enough until they sign in again. */
const asked = new Set<string>()
/** What is here again was refused: the user's rights have changed, and the device didn't know yet. */
const sentUnasked = new WeakMap<SessionUser, Set<string>>()
/** What the rights were read anew for. */
const doubted = new Set<string>()

/**
 * To be called when the device has the records of the business, after each synchronisation, and when the user has
 * changed. Never fails.
 */
export function offerWorkSetAside(needs: SessionNeeds): Promise<void> {
  return inCallOrder(() => offerAll(needs))
}

async function offerAll(needs: SessionNeeds): Promise<void> {
  const user = getSessionUser()
  if (!user) return
  try {
    const left = await readWorkSetAside(needs.getDatabase())
    for (const work of left.filter(({ tenantId }) => tenantId === user.tenantId)) {
      if (await forgetReturnedCopy(needs.getDatabase(), work)) continue
      if (await maySend(needs, user, work)) await send(needs, user, work)
    }
  } catch (error) {
    logger.error('Work that was left on this device could not be taken up', error)
  }
}

async function maySend(
  needs: SessionNeeds,
  user: SessionUser,
  work: WorkSetAside,
): Promise<boolean> {
  const { userId, shopId = user.shopId, rows } = work
  const isOwn = userId === user.id
  const isHere = shopId === user.shopId
  const shop = user.shops.find(({ id }) => id === shopId)
  const rights = shop?.role.permissions ?? []
  const author = await readAuthor(needs.getDatabase(), userId)
  const maySign = author.isOwner
    ? holdsEveryPermission(rights)
    : hasAnyPermission(rights, [STAFF_RIGHT])
  const isAllowed = isOwn ? mayWrite(rights, work) : maySign
  const ids = rows.map(({ raw }) => raw.id)
  const isPlain = isOwn && isHere && isAllowed
  if (isPlain && rememberNew(sentBy(user), ids)) return true
  if (isPlain && rememberNew(doubted, keysFor(user.token, ids))) {
    await refreshUserProfile(needs).catch((error: unknown) =>
      logger.warn('The rights of the user could not be read', error),
    )
    return maySend(needs, getSessionUser() ?? user, work)
  }
  const mayAnswer = shop && isAllowed && !isPlain
  if (work.isCopy && !mayAnswer) return false
  // Who was told to ask somebody else may have got the right since.
  const subject = `${user.token}:${mayAnswer ? 'question' : 'advice'}`
  if (!rememberNew(asked, keysFor(subject, ids))) return false

  const message = `${isOwn ? '您' : author.name}在这台设备上录入的以下内容还没有上传：\n${listWorks(work.works)}`
  if (!mayAnswer) {
    const who = !isOwn && author.maySignIn ? `${author.name}、` : ''
    const place = await readShopName(needs.getDatabase(), shopId)
    const others = author.isOwner ? '其他超级管理员' : `${place}店长或超级管理员`
    const advice = `请${who}${others}在这台设备上登录后上传。`
    // Nobody has to answer it: the next offer may send the work.
    void needs.showAlert({ title: TITLE, message: `${message}\n${advice}` })
    return false
  }
  const change = isHere ? '' : `\n上传前会切换到${shop.name}。`
  const buttons = [LATER, SEND] as const
  const answer = await needs.showAlert({ title: TITLE, message: message + change, buttons })
  return answer?.text === SEND.text && (isHere || switchShop(needs, shop.id))
}

function sentBy(user: SessionUser): Set<string> {
  const known = sentUnasked.get(user) ?? new Set()
  sentUnasked.set(user, known)
  return known
}

function keysFor(subject: string, ids: readonly string[]): readonly string[] {
  return ids.map((id) => `${subject}:${id}`)
}

/** False when all of them were known. */
function rememberNew(known: Set<string>, keys: readonly string[]): boolean {
  const before = known.size
  for (const key of keys) known.add(key)
  return known.size > before
}

/** The right may have gone since. What a document stands on needs none of its own. */
function mayWrite(rights: readonly string[], { rows }: WorkSetAside): boolean {
  return rows.every(
    ({ table, raw }) =>
      raw._status !== 'created' ||
      isLWWTable(table) ||
      canPerformSyncWrite(rights, { table, record: { ...raw } }),
  )
}

async function send(needs: SessionNeeds, { id }: SessionUser, work: WorkSetAside): Promise<void> {
  // The question may have stood open while somebody else signed in.
  if (getSessionUser()?.id !== id) return
  await takeUpWorkSetAside(needs.getDatabase(), work)
  logger.info('Took up work that was left on this device', { writtenBy: work.userId })
  // Without a network it goes out later, as all work does.
  needs.sync.requestSync('post_write').catch((error: unknown) => logger.warn('Not sent yet', error))
}

/** Nobody but an owner signs for an owner. */
async function readAuthor(database: Database, userId: string) {
  const [user] = await fetchInFieldChunks(database, 'users', 'id', [userId])
  const work = await fetchInFieldChunks(database, 'user_shops', 'user_id', [userId])
  const roleIds = work.flatMap(({ isDeleted, roleId }) => (isDeleted ? [] : roleId))
  const roles = await fetchInFieldChunks(database, 'roles', 'id', roleIds)
  const maySignIn = !user?.isDeleted && user?.status !== USER_STATUS.DISABLED
  const isOwner = roles.some(({ code }) => code === SYSTEM_ROLES.SUPER_ADMIN)
  return { name: user?.name || '同事', maySignIn, isOwner }
}

async function readShopName(database: Database, shopId: string): Promise<string> {
  const [shop] = await fetchInFieldChunks(database, 'shops', 'id', [shopId])
  return shop ? `${shop.name}的` : ''
}

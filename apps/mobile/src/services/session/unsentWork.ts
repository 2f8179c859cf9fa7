/** Work that the server doesn't have yet was written with the rights of one shop, and can't go out from another. */

import type { Database } from '@nozbe/watermelondb'
import { hasUnsentChanges } from '../../database/objectLayer/unsentChanges'
import { describeWithdrawal } from '../sync/describeWithdrawal'
import {
  fetchPendingSyncRecordsForPurge,
  purgeAllUnsyncedLocalChanges,
} from '../sync/intents/giveUp/purge'
import { buildPurgeMutationPlan } from '../sync/intents/giveUp/purgePlan'
import { listWorks } from '../sync/notices/workNames'
import { localizeSyncErrorMessage } from '../sync/requests/syncErrorMessage'
import type { SessionNeeds } from './sessionNeeds'

type SettleNeeds = Pick<SessionNeeds, 'getDatabase' | 'sync' | 'showAlert'>

const CANCEL = { text: '取消', style: 'cancel' } as const
const DISCARD = { text: '放弃改动', style: 'destructive' } as const
const SEND = { text: '立即同步' } as const

/** True when nothing is left to send: it never was, it is sent now, or the user gave it up. */
export async function settleUnsentWork(needs: SettleNeeds): Promise<boolean> {
  if (!(await hasUnsentChanges(needs.getDatabase()))) return true
  const choice = await needs.showAlert({
    title: '切换失败',
    message: '当前存在未同步本地改动，请先同步或放弃改动后再切店。',
    buttons: [CANCEL, DISCARD, SEND],
  })
  if (choice?.text === DISCARD.text) return discard(needs)
  if (choice?.text !== SEND.text) return false
  await send(needs)
  return settleUnsentWork(needs)
}

async function send({ sync }: SettleNeeds): Promise<void> {
  try {
    await sync.requestSync('post_write')
  } catch (error) {
    throw new Error(localizeSyncErrorMessage(error), { cause: error })
  }
}

async function discard({ getDatabase, sync, showAlert }: SettleNeeds): Promise<boolean> {
  const database = getDatabase()
  const answer = await showAlert({
    title: '放弃未同步的改动？',
    message: `以下内容会永久丢失：\n${await listUnsentWork(database)}`,
    buttons: [CANCEL, DISCARD],
  })
  if (answer?.text !== DISCARD.text) return false
  // A run that is sending it would bring it back.
  await sync.whenIdle()
  await purgeAllUnsyncedLocalChanges(database, 'shop_switch')
  return true
}

async function listUnsentWork(database: Database): Promise<string> {
  const records = await fetchPendingSyncRecordsForPurge(database)
  const plan = await buildPurgeMutationPlan(database, records)
  const works = await describeWithdrawal(database, plan)
  return listWorks(works) || '最近的改动'
}

/** Another business asks the user to work there. */

import {
  ENDPOINTS,
  type Invitation,
  parseAcceptInvitationResponse,
  parseDeclineInvitationResponse,
  parseListMyInvitationsResponse,
} from '@corvane/shared/records'
import { getDatabase } from '../../database/instance'
import { hasUnsentChanges } from '../../database/objectLayer/unsentChanges'
import { showAlert } from '../../platform/alert'
import { apiClient, requestJson } from '../../services/network/restClient'
import { sessionActions } from '../../services/session/session'
import { useSyncStore } from '../../services/sync/requests/syncStore'
import { askIfSure } from '../../ui/alerts/askIfSure'

const PATH = ENDPOINTS.auth.invitations

export async function listInvitations(): Promise<readonly Invitation[]> {
  const body = await requestJson(apiClient, { url: PATH })
  return parseListMyInvitationsResponse(body).data.invitations
}

export async function declineInvitation({ id }: Invitation): Promise<void> {
  const url = `${PATH}/${encodeURIComponent(id)}/decline`
  parseDeclineInvitationResponse(await requestJson(apiClient, { url, method: 'POST', body: {} }))
}

/** The user leaves the present business by it and signs in anew. False when they changed their mind. */
export async function acceptInvitation({ id, tenantName }: Invitation): Promise<boolean> {
  const isSure = await askIfSure({
    title: `加入「${tenantName}」？`,
    message: '加入后会离开现在的店铺，不能再查看它的数据。',
    answer: '加入',
  })
  if (!isSure) return false
  await sendWhatIsLeft()
  const url = `${PATH}/${encodeURIComponent(id)}/accept`
  parseAcceptInvitationResponse(await requestJson(apiClient, { url, method: 'POST', body: {} }))
  await sessionActions.logout({ mode: 'forced' })
  void showAlert({ title: `已加入「${tenantName}」`, message: '请重新登录。' })
  return true
}

/** Afterwards the server would take nothing more for the business that the user has left. */
async function sendWhatIsLeft(): Promise<void> {
  if (!(await hasUnsentChanges(getDatabase()))) return
  await useSyncStore.getState().requestSync('post_write')
  if (await hasUnsentChanges(getDatabase())) throw new Error('还有未同步的数据，请同步后再加入')
}

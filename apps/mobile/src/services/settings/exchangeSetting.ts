/** How a kept setting and the server come to agree. */

import type { SettingEditQuery } from '@corvane/shared/records'
import { isApiClientError } from '../network/apiError'
import { getSessionUser } from '../session/authState'
import type { KeptSetting, KeptValue } from './keptSetting'
import type { RequestOrigin, SettingsEndpoint } from './systemApi'

export interface SettingExchange<Value> {
  readonly setting: KeptSetting<Value>
  readonly endpoint: SettingsEndpoint<Value>
  /** The business or shop that the setting belongs to. */
  readonly scope: string
  readonly origin?: RequestOrigin | undefined
}

/** Sends what was edited offline; else takes over what the server has. Fails when there is no answer. */
export async function loadSetting<Value>(exchange: SettingExchange<Value>): Promise<void> {
  const { setting, endpoint, scope, origin } = exchange
  const edit = setting.read(scope)
  if (edit?.isPending && (await sendEdit(exchange, edit))) return
  const value = await endpoint.fetch(origin)
  // An edit made during the request is newer than its answer.
  const now = setting.read(scope)
  if (now === edit || !now?.isPending) setting.keep(scope, { value, isPending: false })
}

/**
 * Saves an edit of the user. Without an answer of the server it holds on this device and is sent later; false
 * then. Fails when the server refuses it.
 */
export async function saveSetting<Value>(
  { setting, endpoint, scope, origin }: SettingExchange<Value>,
  edit: Value,
): Promise<boolean> {
  try {
    setting.keep(scope, { value: await endpoint.send(edit, origin), isPending: false })
    return true
  } catch (error) {
    if (statusOf(error) !== undefined) throw error
    setting.keep(scope, asPending(edit))
    return false
  }
}

export function asPending<Value>(value: Value): KeptValue<Value> {
  return { value, isPending: true, editorId: getSessionUser()?.id, editedAt: Date.now() }
}

/**
 * False when the server will never take the edit: what the server has then holds again. An edit of somebody else
 * waits and holds until somebody signs in who may send it. The server answers with what another device has set since.
 */
async function sendEdit<Value>(
  { setting, endpoint, scope, origin }: SettingExchange<Value>,
  { value: edit, editorId, editedAt = Date.now() }: KeptValue<Value>,
): Promise<boolean> {
  const isOwn = editorId === getSessionUser()?.id
  try {
    // An age, since the clocks of devices differ.
    const params = { editedAgo: Math.max(0, Date.now() - editedAt) } satisfies SettingEditQuery
    const value = await endpoint.send(edit, { ...origin, params })
    if (setting.read(scope)?.value === edit) setting.keep(scope, { value, isPending: false })
    return true
  } catch (error) {
    const status = statusOf(error)
    if (status === 400) return false
    if (status === 403) return !isOwn
    throw error
  }
}

function statusOf(error: unknown): number | undefined {
  return isApiClientError(error) ? error.status : undefined
}

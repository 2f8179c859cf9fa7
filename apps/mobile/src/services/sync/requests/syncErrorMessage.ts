/*
 * Turns known parts of a technical message into fixed sentences, the first match winning; other
 * messages are passed on if readable and normalised if not.
 */
import { normalizeUserErrorMessage, readableMessage } from '../../errors/userErrorMessage'

const GENERIC = '同步失败，请稍后重试'

/** Says in words for the user why a synchronisation failed. Takes the error or its message. */
export function localizeSyncErrorMessage(error: unknown): string {
  const message = messageOf(error)
  const has = (part: string) => message.includes(part)
  if (has('Linked settlement replay failed') || has('Post-pull phase')) {
    return '同步后财务数据尚未完全对齐，请稍后重试同步。'
  }
  if (has('Sync failed:') && has('conflict') && has('Server transaction rolled back')) {
    return '检测到同步冲突，服务器已回滚本次同步。请稍后重试。'
  }
  if (message.startsWith('Server push failed:')) {
    return '服务器拒绝了本次同步请求，请检查数据后重试。'
  }
  return (
    readableMessage(message) ?? normalizeUserErrorMessage(message, { fallback: GENERIC }).message
  )
}

/**
 * `undefined` and `null` become an empty text, which matches none of the known parts and so
 * reaches the last step.
 */
function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error ?? '')
}

/** Turns any failure into a title and one short sentence for the user. */

import { isStorageFull } from '../../platform/sqlite/connection'

export interface UserErrorMessage {
  readonly title: string
  readonly message: string
}

export interface UserErrorOptions {
  readonly title?: string | undefined
  /** Shown when the failure itself has nothing that the user would understand. */
  readonly fallback?: string | undefined
}

const LONGEST_SHOWN_MESSAGE = 40

const NO_PERMISSION = '您没有执行此操作的权限'

const TECHNICAL_PATTERNS: readonly RegExp[] = [
  /https?:\/\//i,
  /\b\d{1,3}(?:\.\d{1,3}){3}\b/,
  /\b(?:failed to|network request failed|unexpected token|at position|stack trace)\b/i,
  /\b(?:econnrefused|timeout|s3|minio|upload)\b/i,
  /\bhttp\s*\d{3}\b/i,
  /:\d{2,5}\b/,
]

/** The first line with a keyword in the failure's text gives the sentence. */
const KNOWN_FAILURES: readonly (readonly [keywords: RegExp, sentence: string])[] = [
  [/s3|minio|upload|对象存储|上传/i, '图片上传失败，请检查网络后重试'],
  // Browsers say "Failed to fetch" or "Load failed".
  [
    /network|connect|econnrefused|failed to fetch|load failed|网络/i,
    '网络不太稳定，请检查网络后重试',
  ],
  [/timeout|超时/i, '请求超时，请稍后重试'],
  [/permission|权限/i, NO_PERMISSION],
  [/not found|不存在/i, '数据不存在'],
]

export function normalizeUserErrorMessage(
  error: unknown,
  { title = '错误', fallback = '请稍后重试' }: UserErrorOptions = {},
): UserErrorMessage {
  const text = toErrorMessage(error).trim()
  const message =
    writtenForUser(error) ??
    answerOfServer(error) ??
    fullStorage(error) ??
    knownFailure(text) ??
    readableMessage(text)
  return { title, message: message ?? fallback }
}

/** The text itself, if users can make something of it. */
export function readableMessage(text: string): string | undefined {
  const isShown = text !== '' && text.length <= LONGEST_SHOWN_MESSAGE && !looksTechnical(text)
  return isShown ? text : undefined
}

/** Whether a text speaks to engineers: addresses, codes, or English only. */
export function looksTechnical(text: string): boolean {
  const trimmed = text.trim()
  if (TECHNICAL_PATTERNS.some((pattern) => pattern.test(trimmed))) return true
  return /[a-z]/i.test(trimmed) && !/[\u4e00-\u9fff]/.test(trimmed)
}

function writtenForUser(error: unknown): string | undefined {
  if (!(error instanceof Error) || !('userMessage' in error)) return undefined
  return (typeof error.userMessage === 'string' && error.userMessage) || undefined
}

function answerOfServer(error: unknown): string | undefined {
  if (!(error instanceof Error && 'sessionSideEffect' in error && 'status' in error)) {
    return undefined
  }
  const { status } = error
  if (status === 401) return '登录已失效，请重新登录'
  if (status === 403) return NO_PERMISSION
  return typeof status === 'number' && status >= 500 ? '服务暂时不可用，请稍后重试' : undefined
}

function fullStorage(error: unknown): string | undefined {
  return isStorageFull(error) ? '存储空间不足，请删除一些不用的文件或应用后重试' : undefined
}

function knownFailure(text: string): string | undefined {
  return KNOWN_FAILURES.find(([keywords]) => keywords.test(text))?.[1]
}

function toErrorMessage(error: unknown): string {
  if (typeof error === 'object' && error !== null) {
    return 'message' in error && typeof error.message === 'string' ? error.message : ''
  }
  return error === undefined || error === null ? '' : String(error)
}

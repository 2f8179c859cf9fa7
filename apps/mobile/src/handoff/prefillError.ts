/** Causes that a user can do something about. They are said as they are. */
const TELLING_WORDS = ['复制/重开失败', '已下架', '删除', '失效', '原单明细缺少完整商品快照']

export function formatDocumentPrefillError(
  error: unknown,
  fallback = '预填失败，请手动选择商品或返回原单重试。',
): string {
  const message = readMessage(error)
  return TELLING_WORDS.some((word) => message.includes(word)) ? message : fallback
}

function readMessage(error: unknown): string {
  if (error instanceof Error) return error.message
  const message =
    typeof error === 'object' && error !== null && 'message' in error ? error.message : error
  return typeof message === 'string' ? message.trim() : ''
}

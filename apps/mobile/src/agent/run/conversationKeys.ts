/** Each screen talks with the assistant about one document at a time. */

import type { ScreenAgentScreenId } from '@corvane/shared/ai'

export function screenAgentDocumentResourceKey({
  tenantId,
  shopId,
  documentKey = '',
}: {
  readonly tenantId: string
  readonly shopId: string
  readonly documentKey?: string | undefined
}): string {
  // Tenant and shop keep their places even when empty; only an empty document key is dropped. 't',
  // 's' and ' ' give 't:s', while 't', 's' and 'd1' give 't:s:d1'.
  return [tenantId, shopId, documentKey.trim()].filter((part, at) => at < 2 || part).join(':')
}

export function screenAgentConversationKey(
  screenId: ScreenAgentScreenId,
  resourceKey = '',
): string {
  const resource = resourceKey.trim()
  return resource ? `${screenId}::${resource}` : screenId
}

export function conversationKeyBelongsToScreen(
  conversationKey: string,
  screenId: ScreenAgentScreenId,
): boolean {
  // The '::' keeps 'purchase' from claiming the conversations of 'purchaseOcr'.
  return conversationKey === screenId || conversationKey.startsWith(`${screenId}::`)
}

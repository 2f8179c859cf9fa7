/** Who changes products, and which. */

import { ValidationError } from '@corvane/shared/records'

export interface ProductCommandContext {
  readonly tenantId: string
  readonly userId: string
  /** Needed only for new products, whose opening stock lies there. */
  readonly shopId?: string | undefined
  readonly permissions: readonly string[]
}

export function assertValidContext({ tenantId, userId }: ProductCommandContext): void {
  if (!tenantId || !userId) throw new ValidationError('登录信息不完整，请重新登录')
}

export function assertValidBatchIds(productBusinessIds: readonly string[]): void {
  if (productBusinessIds.length === 0 || productBusinessIds.some((id) => !id)) {
    throw new ValidationError('请选择商品')
  }
}

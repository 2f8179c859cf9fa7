/** Takes work from elsewhere into the sales cart: a copied order, one that was refused, a new product. */

import { cartActionsOf } from '../../../cart/ui/stores/cartActions'
import type { SalesHandoff } from '../../../handoff/payloads'
import { formatDocumentPrefillError } from '../../../handoff/prefillError'
import {
  describePrefillGaps,
  type FilledScenes,
  fillScenes,
  PREFILL_GAPS_TITLE,
} from '../prefill/fillScenes'
import { loadPrefillItemsToCart, type PrefillContext } from '../prefill/load'
import { customerBefore, readCustomer } from '../prefill/partner'
import { type SalesCheckout, salesCheckout } from './checkout'

export interface SalesHandoffResult extends FilledScenes {
  /** The customer has been deleted meanwhile; the goods are there. */
  readonly customerUnavailableName?: string | undefined
}

/** With "replace" the handoff takes the place of the whole sale, or, when it can't be loaded, of nothing. */
export function applySalesHandoff(
  handoff: SalesHandoff,
  context: PrefillContext,
): Promise<SalesHandoffResult> {
  return fillScenes(['sales'], handoff.mode, () => apply(handoff, context))
}

/** Nothing when all of it has arrived. */
export function describeSalesHandoffGaps(
  { source }: Pick<SalesHandoff, 'source'>,
  result: SalesHandoffResult,
): { readonly title: string; readonly message: string } | undefined {
  const { customerUnavailableName: name } = result
  const isCustomerGone = source !== 'copy' && name !== undefined
  const notices = describePrefillGaps(result)
  if (isCustomerGone) {
    const notice = `客户「${name}」已删除，商品已保留，请重新选择客户并核对价格。`
    return { title: '客户已删除', message: [notice, ...notices].join('\n\n') }
  }
  if (notices.length === 0) return undefined
  return { title: PREFILL_GAPS_TITLE, message: notices.join('\n\n') }
}

const FAILURES: Partial<Record<SalesHandoff['source'], { title: string; fallback: string }>> = {
  ai: {
    title: '未能加载语音开单',
    fallback: '商品可能已下架或尚未同步，请在下方搜索重新添加，或返回语音助手重试。',
  },
  create: {
    title: '未能加入新建商品',
    fallback: '商品可能尚未同步完成，请稍后在搜索框查找并手动添加。',
  },
  copy: {
    title: '未能加载复制内容',
    fallback: '商品可能已下架或失效，请返回原单确认后重试，或手动搜索添加。',
  },
  conflict: {
    title: '未能恢复开单内容',
    fallback: '部分商品可能已变更，请手动搜索添加或返回处理冲突。',
  },
}

export function getSalesHandoffErrorTitle(source: SalesHandoff['source']): string | undefined {
  return FAILURES[source]?.title
}

export function formatSalesHandoffError(error: unknown, source: SalesHandoff['source']): string {
  return formatDocumentPrefillError(error, FAILURES[source]?.fallback)
}

async function apply(handoff: SalesHandoff, context: PrefillContext): Promise<SalesHandoffResult> {
  const { items, settlement, customer, source, isReopened, originalOrderId } = handoff
  const known = items.flatMap((item) => (item.productBusinessId === undefined ? [] : [item]))
  const loaded = await loadPrefillItemsToCart(known, cartActionsOf('sales'), context, {
    clearCart: false,
    skipUnavailableLines: true,
    onSaleOnly: !isReopened,
    areTraded: isReopened,
    collapseMultiSkuByProduct: true,
    markAsNewProduct: source === 'create',
  })
  if (settlement) salesCheckout.change(toCheckoutFields(settlement))
  if (originalOrderId) salesCheckout.change({ originalOrderId })
  const found = customer && (await readCustomer(context.database, customer.id))
  const selectedCustomer = found ?? customerBefore(handoff)
  if (selectedCustomer) salesCheckout.change({ selectedCustomer })
  return {
    ...loaded,
    customerUnavailableName: customer && !selectedCustomer ? (customer.name ?? '') : undefined,
  }
}

function toCheckoutFields(
  settlement: NonNullable<SalesHandoff['settlement']>,
): Partial<SalesCheckout> {
  const { paymentMethod, remark, discount, paidAmount } = settlement
  return {
    ...(paymentMethod && { paymentMethod }),
    ...(remark !== undefined && { remark }),
    ...(discount !== undefined && { discount }),
    ...(paidAmount !== undefined && { paidAmount: String(paidAmount) }),
  }
}

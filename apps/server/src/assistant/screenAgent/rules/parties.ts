/** Whom the document is with: a customer, a supplier, another shop. */

import type { ScreenAgentPageSnapshot } from '@corvane/shared/ai'
import { type Answer, invoke } from './answer'

/** "客户王五", "退给abc服饰", "调到东门店" */
export function choosePartner(text: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  const customer = /^(?:客户|卖给|顾客)(?:换成|改成|是|选)?(.+)$/.exec(text)?.[1]?.trim()
  if (customer && page.toolNames.includes('resolveSalesCustomer')) {
    const isPhone = /^\d{4,}$/.test(customer)
    return invoke('resolveSalesCustomer', isPhone ? { phone: customer } : { name: customer })
  }
  const supplier = /^(?:退给|供应商)(?:换成|改成|是|选)?(.+)$/.exec(text)?.[1]?.trim()
  if (supplier && page.toolNames.includes('resolvePurchaseReturnSupplier')) {
    return invoke('resolvePurchaseReturnSupplier', { name: supplier })
  }
  const shop = /^(?:调到|调往|调给)(.+)$/.exec(text)?.[1]?.trim()
  return shop && page.toolNames.includes('resolveTransferShop')
    ? invoke('resolveTransferShop', { role: 'target', identity: shop })
    : undefined
}

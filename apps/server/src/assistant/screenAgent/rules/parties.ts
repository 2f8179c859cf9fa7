/** Whom the document is with: a customer, a supplier, another shop. */

import type { ScreenAgentPageSnapshot } from '@corvane/shared/ai'
import { NOBODY } from '../spokenBuyer'
import { NUMBER, UNIT } from '../spokenNumbers'
import { type Answer, invoke } from './answer'

const CUSTOMER =
  /^(?:(?:新建?|新增|选择?|换)?(?:客户|顾客)|卖给|给(?=[^打改删加减换]{2,4}$))(?:换成|改成|是|选|叫)?(.+)$/
const WALK_IN = /^(?:换成|改成|是|选)?(散客)$/
const ENDS_IN_GOODS = new RegExp(`${NUMBER}${UNIT}$`)

/** "客户王五", "退给abc服饰", "调到东门店" */
export function choosePartner(text: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  const answer = findPartner(text, page)
  return answer && ENDS_IN_GOODS.test(text) ? { question: '名字和商品请分开说' } : answer
}

function findPartner(text: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  const customer = (CUSTOMER.exec(text)?.[1] ?? WALK_IN.exec(text)?.[1])
    ?.replace(/开一?单$/, '')
    .trim()
  if (customer && !NOBODY.test(customer) && page.toolNames.includes('resolveSalesCustomer')) {
    const [, name, phone] = /^(\D*?)(?:的?(?:电话|手机)号?码?是?)?(\d{4,})$/.exec(customer) ?? []
    const said = phone ? { ...(name && { name }), phone } : { name: customer }
    return invoke('resolveSalesCustomer', said)
  }
  const supplier = /^(?:退给|供应商)(?:换成|改成|是|选)?(.+)$/.exec(text)?.[1]?.trim()
  if (supplier && page.toolNames.includes('resolvePurchaseReturnSupplier')) {
    return invoke('resolvePurchaseReturnSupplier', { name: supplier })
  }
  // A purchase is with whom the user picks.
  const picker = page.operables.find(({ targetRef }) => targetRef === 'header/supplier')
  if (supplier && picker) return { step: { op: 'tap', targetRef: picker.targetRef } }
  return page.toolNames.includes('resolveTransferShop') ? chooseShop(text) : undefined
}

const TARGET =
  /^(?:(?:调|发|送)?(?:到|往|给|去)|(?:调入|目标)(?:门?店)?(?:是|选|改成|换成)?|(?=[^从调]+店$))(.+)$/

function chooseShop(text: string): Answer | undefined {
  const target = TARGET.exec(text)?.[1]?.trim()
  if (target) return invoke('resolveTransferShop', { role: 'target', identity: target })
  const source = /^(?:从(.+?)(?:调出?|出货)|调出店(?:是|选|改成|换成)?(.+))$/.exec(text)
  const identity = (source?.[1] ?? source?.[2])?.trim()
  return identity ? invoke('resolveTransferShop', { role: 'source', identity }) : undefined
}

/*
 * Holds what differs between deleting a customer and deleting a supplier: the wording and the
 * permission needed. The screen and its hook both look it up by partner type.
 */
import type { PartnerType } from '@corvane/shared/ledger'
import type { Permission } from '@corvane/shared/records'

interface DeletionTexts {
  readonly title: string
  readonly subject: string
  /**
   * Checked before the user is asked to confirm, and also the source of the message when it is
   * refused.
   */
  readonly permission: Permission
  readonly warning: string
  readonly notes: readonly string[]
}

export const DELETION_TEXTS: Readonly<Record<PartnerType, DeletionTexts>> = {
  customer: {
    title: '删除客户',
    subject: '客户',
    permission: 'customer.delete',
    warning: '警告：删除客户资料是高风险操作。请在操作前仔细阅读以下说明。',
    notes: [
      '删除后，该客户将不会再出现在客户管理和客户选择列表中。',
      '您将无法继续用该客户新开销售单、收款单或退换货单。',
      '历史销售、收款、欠款等业务数据仍会按财务留存要求保留。',
      '如客户仍有未结清往来，建议先完成对账或收款后再删除。',
    ],
  },
  supplier: {
    title: '删除供应商',
    subject: '供应商',
    permission: 'goods.purchase.manage_supplier',
    warning: '警告：删除供应商资料是高风险操作。请在操作前仔细阅读以下说明。',
    notes: [
      '删除后，该供应商将不会再出现在供应商管理和供应商选择列表中。',
      '您将无法继续用该供应商新开进货单、付款单或采购退货单。',
      '历史进货、付款、欠款等业务数据仍会按财务留存要求保留。',
      '如供应商仍有未结清往来，建议先完成对账或付款后再删除。',
    ],
  },
}

export function describeDeletedPartner(partnerType: PartnerType, name: string | undefined): string {
  // Falls back to the kind of partner when the name is missing or blank: a customer named with
  // spaces alone becomes 该客户.
  return name?.trim() ? `「${name.trim()}」` : `该${DELETION_TEXTS[partnerType].subject}`
}

/** What the figures of a partner's page are called. */

export type PrimaryLabels = (typeof LABELS)['customer' | 'supplier']

/** Whoever is no supplier is worded as a customer. */
export function getPrimaryLabels(partnerType: string): PrimaryLabels {
  return LABELS[partnerType === 'supplier' ? 'supplier' : 'customer']
}

const LABELS = {
  customer: {
    primaryAmount: '出货金额',
    netQuantity: '净销售件数',
    returnAmount: '退货金额',
    netAmount: '净销售金额',
    opening: '期初应收',
    increase: '本期新增应收',
    decrease: '本期收款/冲减',
    closing: '期末应收',
    docsTitle: '销售记录',
  },
  supplier: {
    primaryAmount: '到货金额',
    netQuantity: '净进货件数',
    returnAmount: '退货金额',
    netAmount: '净进货金额',
    opening: '期初欠款',
    increase: '本期新增应付',
    decrease: '本期付款/冲减',
    closing: '期末欠款',
    docsTitle: '进货记录',
  },
} as const

/** By what a report's rows can be put in order. */

import { reportMetricLabels } from '../queries/reports/metricLabels'

export const ORDER_SORTS = [
  { key: 'date', label: '按时间' },
  { key: 'amount', label: '按金额' },
] as const

export const PRODUCT_SORTS = [
  { key: 'quantity', label: reportMetricLabels.sortByNetSalesQuantity },
  { key: 'amount', label: reportMetricLabels.sortByNetSalesAmount },
] as const

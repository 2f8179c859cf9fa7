/** What the figures of reports are called, so that one figure has one name on all screens. */

const PERFORMANCE_HINT = '销售及换出均扣优惠，退货不扣业绩，合计不同于净销售额'

/**
 * Both staff hints take their text from one constant, so the two explanations cannot drift apart.
 * That text says that discounts are taken off sales and goods given in exchange but returns are
 * not, which is why the total differs from net sales. `as const` keeps every label a literal type.
 */
export const reportMetricLabels = {
  homeNetSalesAmount: '今日净销售额',
  homeNetSalesQuantity: '今日净销量',
  overviewNetSalesAmount: '净销售额',
  overviewNetSalesQuantity: '净销售数量',
  overviewNetPurchaseQuantity: '净进货数量',
  netSalesQuantity: '净销量',
  outReturnNetSalesQuantity: '销/退/净销',
  netSalesAmount: '净销售额',
  netTotalSalesQuantity: '净总销量',
  netTotalSalesAmount: '净总销售额',
  sortByNetSalesQuantity: '按净销量',
  sortByNetSalesAmount: '按净销售额',
  supplierNetPurchaseAmount: '净采购额',
  supplierNetPurchaseQuantity: '净进货量',
  staffPerformanceAmount: '业绩额',
  staffPerformanceAmountHint: PERFORMANCE_HINT,
  salesOrderAmount: '本单金额',
  staffRankingHint: PERFORMANCE_HINT,
  salesOrdersListHint: '仅销售单，不含退换货单',
  purchaseOrdersListHint: '仅进货单，不含采购退货单',
  sortByNetPurchaseAmount: '按净金额',
  sortByNetPurchaseQuantity: '按净进货量',
  purchaseOrderCount: '进货单数',
  overviewNetPurchaseAmount: '净进货额',
  cumulativeNetSalesQuantity: '累计净销量',
} as const

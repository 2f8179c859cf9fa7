/** Who owes what, what is on the shelf and what was earned. */

export * from './balances/documentDebt'
export * from './balances/moneyFlows'
export * from './balances/openingBalance'
export * from './balances/orderTotals'
export * from './balances/partnerBalance'
export * from './balances/paymentSpread'
export * from './balances/settlement'
export * from './balances/stillOwed'
export * from './documentNames'
export * from './effects/documentEffects'
export * from './effects/effectiveRows'
export * from './effects/effectRules'
export * from './effects/financialReverse'
export * from './effects/inForceSql'
export * from './effects/writtenRows'
export * from './effects/writtenVersions'
export * from './enums'
export * from './financeBillNos'
export * from './goods/goodsOfSale'
export * from './goods/lineCost'
export * from './goods/movedGoods'
export * from './goods/stock'
export * from './goods/virtualSku'
export * from './newBillNo'
export * from './referenceTypes'
export * from './reports/allocation'
export * from './reports/discountShares'
export * from './reports/grossProfit'
export * from './reports/metrics'
export * from './reports/names'
export * from './reports/salesSkuAggregates'
export * from './reports/sql'
export * from './reports/supplierRanking'
export * from './reports/trend'
export * from './statement/adjustmentEvents'
export {
  buildCustomerPartnerStatementItems,
  buildPartnerStatementItems,
  buildSupplierPartnerStatementItems,
  indexSettlementAllocationsBySource,
  isAdjustmentArFlow,
  isEmbeddedPayment,
  isEmbeddedReceipt,
  mergeCancelledLinkedBillNos,
  type PartnerStatementInput,
} from './statement/assembly'
export * from './statement/documentEvents'
export * from './statement/filters'
export type * from './statement/item'
export {
  buildSearchText,
  getDominantAmount,
  getEventTypeLabel,
  getPartnerStatementEventTypeLabel,
  getSettlementStatusLabel,
  getStatementTitle,
} from './statement/item'
export * from './statement/moneyEvents'
export { SET_OFF } from './statement/settlementState'
export * from './statement/snapshot'
export type * from './statement/storedRows'
export { buildSnapshots, resolveFlowEventDate } from './statement/storedRows'
export { sumBy } from './sumBy'

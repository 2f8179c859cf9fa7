/** How the answers of local reports begin their names in the screens' cache: by it all of one kind are read anew. */
export const LOCAL_DATA_QUERY_ROOT = {
  partnerReport: 'partner-report',
  salesReport: 'sales-report',
  financeReport: 'finance-report',
  purchaseReport: 'purchase-report',
  inventoryReport: 'inventory-report',
  purchaseRecommendations: 'purchase-recommendations',
  productSalesQuantity: 'product-sales-quantity',
} as const

export const LOCAL_DATA_QUERY_ROOTS = Object.values(LOCAL_DATA_QUERY_ROOT)

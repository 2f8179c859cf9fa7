/** In the order in which the model reads about them. */
export const SCREEN_AGENT_TOOL_NAMES = [
  'resolveTransferShop',
  'fillTransferQuantitiesFromStock',
  'restoreInventoryCheckBookQuantities',
  'addExistingProduct',
  'changeDealPrices',
  'setLineQuantities',
  'removeLines',
  'clearCollection',
  'configureProductLine',
  'changeSalePrices',
  'addSalesProduct',
  'resolveSalesCustomer',
  'resolvePurchaseReturnSupplier',
  'changeCostPrices',
  'addProduct',
  'rematchOcrProduct',
] as const

/**
 * Derived from the list, so a name added there becomes a type error in SCREEN_AGENT_TOOLS until
 * the tool is described.
 */
export type ScreenAgentToolName = (typeof SCREEN_AGENT_TOOL_NAMES)[number]

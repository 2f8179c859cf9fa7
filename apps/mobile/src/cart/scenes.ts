/** Every document is entered in a cart of its own kind. */

export const ALL_CART_SCENES = [
  'sales',
  'purchase',
  'purchaseReturn',
  /** Goods handed to the customer in a return or exchange. */
  'salesExchangeOut',
  /** Goods that the customer brings back. */
  'salesExchangeReturn',
  'inventoryCheck',
  'inventoryTransfer',
] as const

export type CartScene = (typeof ALL_CART_SCENES)[number]

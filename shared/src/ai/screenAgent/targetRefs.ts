/** Controls that devices put on several screens, and that the server picks for what a sentence says. */
export const SCREEN_TARGETS = {
  clearCart: 'toolbar/clearCart',
  supplier: 'header/supplier',
  supplierName: 'header/supplier/name',
  remark: 'document/remark',
  save: 'footer/save',
} as const

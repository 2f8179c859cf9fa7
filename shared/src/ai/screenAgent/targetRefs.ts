/** Controls that devices put on several screens, and that the server picks for what a sentence says. */
export const SCREEN_TARGETS = {
  clearCart: 'toolbar/clearCart',
  supplier: 'header/supplier',
  remark: 'document/remark',
  save: 'footer/save',
} as const

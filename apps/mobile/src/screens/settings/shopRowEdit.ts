/** Of the shop list one row at a time is being named. */

export type ShopRowEdit =
  | { readonly kind: 'idle' }
  | { readonly kind: 'creating'; readonly name: string }
  | { readonly kind: 'editing'; readonly id: string; readonly name: string }

/**
 * Takes the place of whatever was being edited, so a typed name is dropped with it.
 */
export const shopRowIdle = (): ShopRowEdit => ({ kind: 'idle' })
export const startCreating = (): ShopRowEdit => ({ kind: 'creating', name: '' })
export const startEditing = (id: string, name: string): ShopRowEdit => ({
  kind: 'editing',
  id,
  name,
})

/**
 * Keeps the kind and the id and swaps the name alone. While idle there is no row to name, so the
 * same object comes back.
 */
export function updateName(edit: ShopRowEdit, name: string): ShopRowEdit {
  return edit.kind === 'idle' ? edit : { ...edit, name }
}

export const isCreating = (edit: ShopRowEdit): boolean => edit.kind === 'creating'
/**
 * The kind is tested first because only an edited row has an id.
 */
export const isEditing = (edit: ShopRowEdit, id: string): boolean =>
  edit.kind === 'editing' && edit.id === id
export const rowName = (edit: ShopRowEdit): string => (edit.kind === 'idle' ? '' : edit.name)

import { DiscountDialog, type DiscountDialogProps } from './DiscountDialog'
import { RemarkDialog, type RemarkDialogProps } from './RemarkDialog'

export type InputValueDialogProps = { readonly visible: boolean } & (
  | ({ readonly type: 'discount' } & DiscountDialogProps)
  | ({ readonly type: 'remark' } & RemarkDialogProps)
)

/**
 * Asks for one value of a document: its discount, or its remark with the business date. The caller hides it in
 * `onConfirm` and `onCancel`; each showing begins with the caller's values.
 */
export function InputValueDialog({ visible, ...dialog }: InputValueDialogProps) {
  if (!visible) return null
  return dialog.type === 'remark' ? <RemarkDialog {...dialog} /> : <DiscountDialog {...dialog} />
}

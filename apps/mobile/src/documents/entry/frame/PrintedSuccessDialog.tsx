import type { PrintableDocument } from '../../../printing/document'
import { usePrint } from '../../../printing/usePrint'
import { usePermission } from '../../../services/rights/rights'
import { SuccessDialog, type SuccessDialogProps } from './SuccessDialog'

interface PrintedSuccessDialogProps extends Omit<SuccessDialogProps, 'onPrint'> {
  /** Missing for users who may not see what stands on it. */
  readonly document: PrintableDocument | undefined
  /** Once the receipt is asked for; like the next document unless given. */
  readonly onClose?: (() => void) | undefined
}

/** For documents that have a receipt. */
export function PrintedSuccessDialog({ document, ...dialog }: PrintedSuccessDialogProps) {
  const canPrint = usePermission('settings.print.view')
  if (!document || !canPrint) return <SuccessDialog {...dialog} />
  return <DialogWithReceipt {...dialog} document={document} />
}

function DialogWithReceipt({
  document,
  onClose,
  ...dialog
}: PrintedSuccessDialogProps & { readonly document: PrintableDocument }) {
  const { run } = usePrint(document)
  const print = () => {
    run()
    const close = onClose ?? dialog.onNext
    close()
  }
  return <SuccessDialog {...dialog} onPrint={print} />
}

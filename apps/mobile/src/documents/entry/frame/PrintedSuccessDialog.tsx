import { useEffect, useRef } from 'react'
import type { PrintableDocument } from '../../../printing/document'
import { usePrint } from '../../../printing/usePrint'
import { usePermission } from '../../../services/rights/rights'
import { SuccessDialog, type SuccessDialogProps } from './SuccessDialog'

interface PrintedSuccessDialogProps extends Omit<SuccessDialogProps, 'print'> {
  /** Missing for users who may not see what stands on it. */
  readonly document: PrintableDocument | undefined
}

/** For documents that have a receipt. */
export function PrintedSuccessDialog({ document, ...dialog }: PrintedSuccessDialogProps) {
  const canPrint = usePermission('settings.print.view')
  if (!document || !canPrint) return <SuccessDialog {...dialog} />
  return <DialogWithReceipt {...dialog} document={document} />
}

function DialogWithReceipt({
  document,
  ...dialog
}: Omit<SuccessDialogProps, 'print'> & { readonly document: PrintableDocument }) {
  // By then the user may have gone on to the next document, which has a dialog of its own.
  const isShown = useRef(false)
  useEffect(() => {
    isShown.current = true
    return () => {
      isShown.current = false
    }
  }, [])
  const { run, isRunning } = usePrint(document, () => {
    if (isShown.current) dialog.onNext()
  })
  return <SuccessDialog {...dialog} print={{ onPress: run, isReady: !isRunning }} />
}

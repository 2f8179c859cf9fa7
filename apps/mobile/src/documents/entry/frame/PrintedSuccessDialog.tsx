import type { PrintableDocument } from '../../../printing/document'
import { usePrint } from '../../../printing/usePrint'
import { usePermission } from '../../../services/rights/rights'
import { SuccessDialog, type SuccessDialogProps } from './SuccessDialog'

interface PrintedSuccessDialogProps extends Omit<SuccessDialogProps, 'print'> {
  readonly document: PrintableDocument
}

/** For documents that have a receipt. */
export function PrintedSuccessDialog({ document, ...dialog }: PrintedSuccessDialogProps) {
  const canPrint = usePermission('settings.print.view')
  const { run, isRunning } = usePrint(document)
  const print = canPrint ? { onPress: run, isReady: !isRunning } : undefined
  return <SuccessDialog {...dialog} print={print} />
}

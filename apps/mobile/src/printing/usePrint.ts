/*
 * Runs one print job at a time, from the tap to the message at its end. The hook gathers paper
 * size, template and context while rendering; the job then checks the right to print, prepares the
 * commands, makes sure of a printer and its link, and sends them. The printer itself is read from
 * the store when a job starts, so a retry takes one that was chosen in the meantime. Failures end
 * in a message that may offer the settings or another run.
 */
import { useRef, useState } from 'react'
import { useDatabase } from '../database/DatabaseProvider'
import { createLogger } from '../log/logger'
import { showAlert } from '../platform/alert'
import { usePermissionCheck } from '../services/rights/rights'
import { useMainNavigation } from '../ui/navigation/useMainNavigation'
import type { PrintableDocument } from './document'
import { resolveReceiptLayout } from './formatters/layout'
import { logPrinterConn } from './link/connectionLog'
import { ensureConnectedNow } from './link/ensureConnected'
import { createPrinterFailure, errorText } from './link/failures'
import { executePrintCommands } from './link/printJob'
import { fitToPaper } from './paper/fit'
import { withPrintRead } from './prepare/printRead'
import { presentPrinterFailure } from './presentFailure'
import { getPrinterDisplayName, type SavedPrinter } from './savedPrinter'
import { getSavedPrinter, usePrinterStore } from './store'
import { usePrintContext } from './usePrintContext'
import { usePrintTemplate } from './usePrintTemplate'

const logger = createLogger('PrintJob')

/** Prints a document on the shop's printer and tells the user how it went. */
export function usePrint(document: PrintableDocument) {
  const { type, prepareCommands } = document
  const database = useDatabase()
  const navigation = useMainNavigation()
  const { checkPermission } = usePermissionCheck()
  const createContext = usePrintContext(document)
  const { paperSize } = usePrinterStore((state) => state.settings)
  const template = usePrintTemplate(type, paperSize)
  const [isPrinting, setPrinting] = useState(false)
  // The state comes too late for a second tap.
  const isRunning = useRef(false)

  const openSettings = () => navigation.navigate('PrinterSettings')

  const printOn = async (printer: SavedPrinter | null): Promise<void> => {
    // The context is needed before it is checked that there is a printer, so a missing one counts
    // as an ordinary "print".
    const medium = printer?.deviceKind === 'escp2' ? 'print-dm' : 'print'
    const context = createContext({ medium, paperSize })
    // Preparing comes before the printer and its link are looked at: a document that yields no
    // commands ends the job here, without a message from this hook.
    const commands = await withPrintRead(database, (read) =>
      prepareCommands(read, context, template),
    )
    if (!commands) return
    if (!printer) {
      const failure = createPrinterFailure('printer_not_configured')
      presentPrinterFailure(failure, { onChoosePrinter: openSettings })
      return
    }
    if (!(await ensureConnectedNow())) {
      // The alert isn't waited for. The job can end and clear isRunning while it is open;
      // otherwise its retry would be turned away as a second tap.
      void showAlert({
        title: '打印机暂时无法连接',
        message: '请稍后重试，或检查打印机电源',
        buttons: [
          { text: '关闭', style: 'cancel' },
          { text: '打印机设置', onPress: openSettings },
          { text: '重试', onPress: run },
        ],
      })
      return
    }
    // The template may be for another paper than the settings. With 58mm set and only a usual
    // template for 110mm, the job is sent as 110mm.
    const effectivePaperSize = template?.paperSize ?? paperSize
    logPrinterConn('print.job.settings', {
      templateType: type,
      deviceKind: printer.deviceKind ?? 'escpos',
      settingsPaperSize: paperSize,
      templatePaperSize: template?.paperSize,
      effectivePaperSize,
    })
    const { lineWidth } = resolveReceiptLayout(context, template)
    const result = await executePrintCommands(fitToPaper(commands, lineWidth), effectivePaperSize)
    if (result.success) {
      void showAlert({ title: '打印成功', message: '小票已发送到打印机', givesWay: true })
      return
    }
    presentPrinterFailure(result.failure, {
      printerName: getPrinterDisplayName(printer),
      onRetry: result.failure.retryable ? run : undefined,
      onChoosePrinter: openSettings,
    })
  }

  const print = async (): Promise<void> => {
    // The ref changes at once, whereas isPrinting keeps its old value until the next render. The
    // permission is checked before the ref is set, so a refusal leaves nothing to undo.
    if (isRunning.current) return
    if (!checkPermission('settings.print.view')) {
      const message = '当前账号没有打印销售单的权限，请联系管理员授权'
      void showAlert({ title: '无打印权限', message })
      return
    }
    isRunning.current = true
    setPrinting(true)
    try {
      await printOn(getSavedPrinter())
    } catch (error) {
      logger.error('A document could not be printed', error)
      presentPrinterFailure(createPrinterFailure('unknown', errorText(error)))
    } finally {
      // Also runs after the early returns of printOn and after an error, so no outcome leaves the
      // button blocked.
      isRunning.current = false
      setPrinting(false)
    }
  }
  // Of this very document: by the time the user tries again, the screen may show the next one.
  const run = () => void print()
  return { run, isRunning: isPrinting }
}

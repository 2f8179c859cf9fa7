/*
 * Renders a document's print commands as a hidden ticket, waits for its layout, captures it and
 * passes the picture to the share sheet. A run takes a generation from the task and checks it
 * after its waits, so that one overtaken by a newer run stops without touching the state they
 * share. Printing goes through usePrint and has only the document in common with this path. The
 * caller must mount ticketElement, since the capture reads a real view through the ref.
 */
import { type ReactElement, type RefObject, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useDatabase } from '../../../database/DatabaseProvider'
import { createLogger } from '../../../log/logger'
import { showAlert } from '../../../platform/alert'
import { captureView } from '../../../platform/captureView'
import { shareImage } from '../../../platform/shareImage'
import type { PrintableDocument } from '../../../printing/document'
import { withPrintRead } from '../../../printing/prepare/printRead'
import { usePrint } from '../../../printing/usePrint'
import { usePrintContext } from '../../../printing/usePrintContext'
import { usePrintTemplate } from '../../../printing/usePrintTemplate'
import { ErrorHandler } from '../../../services/errors/errorHandler'
import { useLatestTask } from '../../../services/tasks/useLatestTask'
import { renderCommands } from './renderCommands'
import { createStableLayoutWaiter } from './stableLayout'
import { TICKET_PADDING, TICKET_WIDTH } from './textFit'

const logger = createLogger('useShareDocument')

/** Prints a document's receipt, or turns it into a picture and hands it to the system's share sheet. */
export function useShareDocument(document: PrintableDocument) {
  const { type, prepareCommands } = document
  const database = useDatabase()
  const createContext = usePrintContext(document)
  const template = usePrintTemplate(type, 'widest')
  const print = usePrint(document)
  const task = useLatestTask()
  const ticket = useRef<View>(null)
  const [isSharing, setSharing] = useState(false)
  // Undefined means that no ticket is mounted. It is filled for the capture and emptied when the
  // current run ends, whether that run worked or failed.
  const [shown, setShown] = useState<ShownTicket>()

  const run = async (isCurrent: () => boolean): Promise<void> => {
    const context = createContext({ medium: 'share', paperSize: '80mm' })
    const commands = await withPrintRead(database, (read) =>
      prepareCommands(read, context, template),
    )
    if (!isCurrent()) return
    if (!commands) {
      await showAlert({ title: '提示', message: '无法获取单据数据' })
      return
    }
    // The waiter is made before the ticket is shown, because its onLayout has to be in place for
    // the first layout. Without the wait the capture could run before React has mounted the rows.
    const layout = createStableLayoutWaiter()
    setShown({ rows: renderCommands(commands), onLayout: layout.onLayout })
    await layout.wait()
    if (!isCurrent()) return
    const picture = await captureView(ticket)
    // A capture takes time, so the check is repeated: a picture from an overtaken run doesn't open
    // the share sheet.
    if (isCurrent()) await shareImage(picture, '分享单据')
  }

  const share = async (): Promise<void> => {
    const generation = task.begin()
    const isCurrent = () => task.isCurrent(generation)
    const begin = performance.now()
    setSharing(true)
    try {
      await run(isCurrent)
    } catch (error) {
      if (isCurrent()) ErrorHandler.presentSceneError(error, '分享失败', '分享未成功，请稍后重试')
    }
    logger.info('Share finished', { type, elapsedMs: Math.round(performance.now() - begin) })
    // A newer run owns the ticket and the busy button.
    if (!isCurrent()) return
    setSharing(false)
    setShown(undefined)
  }
  return {
    print,
    share: { run: () => void share(), isRunning: isSharing },
    /** Has to stand on the page, where nobody sees it. */
    ticketElement: shown && <Ticket view={ticket} {...shown} />,
  }
}

interface ShownTicket {
  readonly rows: readonly ReactElement[]
  readonly onLayout: () => void
}

/**
 * collapsable is off because Android may otherwise flatten the wrapper away and leave the ref with
 * nothing to capture. The outer view does the hiding with its offset and zero opacity, while the
 * inner one, which is captured, stays opaque on white.
 */
function Ticket({ view, rows, onLayout }: ShownTicket & { readonly view: RefObject<View | null> }) {
  return (
    <View aria-hidden style={styles.outOfSight}>
      <View ref={view} collapsable={false} onLayout={onLayout} style={styles.ticket}>
        {rows}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  outOfSight: { position: 'absolute', left: -9999, top: -9999, opacity: 0, pointerEvents: 'none' },
  ticket: { width: TICKET_WIDTH, padding: TICKET_PADDING, backgroundColor: '#FFFFFF' },
})

/*
 * Takes a slip from photographing to rows ready for confirmation. The chosen photos go through
 * readPages, which recognises them one by one and may ask for a further page; the joined table is
 * then parsed, and its rows are pushed to the confirm store together with the supplier. The
 * progress is state of the hook, so whoever shows it follows along while the pages are read.
 */
import { generateId } from '@corvane/shared/catalog'
import { buildPendingOcrRows, parsePurchaseOcrTable } from '@corvane/shared/recognition'
import { useState } from 'react'
import { createLogger } from '../../log/logger'
import { promptPickProductImageUris } from '../../media/pickImage'
import { createImagePickSession } from '../../media/pickSession'
import { showAlert } from '../../platform/alert'
import { type PurchaseOcrToConfirm, usePurchaseOcrToConfirmStore } from '../confirm/handoff'
import { ocrEngines } from './engines'
import { MOST_PAGES, readPages } from './pages'
import { OcrRecognitionError, recognizePurchaseTableWithRecovery } from './recognition'

const log = createLogger('useOcrPurchase')

const NEXT_PAGE = { title: '还有下一页吗', message: '没有的话，请点取消' }

/** Photographs a slip and hands its rows on. False when there are none; the user has been told why. */
export function useOcrPurchase() {
  // Passed as an initialiser, so one session is made and kept for all pictures, those of further
  // pages included.
  const [session] = useState(createImagePickSession)
  const [progress, setProgress] = useState<string>()
  const photographSlip = async (supplier: PurchaseOcrToConfirm['supplier']): Promise<boolean> => {
    const photos = await promptPickProductImageUris(session, MOST_PAGES)
    // Nothing was picked, so it ends without an alert and before any progress is set.
    if (photos.length === 0) return false
    try {
      const slip = await readRows(photos, setProgress, () =>
        promptPickProductImageUris(session, 1, NEXT_PAGE),
      )
      // A table may be read well and still yield no rows. That is no error: the parser's warnings
      // say why, and a general hint stands in when there are none.
      if (slip.rows.length > 0) {
        usePurchaseOcrToConfirmStore.getState().push({ ...slip, supplier })
        return true
      }
      void showAlert({
        title: '没有识别到商品',
        message: slip.warnings.join('\n') || '请拍清整张进货单',
      })
    } catch (error) {
      log.error('识别失败', error)
      // An OcrRecognitionError carries words meant for the user. The text of any other error goes
      // to the log, and a general message is shown.
      const isWorded = error instanceof OcrRecognitionError
      void showAlert({
        title: '识别失败',
        message: isWorded ? error.message : '单据识别失败，请重试',
      })
    } finally {
      // Runs on success, failure and an empty result alike. The alerts aren't awaited, so the
      // progress is gone without waiting for the user to answer them.
      setProgress(undefined)
    }
    return false
  }
  return { progress, photographSlip }
}

async function readRows(
  photos: readonly string[],
  tellProgress: (progress: string | undefined) => void,
  askForNext: () => Promise<readonly string[]>,
): Promise<Omit<PurchaseOcrToConfirm, 'supplier'>> {
  // Wraps the recovery to log the source and metadata of each page, which are no longer told apart
  // once the pages are joined.
  const recognize = async (photo: string) => {
    const page = await recognizePurchaseTableWithRecovery(photo, ocrEngines)
    log.info('表格识别完成', { ...page.table.metadata, source: page.source })
    return page
  }
  const { table, notices } = await readPages(photos, { recognize, tellProgress, askForNext })
  const parsed = parsePurchaseOcrTable(table)
  const { items, corrections, warnings, errors } = parsed
  log.info('OCR 识别完成', { rows: table.rows, cols: table.cols, items: items.length })
  log.debug('处理结果', { corrections, warnings, errors })
  // What the parser calls errors doesn't stop the slip: they are passed on as warnings, after the
  // notices about whole pages and before the lesser remarks.
  return {
    rows: buildPendingOcrRows(parsed, generateId),
    leftOut: parsed.leftOut,
    warnings: [...notices, ...errors, ...warnings],
  }
}

import { generateId } from '@corvane/shared/catalog'
import { buildPendingOcrRows, parsePurchaseOcrTable } from '@corvane/shared/recognition'
import { useState } from 'react'
import { promptPickProductImageUris } from '../../documents/data/media/pickImage'
import { createImagePickSession } from '../../documents/data/media/pickSession'
import { createLogger } from '../../log/logger'
import { showAlert } from '../../platform/alert'
import { type PurchaseOcrToConfirm, usePurchaseOcrToConfirmStore } from '../confirm/handoff'
import { ocrEngines } from './engines'
import { OcrRecognitionError, recognizePurchaseTableWithRecovery } from './recognition'

const log = createLogger('useOcrPurchase')

/** Photographs a slip and hands its rows on. False when there are none; the user has been told why. */
export function useOcrPurchase() {
  const [session] = useState(createImagePickSession)
  const [isReading, setReading] = useState(false)
  const photographSlip = async (supplier: PurchaseOcrToConfirm['supplier']): Promise<boolean> => {
    const [photo] = await promptPickProductImageUris(session)
    if (photo === undefined) return false
    setReading(true)
    try {
      const slip = await readRows(photo)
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
      const isWorded = error instanceof OcrRecognitionError
      void showAlert({
        title: '识别失败',
        message: isWorded ? error.message : '单据识别失败，请重试',
      })
    } finally {
      setReading(false)
    }
    return false
  }
  return { isReading, photographSlip }
}

async function readRows(photo: string): Promise<Omit<PurchaseOcrToConfirm, 'supplier'>> {
  const { table, source, notice } = await recognizePurchaseTableWithRecovery(photo, ocrEngines)
  const parsed = parsePurchaseOcrTable(table)
  const { items, corrections, warnings, errors } = parsed
  const { rows, cols, metadata } = table
  log.info('OCR 识别完成', { ...metadata, source, rows, cols, items: items.length })
  log.debug('处理结果', { corrections, warnings, errors })
  return {
    rows: buildPendingOcrRows(parsed, generateId),
    leftOut: parsed.leftOut,
    warnings: [...(notice ? [notice] : []), ...errors, ...warnings],
  }
}

import type { ProductFormMode } from '@corvane/shared/ai'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { useRef } from 'react'
import { useDatabase } from '../../database/DatabaseProvider'
import { showAlert } from '../../platform/alert'
import { findProductCodeConflict } from '../../queries/products/codeConflict'
import { useSessionShop } from '../../services/session/useSessionShop'
import { useLiveState } from '../../services/tasks/useLiveState'
import { findProductBarcodeMatches } from './barcodeMatches'
import {
  acknowledgeBarcodeDuplicate,
  barcodeDuplicateIdle,
  clearBarcodeDuplicateNotice,
  clearDuplicate,
  dismissModal,
  duplicateCodeIdle,
  inlineMessage,
  reportBarcodeDuplicate,
  reportDuplicate,
} from './notices'
import { collectDraftSiblings } from './siblings'

/** Who of the catalogue and of the cart has the code or the barcode of the form already. */
export function useDuplicateNotices(product: {
  readonly mode: ProductFormMode
  readonly cartItemId: string | undefined
  /** Missing for a new product. */
  readonly storedProductId: string | undefined
}) {
  const database = useDatabase()
  const { tenantId } = useSessionShop()
  const [codeNotice, notice] = useLiveState(duplicateCodeIdle)
  // What is typed meanwhile has an answer of its own.
  const asked = useRef('')
  const [barcodeNotice, barcodes] = useLiveState(barcodeDuplicateIdle)
  const { mode, cartItemId, storedProductId: excludeProductBusinessId } = product
  const common = { database, tenantId, excludeProductBusinessId }

  /** Whether the code is free. */
  const checkCode = async (code: string): Promise<boolean> => {
    asked.current = code
    const { codes: siblingCodes } = collectDraftSiblings(mode, cartItemId)
    const conflict =
      code.trim() && (await findProductCodeConflict({ ...common, code, siblingCodes }))
    if (!conflict) return true
    if (asked.current !== code) return false
    const owner = conflict.source === 'archive' ? '已有商品使用' : '本单另一个新品正在使用'
    const taken = formatIdentifierCodeForDisplay(conflict.code)
    const message = `款号「${taken}」${owner}，请换一个`
    notice.set(reportDuplicate(notice.get(), { code: code.trim(), message, notify: true }))
    if (notice.get().kind === 'modalShown') {
      await showAlert({ title: '款号重复', message })
      notice.set(dismissModal(notice.get()))
    }
    return false
  }

  /** Whether nobody has it, or the user knows who. */
  const checkBarcode = async (barcode: string): Promise<boolean> => {
    const { barcodes: siblingDrafts } = collectDraftSiblings(mode, cartItemId)
    const matches = await findProductBarcodeMatches({ ...common, barcode, siblingDrafts })
    barcodes.set(reportBarcodeDuplicate(barcodes.get(), { barcode, matches }))
    return barcodes.get().kind !== 'shown'
  }

  return {
    codeMessage: inlineMessage(codeNotice),
    checkCode,
    forgetCode() {
      asked.current = ''
      notice.set(clearDuplicate(notice.get()))
    },
    barcodeNotice,
    checkBarcode,
    forgetBarcode: () => barcodes.set(clearBarcodeDuplicateNotice(barcodes.get())),
    acknowledgeBarcode: () => barcodes.set(acknowledgeBarcodeDuplicate(barcodes.get())),
  }
}

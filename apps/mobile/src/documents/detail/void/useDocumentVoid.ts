import { useRef, useState } from 'react'
import { showAlert } from '../../../platform/alert'
import { useErrorHandler } from '../../../services/errors/useErrorHandler'
import { showToast } from '../../../services/toastStore'
import { COPY_FAILED_AFTER_VOID_MESSAGE } from './texts'
import type { DocumentVoidDialogState } from './useDocumentVoidDialog'

export interface DocumentVoidOptions {
  readonly dialog: DocumentVoidDialogState
  /** Answers what happened. */
  readonly voidDocument: (reason: string) => Promise<string>
  /** Asks what the user has to know first; false when they would rather not. */
  readonly mayVoid?: (() => Promise<boolean>) | undefined
  /** For documents that can be begun anew. */
  readonly copyAndNavigate?: (() => Promise<void>) | undefined
}

/** Voids a document once, however often the answer is pressed, and then begins it anew if that was asked for. */
export function useDocumentVoid({
  dialog,
  mayVoid = async () => true,
  voidDocument,
  copyAndNavigate,
}: DocumentVoidOptions) {
  const { handleErrorWithTitle } = useErrorHandler()
  const [isVoiding, setVoiding] = useState(false)
  const isRunning = useRef(false)

  const run = async (reason: string) => {
    let message: string
    try {
      if (!(await mayVoid())) return
      message = await voidDocument(reason)
    } catch (error) {
      handleErrorWithTitle(error, '作废失败', 'VoidDocument')
      return
    }
    dialog.dismissVoidDialog()
    tell(message)
    if (dialog.voidIntent === 'voidAndReopen') await reopen(copyAndNavigate)
  }

  const confirmVoid = async (reason: string) => {
    if (isRunning.current) return
    isRunning.current = true
    setVoiding(true)
    await run(reason)
    isRunning.current = false
    setVoiding(false)
  }
  return { confirmVoid, isVoiding }
}

async function reopen(copyAndNavigate: DocumentVoidOptions['copyAndNavigate']): Promise<void> {
  try {
    await copyAndNavigate?.()
  } catch {
    await showAlert({ title: '提示', message: COPY_FAILED_AFTER_VOID_MESSAGE })
  }
}

/** A notice passes; what became of several documents is to be read. */
function tell(message: string): void {
  if (message.includes('\n')) void showAlert({ title: '作废结果', message })
  else showToast(message)
}

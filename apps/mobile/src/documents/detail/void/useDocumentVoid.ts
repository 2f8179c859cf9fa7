import { useRef, useState } from 'react'
import { showAlert } from '../../../platform/alert'
import { attempt } from '../../../services/errors/attempt'
import { showToast } from '../../../services/toastStore'
import type { DocumentVoidDialogState } from './useDocumentVoidDialog'

export interface DocumentVoidOptions {
  readonly dialog: DocumentVoidDialogState
  /** Answers what happened. */
  readonly voidDocument: (reason: string) => Promise<string>
  /** Asks what the user has to know first; false when they would rather not. */
  readonly mayVoid?: (() => Promise<boolean>) | undefined
  /** For documents that can be begun anew. Their entry screen voids them, once it has room for the goods. */
  readonly reopen?: ((makeVoid: () => Promise<boolean>) => Promise<void>) | undefined
}

/** Voids a document once, however often the answer is pressed, or has it written anew if that was asked for. */
export function useDocumentVoid({
  dialog,
  mayVoid = async () => true,
  voidDocument,
  reopen,
}: DocumentVoidOptions) {
  const [isVoiding, setVoiding] = useState(false)
  const isRunning = useRef(false)

  const run = async (reason: string) => {
    if (!(await mayVoid())) return
    const makeVoid = async () => tell(await voidDocument(reason))
    if (dialog.voidIntent === 'void' || !reopen) await makeVoid()
    else await reopen(() => attempt(FAILURE, makeVoid))
    dialog.dismissVoidDialog()
  }

  const confirmVoid = async (reason: string) => {
    if (isRunning.current) return
    isRunning.current = true
    setVoiding(true)
    await attempt(FAILURE, () => run(reason))
    isRunning.current = false
    setVoiding(false)
  }
  return { confirmVoid, isVoiding }
}

const FAILURE = '作废失败'

/** A notice passes; what became of several documents is to be read. */
function tell(message: string): void {
  if (message.includes('\n')) void showAlert({ title: '作废结果', message })
  else showToast(message)
}

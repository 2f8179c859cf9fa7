import { useState } from 'react'
import { attempt } from '../../../services/errors/attempt'

export type DocumentVoidDialogState = ReturnType<typeof useDocumentVoidDialog>

/**
 * Whether the question before a document is voided is on the screen, and what follows it. Nobody is asked for a reason
 * where `assertMayVoid` fails: it says what has to be done first.
 */
export function useDocumentVoidDialog(assertMayVoid?: () => Promise<void>) {
  const [showVoidDialog, setShown] = useState(false)
  const [voidIntent, setIntent] = useState<'void' | 'voidAndReopen'>('void')
  const open = (intent: typeof voidIntent) => () =>
    attempt('作废失败', async () => {
      await assertMayVoid?.()
      setIntent(intent)
      setShown(true)
    })
  return {
    showVoidDialog,
    voidIntent,
    openVoidOnly: open('void'),
    openVoidAndReopen: open('voidAndReopen'),
    dismissVoidDialog: () => setShown(false),
  }
}

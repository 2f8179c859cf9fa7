import { useState } from 'react'

export type DocumentVoidDialogState = ReturnType<typeof useDocumentVoidDialog>

/** Whether the question before a document is voided is on the screen, and what follows it. */
export function useDocumentVoidDialog() {
  const [showVoidDialog, setShown] = useState(false)
  const [voidIntent, setIntent] = useState<'void' | 'voidAndReopen'>('void')
  const open = (intent: typeof voidIntent) => () => {
    setIntent(intent)
    setShown(true)
  }
  return {
    showVoidDialog,
    voidIntent,
    openVoidOnly: open('void'),
    openVoidAndReopen: open('voidAndReopen'),
    dismissVoidDialog: () => setShown(false),
  }
}

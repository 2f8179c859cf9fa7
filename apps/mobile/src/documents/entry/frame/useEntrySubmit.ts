import { useCallback, useState } from 'react'
import type { InlineEditController } from '../../../cart/ui/edit/inlineEdits'
import { ErrorHandler } from '../../../services/errors/errorHandler'
import { useLatestRef } from '../../../services/tasks/useLatestRef'
import type { Committed } from '../../data/form/documentSubmit'
import { useDocumentSubmit } from '../../data/form/useDocumentSubmit'

interface EntrySubmit<Written> {
  /** For the log. */
  readonly label: string
  readonly failureTitle: string
  readonly controller: InlineEditController
  /** Asks what there is to ask, and writes the document with `commit`. */
  readonly submit: (
    commit: (write: () => Promise<Written>) => Promise<Committed<Written>>,
  ) => Promise<void>
}

/** Writes what stands on the screen, once. The document is then shown until the user goes on to the next one. */
export function useEntrySubmit<Written>(entry: EntrySubmit<Written>) {
  const latest = useLatestRef(entry)
  const [written, setWritten] = useState<Written>()
  const { pending, runStage, release } = useDocumentSubmit(NO_FORM, {
    label: entry.label,
    holdOnSuccess: true,
  })
  const confirm = useCallback(async () => {
    latest.current.controller.finalizeAllEditors()
    try {
      const outcome = await runStage<Written>(({ commit }) => latest.current.submit(commit))
      if (outcome.status === 'committed') setWritten(outcome.data)
    } catch (error) {
      ErrorHandler.handleWithTitle(error, latest.current.failureTitle)
    }
  }, [latest, runStage])
  const goOn = useCallback(() => {
    setWritten(undefined)
    release()
  }, [release])
  return { written, pending, confirm, goOn }
}

/** What is typed is kept with the cart. */
const NO_FORM = { beginSubmit: () => undefined, finishSubmit: () => undefined }

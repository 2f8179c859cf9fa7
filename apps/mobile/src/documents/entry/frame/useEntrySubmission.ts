import { useState } from 'react'
import type { InlineEditController } from '../../../cart/ui/edit/inlineEdits'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import type { SubmitStage } from '../../../screenData/form/documentSubmit'
import { useDocumentSubmit } from '../../../screenData/form/useDocumentSubmit'
import { attempt } from '../../../services/errors/attempt'

export interface EntrySubmission<Written> {
  readonly controller: InlineEditController
  /** For the run log. */
  readonly label: string
  /** Heads the alert when the document could not be written. */
  readonly failureTitle: string
  /** Writes with `commit`, unless the user has something to settle first. */
  readonly submit: (commit: SubmitStage<Written>['commit']) => Promise<unknown>
}

/** The fields of the document are kept with its cart. */
const NO_FORM = { beginSubmit: () => {}, finishSubmit: () => {} }

/** Writes a document once, however often its button is pressed, and holds it until the success has been seen. */
export function useEntrySubmission<Written extends object>({
  controller,
  label,
  failureTitle,
  submit,
}: EntrySubmission<Written>) {
  const [written, setWritten] = useState<Written | null>(null)
  const { pending, runStage, release } = useDocumentSubmit(NO_FORM, { label, holdOnSuccess: true })
  // Its goods come before its partner: half of it must not be written.
  const isArriving = useCartStore(({ isBeingReplaced }) => isBeingReplaced)
  const run = async () => {
    const outcome = await runStage<Written>(({ commit }) => submit(commit))
    if (outcome.status === 'committed') setWritten(outcome.data)
  }
  return {
    written,
    isSubmitting: isArriving || (pending && written === null),
    handleSubmit: controller.runWithFinalizedEdits(() => void attempt(failureTitle, run)),
    closeWritten: () => {
      setWritten(null)
      release()
    },
  }
}

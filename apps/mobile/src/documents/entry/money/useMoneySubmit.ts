/*
 * Validates the form, runs the caller's write and keeps its result in state for the screen to
 * show. A failed validation ends quietly here, and an error that is thrown goes to the error
 * handler under the given title.
 */
import { useState } from 'react'
import { useErrorHandler } from '../../../services/errors/useErrorHandler'
import type { SubmittedForm } from '../../data/form/documentSubmit'
import { useDocumentSubmit } from '../../data/form/useDocumentSubmit'

export interface WrittenMoney {
  readonly billNo: string
  readonly amount: number
}

/** Writes the form's money once, and keeps what was written until the user has seen it. */
export function useMoneySubmit(
  form: SubmittedForm & { readonly validateNow: () => boolean },
  { label, failureTitle }: { readonly label: string; readonly failureTitle: string },
  write: () => Promise<WrittenMoney>,
) {
  const [written, setWritten] = useState<WrittenMoney>()
  const { handleErrorWithTitle } = useErrorHandler()
  // The loading flag below also tests written, so it ends with the result even if pending lasts
  // longer.
  const { pending, run } = useDocumentSubmit(form, { label, holdOnSuccess: true })
  return {
    written,
    isSubmitting: pending && !written,
    async submit(): Promise<void> {
      if (!form.validateNow()) return
      try {
        const outcome = await run(write)
        // Any other outcome leaves written unset, so no success is shown.
        if (outcome.status === 'committed') setWritten(outcome.data)
      } catch (error) {
        handleErrorWithTitle(error, failureTitle, label)
      }
    },
  }
}

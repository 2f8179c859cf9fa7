/*
 * Joins the form of a document to the queue of handoffs for its screen. The caller's apply step
 * sees the form and answers with a patch, which is then laid into the form while the consumer
 * takes care of order, voiding and errors.
 */
import type { DocumentForm } from '../screenData/form/useDocumentForm'
import { type HandoffConsumer, useDocumentHandoffConsumer } from './useDocumentHandoffConsumer'

export interface FormPatch<Values extends object> {
  readonly patch?: Partial<Values> | undefined
  readonly mode: 'append' | 'replace'
}

/** Nothing, when the form stays as it is. */
type FormAnswer<Values extends object> = FormPatch<Values> | undefined

interface FormHandoff<Values extends object, Handoff>
  extends Omit<HandoffConsumer<Handoff>, 'apply'> {
  readonly apply: (
    handoff: Handoff,
    screen: { readonly form: DocumentForm<Values> },
  ) => FormAnswer<Values> | Promise<FormAnswer<Values>>
}

/** Lets the form of a document begin with what another screen hands over. */
export function useDocumentScreen<Values extends object, Handoff>({
  form,
  handoff,
}: {
  readonly form: DocumentForm<Values>
  readonly handoff: FormHandoff<Values, Handoff>
}): void {
  useDocumentHandoffConsumer<Handoff>({
    ...handoff,
    // The consumer waits for this promise, so the patch is in the form before the next handoff is
    // applied, and a failure here is reported there.
    apply: async (taken) => {
      const result = await handoff.apply(taken, { form })
      if (result?.patch) form.applyHandoff(result.patch, { mode: result.mode })
    },
  })
}

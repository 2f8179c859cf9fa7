import { useMemo } from 'react'
import { createDocumentSubmit, type SubmittedForm } from './documentSubmit'
import { useSubmitGuard } from './useSubmitGuard'

/** With `holdOnSuccess` nothing more can be submitted until `release`: say, while the success is shown. */
export function useDocumentSubmit(
  { beginSubmit, finishSubmit }: SubmittedForm,
  { label, holdOnSuccess = false }: { readonly label: string; readonly holdOnSuccess?: boolean },
) {
  const { pending, guard } = useSubmitGuard(label)
  const submit = useMemo(
    () => createDocumentSubmit({ beginSubmit, finishSubmit }, guard, holdOnSuccess),
    [beginSubmit, finishSubmit, guard, holdOnSuccess],
  )
  return { pending, ...submit }
}

/*
 * Holds the state of a form in a store that is created with the component, and hands it to the
 * screen together with the operations on it. An operation sends an action through one reducer,
 * along with the cascades and the validation of the latest drawing, and the changed store draws
 * the screen again. validateNow reads the store itself, so it also sees a value that was set just
 * before it in the same handler.
 */
import { useMemo, useState } from 'react'
import { useStore } from 'zustand'
import { createStore } from 'zustand/vanilla'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import {
  type Cascades,
  createInitialState,
  type DocumentFormAction,
  type DocumentFormConfig,
  type DocumentFormState,
  deriveErrors,
  documentFormReducer,
  type FormCheck,
  type SubmitResult,
} from './documentForm'

export type DocumentForm<Values extends object> = DocumentFormState<Values> &
  FormOperations<Values> & { readonly isDirty: (field: keyof Values) => boolean }

type FormOperations<Values extends object> = ReturnType<typeof createForm<Values>>['operations']

/** The form of one screen. Its operations stay the same from drawing to drawing and take effect at once. */
export function useDocumentForm<Values extends object>({
  initial,
  onCascade: cascade,
  validate,
}: {
  readonly initial: Values | (() => Values)
  readonly onCascade?: Cascades<Values> | undefined
  readonly validate?: ((values: Values) => FormCheck) | undefined
}): DocumentForm<Values> {
  // The operations are created once, so they read both callbacks through this ref; captured
  // directly, they would stay those of the first drawing.
  const config = useLatestRef({ cascade, validate })
  // Only the first drawing's `initial` counts; a different one later is ignored, and reset takes
  // new starting values instead.
  const [{ store, operations }] = useState(() =>
    createForm(typeof initial === 'function' ? initial() : initial, () => config.current),
  )
  const state = useStore(store)
  // The same object for as long as the state is the same. isDirty answers for the state of this
  // drawing, not for the store of the moment.
  return useMemo(
    () => ({ ...state, ...operations, isDirty: (field) => state.dirty.has(field) }),
    [state, operations],
  )
}

function createForm<Values extends object>(
  initial: Values,
  readConfig: () => DocumentFormConfig<Values>,
) {
  const store = createStore(() => createInitialState(initial))
  const dispatch = (action: DocumentFormAction<Values>) =>
    store.setState((state) => documentFormReducer(state, action, readConfig()))
  const setMany = (patch: Partial<Values>, options: { readonly markDirty?: boolean } = {}) =>
    dispatch({ type: 'setMany', patch, ...options })
  return {
    store,
    operations: {
      setMany,
      setField: <Field extends keyof Values>(field: Field, value: Values[Field]) =>
        setMany(patchOf(field, value)),
      applyHandoff: (patch: Partial<Values>, { mode }: { readonly mode: 'append' | 'replace' }) =>
        dispatch({ type: 'applyHandoff', patch, mode }),
      /** Whether the form may be submitted. */
      validateNow(): boolean {
        const { validate } = readConfig()
        // Without a validation the stored errors are left untouched.
        if (!validate) return true
        const errors = deriveErrors(store.getState().values, validate)
        // Sent even when nothing is wrong, so that the reducer learns of the empty result too.
        dispatch({ type: 'setErrors', errors })
        return Object.keys(errors).length === 0
      },
      reset: (nextInitial?: Values) => dispatch({ type: 'reset', nextInitial }),
      beginSubmit: () => dispatch({ type: 'beginSubmit' }),
      finishSubmit: (result: SubmitResult) => dispatch({ type: 'finishSubmit', result }),
      resetSubmission: () => dispatch({ type: 'resetSubmission' }),
    },
  }
}

function patchOf<Values extends object, Field extends keyof Values>(
  field: Field,
  value: Values[Field],
): Partial<Values>
/**
 * TypeScript can't derive the precise type from a computed key, so the overload above states it
 * for the callers.
 */
function patchOf(field: PropertyKey, value: unknown): object {
  return { [field]: value }
}

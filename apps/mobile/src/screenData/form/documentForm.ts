/** The fields of a document that is being entered, and how far its submission is. */

export interface DocumentFormState<Values extends object> {
  readonly values: Values
  /** What `reset` goes back to. */
  readonly initial: Values
  /** The fields that the user has changed. */
  readonly dirty: ReadonlySet<keyof Values>
  readonly errors: FormErrors<Values>
  /** From the first check on, errors follow every change. */
  readonly errorsArmed: boolean
  readonly submission: Submission
}

export type FormErrors<Values extends object> = { readonly [Field in keyof Values]?: string }

export type Submission =
  | { readonly status: 'idle' | 'submitting' }
  | { readonly status: 'success'; readonly result: unknown }
  | { readonly status: 'error'; readonly error: Error }

export type SubmitResult =
  { readonly ok: true; readonly data: unknown } | { readonly ok: false; readonly error: Error }

export interface DocumentFormConfig<Values extends object> {
  readonly cascade?: Cascades<Values> | undefined
  readonly validate?: ((values: Values) => FormCheck) | undefined
}

/** What else changes with a field: by its new value, the one before and the form as it is by then. */
export type Cascades<Values extends object> = {
  readonly [Field in keyof Values]?: (
    next: Values[Field],
    previous: Values[Field],
    values: Values,
  ) => Partial<Values>
}

export type FormCheck =
  { readonly ok: true } | { readonly ok: false; readonly issues: readonly FormIssue[] }

interface FormIssue {
  /** Begins with the field. */
  readonly path: readonly PropertyKey[]
  readonly message: string
}

export type DocumentFormAction<Values extends object> =
  /** Unless it marks the fields as the user's, nothing else changes with them. */
  | {
      readonly type: 'setMany'
      readonly patch: Partial<Values>
      readonly markDirty?: boolean | undefined
    }
  /** Values from another screen. Unless they replace the form, what the user has changed stays. */
  | {
      readonly type: 'applyHandoff'
      readonly patch: Partial<Values>
      readonly mode: 'append' | 'replace'
    }
  | { readonly type: 'reset'; readonly nextInitial?: Values | undefined }
  | { readonly type: 'setErrors'; readonly errors: FormErrors<Values> }
  | { readonly type: 'beginSubmit' }
  | { readonly type: 'resetSubmission' }
  | { readonly type: 'finishSubmit'; readonly result: SubmitResult }

export function createInitialState<Values extends object>(
  values: Values,
): DocumentFormState<Values> {
  return {
    values: { ...values },
    initial: { ...values },
    dirty: new Set(),
    errors: {},
    errorsArmed: false,
    submission: { status: 'idle' },
  }
}

export function documentFormReducer<Values extends object>(
  state: DocumentFormState<Values>,
  action: DocumentFormAction<Values>,
  config: DocumentFormConfig<Values> = {},
): DocumentFormState<Values> {
  switch (action.type) {
    case 'setMany': {
      const { patch, markDirty = true } = action
      return applyPatch(state, patch, config, { markDirty, keepDirty: false })
    }
    case 'applyHandoff': {
      const isReplaced = action.mode === 'replace'
      const start = isReplaced ? { ...state, dirty: new Set<keyof Values>() } : state
      return applyPatch(start, action.patch, config, { markDirty: false, keepDirty: true })
    }
    case 'reset':
      return createInitialState(action.nextInitial ?? state.initial)
    case 'setErrors':
      return { ...state, errors: action.errors, errorsArmed: true }
    default: {
      const submission = advance(state.submission, action)
      return submission === state.submission ? state : { ...state, submission }
    }
  }
}

/** The first message for each field. */
export function deriveErrors<Values extends object>(
  values: Values,
  validate: (values: Values) => FormCheck,
): FormErrors<Values>
export function deriveErrors(values: object, validate: (values: object) => FormCheck): object {
  const check = validate(values)
  const issues = check.ok ? [] : check.issues
  return Object.fromEntries(
    issues
      .flatMap(({ path: [field], message }) => (field === undefined ? [] : [[field, message]]))
      .reverse(),
  )
}

type SubmissionAction = Extract<
  DocumentFormAction<object>,
  { readonly type: 'beginSubmit' | 'finishSubmit' | 'resetSubmission' }
>

/** A document that is written stays written until the form is reset. */
function advance(submission: Submission, action: SubmissionAction): Submission {
  const { status } = submission
  if (action.type === 'resetSubmission') return status === 'idle' ? submission : { status: 'idle' }
  if (action.type === 'beginSubmit') {
    return status === 'success' ? submission : { status: 'submitting' }
  }
  if (status !== 'submitting') return submission
  const { result } = action
  return result.ok
    ? { status: 'success', result: result.data }
    : { status: 'error', error: result.error }
}

interface PatchRules {
  readonly markDirty: boolean
  /** Fields that the user has changed keep their values. */
  readonly keepDirty: boolean
}

function applyPatch<Values extends object>(
  state: DocumentFormState<Values>,
  patch: Partial<Values>,
  config: DocumentFormConfig<Values>,
  rules: PatchRules,
): DocumentFormState<Values>
function applyPatch(
  state: DocumentFormState<Record<string, unknown>>,
  patch: Readonly<Record<string, unknown>>,
  { cascade, validate }: DocumentFormConfig<Record<string, unknown>>,
  { markDirty, keepDirty }: PatchRules,
): DocumentFormState<Record<string, unknown>> {
  const changed = Object.keys(patch).filter(
    (field) =>
      !(keepDirty && state.dirty.has(field)) && !Object.is(patch[field], state.values[field]),
  )
  const values = { ...state.values }
  for (const field of changed) values[field] = patch[field]
  // All fields first: what follows from one may depend on another.
  for (const field of markDirty ? changed : []) {
    Object.assign(values, cascade?.[field]?.(patch[field], state.values[field], values))
  }
  return {
    ...state,
    values,
    dirty: markDirty ? new Set([...state.dirty, ...changed]) : state.dirty,
    errors: validate && state.errorsArmed ? deriveErrors(values, validate) : state.errors,
  }
}

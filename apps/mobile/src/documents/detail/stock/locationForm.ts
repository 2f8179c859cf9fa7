/** The fields of a place in the warehouse while it is edited. */

export interface LocationValues {
  readonly name: string
  /**
   * Not limited to LOCATION_TYPES: an unknown type is kept on saving, and no chip is marked for
   * it.
   */
  readonly type: string
  /**
   * Null for a place at the top.
   */
  readonly parentId: string | null
  /** As it is typed. */
  readonly sortOrder: string
  readonly isDefault: boolean
  readonly status: string
  readonly remark: string
}

/**
 * A place as the database may hold it: each field but sortOrder can be null or absent. The order
 * is a number here and text in the form.
 */
export interface StoredLocation
  extends Partial<
    Omit<{ readonly [Field in keyof LocationValues]: LocationValues[Field] | null }, 'sortOrder'>
  > {
  readonly sortOrder: number
}

export interface LocationFormState {
  readonly values: LocationValues
  /**
   * A field without a key has no error.
   */
  readonly errors: { readonly [Field in keyof LocationValues]?: string }
  readonly showParentModal: boolean
  readonly isSaving: boolean
}

/**
 * The mapped type ties each field to its own value type, so isDefault cannot be set to a string.
 */
export type LocationFormAction =
  | {
      readonly [Field in keyof LocationValues]: {
        readonly type: 'SetField'
        readonly field: Field
        readonly value: LocationValues[Field]
      }
    }[keyof LocationValues]
  | { readonly type: 'SetType'; readonly value: string }
  | { readonly type: 'SetParent'; readonly value: string | null }
  | {
      readonly type:
        | 'ToggleDefault'
        | 'ToggleStatus'
        | 'OpenParentModal'
        | 'CloseParentModal'
        | 'BeginSubmit'
        | 'EndSubmit'
    }
  | {
      readonly type: 'SetError'
      readonly field: keyof LocationValues
      readonly message: string
    }

/**
 * Also supplies the defaults of a new place: type zone, order '0', active, at the top. Because ??
 * replaces only null and undefined, a stored false or 0 survives.
 */
export function buildInitialLocationValues(location?: StoredLocation | undefined): LocationValues {
  return {
    name: location?.name ?? '',
    type: location?.type ?? 'zone',
    parentId: location?.parentId ?? null,
    sortOrder: String(location?.sortOrder ?? 0),
    isDefault: location?.isDefault ?? false,
    status: location?.status ?? 'active',
    remark: location?.remark ?? '',
  }
}

export function initialLocationFormState(values: LocationValues): LocationFormState {
  return { values, errors: {}, showParentModal: false, isSaving: false }
}

export function locationFormReducer(
  state: LocationFormState,
  action: LocationFormAction,
): LocationFormState {
  const { values, errors } = state
  const change = (changes: Partial<LocationValues>) => ({
    ...state,
    values: { ...values, ...changes },
  })
  switch (action.type) {
    case 'SetField': {
      // Editing a field removes its own error and leaves those of other fields standing.
      const { [action.field]: _, ...others } = errors
      return { ...change({ [action.field]: action.value }), errors: others }
    }
    case 'SetType':
      return change({ type: action.value })
    case 'SetParent':
      // Choosing a place also closes the dialog, so the dialog needs no second action.
      return { ...change({ parentId: action.value }), showParentModal: false }
    case 'ToggleDefault':
      return change({ isDefault: !values.isDefault })
    case 'ToggleStatus':
      // Any status other than 'active' turns active.
      return change({ status: values.status === 'active' ? 'inactive' : 'active' })
    case 'OpenParentModal':
      return { ...state, showParentModal: true }
    case 'CloseParentModal':
      return { ...state, showParentModal: false }
    case 'BeginSubmit':
      return { ...state, isSaving: true }
    case 'EndSubmit':
      return { ...state, isSaving: false }
    case 'SetError':
      return { ...state, errors: { ...errors, [action.field]: action.message } }
  }
}

/** Which products of the list are chosen, to be changed together. */

export interface ProductBatchModeState {
  readonly mode: 'normal' | 'batch'
  readonly selected: ReadonlySet<string>
  /** They are being changed. */
  readonly updating: boolean
}

export type ProductBatchModeAction =
  | { readonly type: 'toggleBatchMode' | 'exitBatch' }
  | { readonly type: 'toggleSelection'; readonly id: string }
  | { readonly type: 'setUpdating'; readonly updating: boolean }

/**
 * Each call makes its own Set, so no two states share one.
 */
export function initialBatchModeState(): ProductBatchModeState {
  return { mode: 'normal', selected: new Set(), updating: false }
}

export function productBatchModeReducer(
  state: ProductBatchModeState,
  action: ProductBatchModeAction,
): ProductBatchModeState {
  switch (action.type) {
    case 'toggleBatchMode':
      // `updating` is carried over: leaving batch mode in the middle of a change doesn't end the
      // change, which only setUpdating does.
      return {
        ...state,
        mode: state.mode === 'batch' ? 'normal' : 'batch',
        selected: new Set(),
      }
    case 'exitBatch':
      return { ...state, mode: 'normal', selected: new Set() }
    case 'toggleSelection': {
      // The copy leaves the former state intact and gives the rows a new Set to notice. `delete`
      // returns false for an id that wasn't chosen, and just then it is added.
      const selected = new Set(state.selected)
      if (!selected.delete(action.id)) selected.add(action.id)
      return { ...state, selected }
    }
    case 'setUpdating':
      // The same object comes back when nothing changes, which lets React's useReducer skip a
      // draw.
      return action.updating === state.updating ? state : { ...state, updating: action.updating }
  }
}

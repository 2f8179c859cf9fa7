/** What is chosen on the screen that picks colours or sizes, and what was made up there. */

export interface PickerItem {
  readonly id: string
}

/**
 * The reducer replaces sets and lists instead of changing them, so a state handed out earlier
 * stays as it was.
 */
export interface AttributePickerState<Item extends PickerItem> {
  readonly selectedIds: ReadonlySet<string>
  /** Oldest first. */
  readonly createdItems: readonly Item[]
  readonly searchQuery: string
  /** While a new one is being created. */
  readonly isSubmitting: boolean
}

/**
 * Ids sent with toggle aren't checked against any list, and isSize tells setQuery which kind of
 * attribute the text is for.
 */
export type AttributePickerAction<Item extends PickerItem> =
  | { readonly type: 'toggle' | 'removeCreated'; readonly id: string }
  | { readonly type: 'setQuery'; readonly text: string; readonly isSize: boolean }
  | { readonly type: 'createStarted' | 'createFailed' }
  | { readonly type: 'createSucceeded'; readonly item: Item }
  | { readonly type: 'pruneToValidIds'; readonly validIds: ReadonlySet<string> }

export function initialPickerState<Item extends PickerItem>(
  selectedIds: Iterable<string> = [],
): AttributePickerState<Item> {
  return {
    selectedIds: new Set(selectedIds),
    createdItems: [],
    searchQuery: '',
    isSubmitting: false,
  }
}

export function pickerReducer<Item extends PickerItem>(
  state: AttributePickerState<Item>,
  action: AttributePickerAction<Item>,
): AttributePickerState<Item> {
  const { selectedIds, createdItems } = state
  switch (action.type) {
    case 'toggle': {
      const isChosen = selectedIds.has(action.id)
      const others = without(selectedIds, action.id)
      // The set is rebuilt either way; an id that is switched on goes last in the order of
      // iteration.
      return { ...state, selectedIds: isChosen ? others : new Set([...others, action.id]) }
    }
    case 'setQuery': {
      // Sizes are searched in capitals, so "xl" is kept as "XL", while the text for a colour stays
      // as typed.
      const searchQuery = action.isSize ? action.text.toUpperCase() : action.text
      // Handing back the same state lets a caller that compares by identity see that nothing
      // changed.
      return searchQuery === state.searchQuery ? state : { ...state, searchQuery }
    }
    case 'createStarted':
      return { ...state, isSubmitting: true }
    case 'createFailed':
      return { ...state, isSubmitting: false }
    case 'createSucceeded': {
      const { item } = action
      // An item whose id is already listed is chosen again but not added twice, and the older
      // entry stays. The query is emptied and the submission ends in both cases.
      const isKnown = createdItems.some(({ id }) => id === item.id)
      return {
        selectedIds: new Set([...selectedIds, item.id]),
        createdItems: isKnown ? createdItems : [...createdItems, item],
        searchQuery: '',
        isSubmitting: false,
      }
    }
    case 'removeCreated':
      return {
        ...state,
        selectedIds: without(selectedIds, action.id),
        createdItems: createdItems.filter(({ id }) => id !== action.id),
      }
    case 'pruneToValidIds': {
      const valid = [...selectedIds].filter((id) => action.validIds.has(id))
      // Filtering can only drop ids, so an equal count means none was lost. With a, b and c chosen
      // and only a and c valid, 2 of 3 remain and a new set is made. The created items aren't
      // consulted, so validIds must hold their ids too if they are to stay chosen.
      return valid.length === selectedIds.size ? state : { ...state, selectedIds: new Set(valid) }
    }
    default:
      return state
  }
}

function without(ids: ReadonlySet<string>, id: string): ReadonlySet<string> {
  return new Set([...ids].filter((other) => other !== id))
}

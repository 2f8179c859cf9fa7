/** A post while it is being written. */

export const MAX_IMAGES = 3

export type NewArrivalPicker = 'marketplace' | 'category'

/**
 * Image is left generic because the form only counts, orders and drops pictures and doesn't look
 * inside them.
 */
export interface NewArrivalsFormState<Image> {
  readonly title: string
  readonly description: string
  readonly shopAddress: string
  readonly images: readonly Image[]
  readonly marketplace: string | undefined
  readonly category: string | undefined
  /**
   * Null while no picker is open. One field serves both kinds, so two pickers can't be open at
   * once.
   */
  readonly activeModal: NewArrivalPicker | null
}

export interface NewArrivalFormDefaults {
  readonly marketplace?: string | undefined
  readonly category?: string | undefined
  readonly shopAddress?: string | undefined
}

/**
 * The shape of an existing post as the form takes it in: title and images are required, the rest
 * may be absent.
 */
type PostFields<Image> = Pick<NewArrivalsFormState<Image>, 'title' | 'images'> &
  NewArrivalFormDefaults & { readonly description?: string | undefined }

export type NewArrivalsFormAction<Image> =
  | { readonly type: 'setTitle' | 'setDescription' | 'setShopAddress'; readonly value: string }
  | { readonly type: 'addImages' | 'setImages'; readonly files: readonly Image[] }
  | { readonly type: 'removeImage'; readonly index: number }
  | { readonly type: 'selectMarketplace' | 'selectCategory'; readonly name: string }
  | { readonly type: 'openModal'; readonly kind: NewArrivalPicker }
  | { readonly type: 'closeModal' }
  | { readonly type: 'hydrateFromPost'; readonly payload: PostFields<Image> }

export interface NewArrivalFieldError {
  readonly field: 'title' | 'images' | 'marketplace' | 'category'
  readonly message: string
}

/**
 * A missing shop address becomes '' because the field is edited as text, while marketplace and
 * category stay undefined until something is picked.
 */
export function initialNewArrivalsFormState<Image>({
  shopAddress = '',
  marketplace,
  category,
}: NewArrivalFormDefaults = {}): NewArrivalsFormState<Image> {
  const empty = { title: '', description: '', images: [], activeModal: null }
  return { ...empty, shopAddress, marketplace, category }
}

/**
 * Text, removal and picker actions that change nothing return the same state object, which lets
 * React skip a render. Adding, replacing, selecting and hydrating build a new object each time.
 */
export function newArrivalsFormReducer<Image>(
  state: NewArrivalsFormState<Image>,
  action: NewArrivalsFormAction<Image>,
): NewArrivalsFormState<Image> {
  switch (action.type) {
    case 'setTitle':
      return action.value === state.title ? state : { ...state, title: action.value }
    case 'setDescription':
      return action.value === state.description ? state : { ...state, description: action.value }
    case 'setShopAddress':
      return action.value === state.shopAddress ? state : { ...state, shopAddress: action.value }
    case 'addImages':
      // Pictures already there come first, so the overflow is cut from the new ones: two present
      // plus four added makes six, and only the first added one stays.
      return { ...state, images: [...state.images, ...action.files].slice(0, MAX_IMAGES) }
    case 'setImages':
      // Replaces the pictures instead of appending, under the same limit.
      return { ...state, images: action.files.slice(0, MAX_IMAGES) }
    case 'removeImage': {
      // Without this check an index of -1 or 3 on three pictures would remove nothing yet still
      // produce a new state.
      const isThere = action.index >= 0 && action.index < state.images.length
      if (!isThere) return state
      return { ...state, images: state.images.filter((_, index) => index !== action.index) }
    }
    case 'selectMarketplace':
      // Choosing also closes the picker, so no separate closeModal has to follow.
      return { ...state, marketplace: action.name, activeModal: null }
    case 'selectCategory':
      return { ...state, category: action.name, activeModal: null }
    case 'openModal':
      return showPicker(state, action.kind)
    case 'closeModal':
      return showPicker(state, null)
    case 'hydrateFromPost': {
      // What remains after the three named fields is marketplace, category and shop address, which
      // seed a blank state. Nothing typed earlier survives, and a missing description becomes ''
      // so that trimming it later works.
      const { title, description = '', images, ...defaults } = action.payload
      return {
        ...initialNewArrivalsFormState<Image>(defaults),
        title,
        description,
        images: images.slice(0, MAX_IMAGES),
      }
    }
    default:
      return state
  }
}

export function validationErrors(
  state: NewArrivalsFormState<unknown>,
): readonly NewArrivalFieldError[] {
  // Each entry is an error or false, and their order is the order of the messages. A title of
  // blanks counts as missing, and so does an empty marketplace or category.
  const errors: readonly (NewArrivalFieldError | false)[] = [
    state.title.trim() === '' && { field: 'title', message: '请输入标题' },
    state.images.length === 0 && { field: 'images', message: '请至少上传1张图片' },
    !state.marketplace && { field: 'marketplace', message: '请选择商贸城' },
    !state.category && { field: 'category', message: '请选择商品类型' },
  ]
  return errors.filter((error) => error !== false)
}

export function isValid(state: NewArrivalsFormState<unknown>): boolean {
  return validationErrors(state).length === 0
}

/**
 * Doesn't validate: marketplace and category can still be undefined here, so isValid has to be
 * asked first.
 */
export function buildSubmitDraft<Image>(
  { title, description, marketplace, category, images, shopAddress }: NewArrivalsFormState<Image>,
  withShopAddress: boolean,
) {
  // An empty description is sent as undefined, but an empty shop address stays ''. When
  // withShopAddress is false the shopAddress key is absent altogether, since spreading false adds
  // nothing.
  return {
    title: title.trim(),
    description: description.trim() || undefined,
    marketplace,
    category,
    images,
    ...(withShopAddress && { shopAddress: shopAddress.trim() }),
  }
}

/** What the next post begins with. */
export function buildPersistedDefaults(
  { marketplace, category, shopAddress }: NewArrivalsFormState<unknown>,
  withShopAddress: boolean,
): NewArrivalFormDefaults {
  // Title, description and pictures belong to one post and aren't carried over. The address is
  // kept exactly as typed, blanks included.
  return { marketplace, category, ...(withShopAddress && { shopAddress }) }
}

function showPicker<Image>(
  state: NewArrivalsFormState<Image>,
  activeModal: NewArrivalPicker | null,
): NewArrivalsFormState<Image> {
  // Closing with nothing open, or opening the picker already shown, keeps the same state object.
  return activeModal === state.activeModal ? state : { ...state, activeModal }
}

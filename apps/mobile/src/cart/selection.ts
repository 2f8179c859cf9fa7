/** The control that a product gets in a list from which goods are picked into a cart. */

import type { PendingSkuCatalogEntry } from '@corvane/shared/catalog'
import type { CartItem } from './line'
import { policyOf } from './policies/policies'
import type { CartScene } from './scenes'
import { resolveCartLineQuantityState } from './spec/quantityState'

export type SelectionStatus = 'unselected' | 'selected' | 'pendingRefinement'

/** "aggregatedDuplicateLines" stands for several lines of one product. */
export type ProductSelectionLineMode = 'singleLine' | 'aggregatedDuplicateLines'

export type SelectionActionMode = 'inventoryToggle' | 'add' | 'removeOnly' | 'readonly' | 'stepper'

export interface SelectedRow {
  readonly item?: CartItem | undefined
  readonly scene: CartScene
  /** Whether the list gives one product or several. */
  readonly selectionMode?: 'single' | 'multiple' | undefined
  readonly lineMode?: ProductSelectionLineMode | undefined
  /** In a list that gives one product: this is the one. */
  readonly isSelectedSingle?: boolean | undefined
}

export interface CartItemSelectionState {
  readonly selectionStatus: SelectionStatus
  readonly pendingEntries: readonly PendingSkuCatalogEntry[]
  readonly allocatedQuantity: number
  readonly usesSkuQuantityAsSource: boolean
  readonly canMutateOuterQuantity: boolean
  readonly canOpenRefinementInScene: boolean
  readonly shouldEnableSelectionRefinement: boolean
  readonly shouldUseReadonlySelectionQuantity: boolean
  readonly selectionActionMode: SelectionActionMode
  readonly productSelectionLineMode: ProductSelectionLineMode
  readonly isSelected: boolean
  readonly isPendingRefinement: boolean
}

/**
 * Without a line in the cart the quantity state is undefined, so the fallbacks hold: no pending
 * entries, 0 allocated, an outer quantity that may change and the action "add".
 */
export function deriveCartItemSelectionState(row: SelectedRow): CartItemSelectionState {
  const { item, scene, selectionMode = 'multiple', lineMode = 'singleLine' } = row
  // The row's scene is spread last, so it wins over a scene that the item carries itself.
  const state = item && resolveCartLineQuantityState({ ...item, scene })
  const selectionStatus = getSelectionStatus(item, scene)
  const isPicked = selectionStatus === 'selected'
  // In a list that gives one product the caller's flag alone decides. The status still comes from
  // the cart line, so a submittable line without the flag has the status "selected" while
  // `isSelected` is false.
  const isSelected = selectionMode === 'single' ? row.isSelectedSingle === true : isPicked
  const mayRefine = canOpenRefinementInScene(item, scene)
  // This gets the raw row without the defaults from above. That works because a missing mode
  // equals neither "single" nor "aggregatedDuplicateLines", just like the defaults.
  const selectionActionMode = resolveActionMode(row)
  return {
    selectionStatus,
    pendingEntries: state?.pendingCatalogEntries ?? [],
    allocatedQuantity: state?.allocatedQuantity ?? 0,
    usesSkuQuantityAsSource: state?.requiresSpecSelectionForIncrement ?? false,
    canMutateOuterQuantity: state?.outerQuantityMutable ?? true,
    canOpenRefinementInScene: mayRefine,
    shouldEnableSelectionRefinement:
      scene !== 'inventoryCheck' &&
      (isSelected || selectionStatus === 'pendingRefinement') &&
      !state?.integrityError &&
      mayRefine,
    shouldUseReadonlySelectionQuantity:
      selectionActionMode === 'readonly' || selectionActionMode === 'removeOnly',
    selectionActionMode,
    productSelectionLineMode: lineMode,
    isSelected,
    isPendingRefinement: selectionMode === 'multiple' && selectionStatus === 'pendingRefinement',
  }
}

export function getSelectionStatus(item: CartItem | undefined, scene: CartScene): SelectionStatus {
  if (!item) return 'unselected'
  // While stock is counted a line is picked as soon as it exists. This must come before the submit
  // test, or a line that can't be submitted yet would show as pending in a count.
  if (scene === 'inventoryCheck') return 'selected'
  return resolveCartLineQuantityState({ ...item, scene }).canSubmit
    ? 'selected'
    : 'pendingRefinement'
}

/** Its stepper is locked: one piece more takes a colour and a size. */
export function usesSkuQuantityAsSource(item: CartItem, scene: CartScene): boolean {
  return resolveCartLineQuantityState({ ...item, scene }).requiresSpecSelectionForIncrement
}

export function canMutateOuterQuantity(item: CartItem, scene: CartScene): boolean {
  return resolveCartLineQuantityState({ ...item, scene }).outerQuantityMutable
}

/**
 * Goods with several specs can be refined in each scene. For others, and for a product without a
 * line, the scene's policy decides.
 */
export function canOpenRefinementInScene(
  item: Pick<CartItem, 'specMode'> | undefined,
  scene: CartScene,
): boolean {
  return item?.specMode === 'multi' || policyOf(scene).allowSingleSpecRefinement
}

export function resolveProductSelectionLineMode(lineCount = 1): ProductSelectionLineMode {
  return lineCount > 1 ? 'aggregatedDuplicateLines' : 'singleLine'
}

function resolveActionMode({
  item,
  scene,
  selectionMode,
  lineMode,
}: SelectedRow): SelectionActionMode {
  // The order of the tests matters: the scene outranks the list's mode, and a broken line must be
  // caught before `canSubmit` is asked, so that it can only be removed.
  if (scene === 'inventoryCheck') return 'inventoryToggle'
  if (selectionMode === 'single' || !item) return 'add'
  const state = resolveCartLineQuantityState({ ...item, scene })
  if (state.integrityError) return 'removeOnly'
  // A line that can't be submitted shows its quantity if its colours and sizes can be opened to
  // complete it, otherwise removal is what remains.
  if (!state.canSubmit) return canOpenRefinementInScene(item, scene) ? 'readonly' : 'removeOnly'
  // Two lines of one product get "readonly" even if the outer quantity is mutable, as one stepper
  // can't stand for both.
  const isOneStepper = state.outerQuantityMutable && lineMode !== 'aggregatedDuplicateLines'
  return isOneStepper ? 'stepper' : 'readonly'
}

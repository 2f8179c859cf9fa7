import {
  buildEditableSkuBreakdown,
  DEFAULT_SKU_IDENTIFIERS,
  isMatrixSkuState,
  type SkuBreakdown,
  type SkuCatalogColor,
  type SkuCatalogSize,
} from '@corvane/shared/catalog'
import { createContext, type ReactNode, useContext, useMemo, useRef } from 'react'
import { shallow } from 'zustand/shallow'
import { useIsDeviceOffline } from '../../../services/offline/useIsDeviceOffline'
import { type CartItem, ensureCartSkuState } from '../../line'
import { resolveCartDisplayRatio } from '../../packs'
import { shouldDisableOfflineCatalogExpansion } from '../../policies/catalogExpansion'
import { policyOf } from '../../policies/policies'
import {
  buildCartItemPricingViewModel,
  type CartItemPricingViewModel,
  toCartItemPriceShapeSource,
} from '../../pricing/shape'
import {
  type DraftDisplayFields,
  resolveDraftForceSessionMixed,
  toCartDisplayFields,
} from '../../purchaseDraft/display'
import type { CartScene } from '../../scenes'
import { usesSkuQuantityAsSource } from '../../selection'
import { valuesOfAxis } from '../attributes/choice'
import { CartLineContext } from '../edit/useTypedChanges'
import type { AttributeItem, AttributeType } from '../stores/attributeStore'
import type { LineItemConfig, LineItemOverrides } from './config'
import { type SkuRefinementActions, useSkuRefinementActions } from './useLineActions'
import { useCartItemBinding } from './useLineBinding'

interface LineHost {
  readonly index?: number | undefined
  readonly isHighlighted?: boolean | undefined
  readonly onCreateAttribute?:
    | ((type: AttributeType, name: string) => Promise<AttributeItem>)
    | undefined
  /** When the user begins to work on the line. */
  readonly onInteractionStart?: (() => void) | undefined
  readonly onEditNewProductDraft?: (() => void) | undefined
  readonly suppressRefinementPanelPricing?: boolean | undefined
}

export interface ProductItemProviderProps extends LineHost {
  readonly scene?: CartScene | undefined
  readonly itemId?: string | undefined
  /** For a line that is in no cart. */
  readonly data?: CartItem | undefined
  readonly config?: LineItemOverrides | undefined
  readonly onDeleteAttribute?: ((type: AttributeType, id: string) => void) | undefined
  readonly children: ReactNode
}

export interface ProductItem extends LineHost, SkuRefinementActions, LineFacts {
  readonly scene: CartScene | undefined
  readonly itemId: string | undefined
  /** The line as it is shown, in pieces. */
  readonly data: CartItem
  readonly config: LineItemConfig
  readonly globalColors: readonly SkuCatalogColor[]
  readonly globalSizes: readonly SkuCatalogSize[]
  /** The figures of the SKUs account for all stock of the product. */
  readonly canAccuratelyCalculate: boolean
  readonly hasRefinedSkus: boolean
  /** The line takes no colours or sizes that the catalogue lacks. */
  readonly disableCatalogExpansion: boolean
}

/** What follows from the line alone. */
interface LineFacts extends LineRules {
  /** Quantities by colour and size; empty on a line that isn't split. */
  readonly skuBreakdown: SkuBreakdown
  readonly productColors: readonly SkuCatalogColor[]
  readonly productSizes: readonly SkuCatalogSize[]
  /** Those that the product has already. */
  readonly lockedColorIds: readonly string[]
  readonly lockedSizeIds: readonly string[]
}

/** Which of its parts a line shows. */
interface LineRules {
  readonly isNewProductDraft: boolean
  readonly showSpecModePicker: boolean
  readonly showSkuMatrix: boolean
  /** The quantity is the sum of the cells. */
  readonly quantityLocked: boolean
  /** What a draft with colours and sizes costs, where that is not what the line holds. */
  readonly displayCartPricing: DraftDisplayFields | null
  readonly pricingViewModel: CartItemPricingViewModel
}

const ProductItemContext = createContext<ProductItem | undefined>(undefined)

export function useProductItemContext(): ProductItem {
  const item = useContext(ProductItemContext)
  if (!item) throw new Error('useProductItemContext must be used within a ProductItemProvider')
  return item
}

/** Around the views of one line. Key it by the line's id: a recycled row must not keep what another one held. */
export function ProductItemProvider({
  scene,
  itemId,
  data: initialData,
  config: userConfig,
  onDeleteAttribute,
  children,
  ...host
}: ProductItemProviderProps) {
  if (!initialData && !(scene && itemId)) {
    throw new Error('ProductItemProvider requires data or scene+itemId')
  }
  const binding = useCartItemBinding({ scene, itemId, initialData, userConfig })
  const { data, config } = binding
  const actions = useSkuRefinementActions({ scene, itemId, data, config, onDeleteAttribute })
  const facts = useMemo(() => deriveLineFacts(data, config, scene), [data, config, scene])
  const isOffline = useIsDeviceOffline()
  const disableCatalogExpansion =
    scene !== undefined && shouldDisableOfflineCatalogExpansion(isOffline, scene)
  const item = useSteadyRecord({
    ...host,
    ...binding,
    ...actions,
    ...facts,
    scene,
    itemId,
    disableCatalogExpansion,
  })
  const displayRatio = resolveCartDisplayRatio(data)
  const line = useMemo(
    () => (scene && itemId ? { scene, itemId, displayRatio } : undefined),
    [scene, itemId, displayRatio],
  )
  return (
    <CartLineContext value={line}>
      <ProductItemContext value={item}>{children}</ProductItemContext>
    </CartLineContext>
  )
}

/** The same record until one of its fields changes: the views of a line stay still while others are edited. */
function useSteadyRecord<Item extends object>(next: Item): Item {
  const kept = useRef(next)
  if (!shallow(kept.current, next)) kept.current = next
  return kept.current
}

function deriveLineFacts(
  data: CartItem,
  config: LineItemConfig,
  scene: CartScene | undefined,
): LineFacts {
  const skuState = ensureCartSkuState(data)
  const skuBreakdown = buildEditableSkuBreakdown(skuState)
  const catalog = isMatrixSkuState(skuState) ? skuState.catalog : undefined
  return {
    ...deriveLineRules(data, config, scene),
    skuBreakdown,
    productColors: valuesOfAxis({ skuBreakdown }, 'color').filter(
      ({ name }) => name !== DEFAULT_SKU_IDENTIFIERS.COLOR_NAME,
    ),
    productSizes: valuesOfAxis({ skuBreakdown }, 'size')
      .filter(({ name }) => name !== DEFAULT_SKU_IDENTIFIERS.SIZE_NAME)
      .map((size) => ({ ...size, sortOrder: 0 })),
    lockedColorIds: catalog?.lockedColorIds ?? [],
    lockedSizeIds: catalog?.lockedSizeIds ?? [],
  }
}

export function deriveLineRules(
  data: CartItem,
  { enableSkuRefinement }: LineItemConfig,
  scene: CartScene | undefined,
): LineRules {
  const isNewProductDraft = data.isNewProductDraft === true
  const canRefine = enableSkuRefinement && !data.customFields?.inventorySale
  const mayHaveMatrix =
    data.specMode === 'multi' || !scene || policyOf(scene).allowSingleSpecRefinement
  return {
    isNewProductDraft,
    showSpecModePicker: canRefine && isNewProductDraft,
    showSkuMatrix: canRefine && !isNewProductDraft && mayHaveMatrix,
    quantityLocked: usesSkuQuantityAsSource(
      { ...data, skuState: ensureCartSkuState(data) },
      scene ?? data.scene,
    ),
    displayCartPricing: toCartDisplayFields(data),
    pricingViewModel: buildCartItemPricingViewModel({
      ...toCartItemPriceShapeSource(data),
      scene,
      displayRatio: resolveCartDisplayRatio(data),
      forceSessionMixed: resolveDraftForceSessionMixed(data),
    }),
  }
}

/** Which prices the colours and sizes of a cart line show and take, by the scene and the viewer's rights. */

import {
  type CatalogSku,
  displayUnitPrice,
  resolveActivePrice,
  type SkuAllocation,
} from '@corvane/shared/catalog'
import {
  type PriceKind,
  readExplicitPrice,
  readSkuPrice,
  resolvePriceKindForCartScene,
} from '@corvane/shared/money'
import type { CartScene } from '../../scenes'

/** The last three are product forms. */
export type MatrixHost =
  | 'sales'
  | 'purchase-bound'
  | 'purchase-line-draft'
  | 'inventoryCheck'
  | 'catalog-create'
  | 'purchase-product-editor'
  | 'archive-edit'

/**
 * Host and rights settle which columns appear and take input; price kind, read mode and fallback
 * settle what stands in them. Both halves come from one resolver so that they agree on the scene.
 */
export interface CartMatrixScenePolicy {
  readonly host: MatrixHost
  readonly priceKind: PriceKind
  readonly canViewCost: boolean
  readonly canEditCost: boolean
  readonly canEditRetail: boolean
  /** What the retail column shows: the price of the deal, or the one in the catalogue. */
  readonly retailReadMode: 'dealUnitPrice' | 'archiveRetail' | 'none'
  /** What a cell without a price of its own shows. */
  readonly catalogFallbackField: 'retailPrice' | 'costPrice' | 'none'
}

export interface MatrixRowPrices {
  readonly costPrice: number | null
  readonly retailPrice: number | null
}

/**
 * Typed as plain strings so that includes accepts any host name, while satisfies still checks each
 * entry against MatrixHost.
 */
const COST_HOSTS: readonly string[] = [
  'catalog-create',
  'purchase-product-editor',
  'purchase-line-draft',
  'purchase-bound',
  'archive-edit',
] satisfies readonly MatrixHost[]

const RETAIL_HOSTS: readonly string[] = [
  'catalog-create',
  'purchase-product-editor',
  'purchase-line-draft',
  'sales',
  'archive-edit',
] satisfies readonly MatrixHost[]

/**
 * A host without an entry reads as "none": its retail price is null.
 */
const RETAIL_READ_MODES: {
  readonly [host in MatrixHost]?: CartMatrixScenePolicy['retailReadMode']
} = { sales: 'dealUnitPrice', 'purchase-line-draft': 'archiveRetail' }

export function resolveCartMatrixScenePolicy({
  scene,
  isNewProductDraft,
  enablePriceEdit,
  canViewPurchasePrice,
}: {
  readonly scene: CartScene
  readonly isNewProductDraft: boolean
  readonly enablePriceEdit: boolean
  readonly canViewPurchasePrice: boolean
}): CartMatrixScenePolicy {
  // The price kind comes first, since the host, the right to see costs and the fallback all depend
  // on it.
  const priceKind = resolvePriceKindForCartScene(scene)
  const host = resolveHost(scene, isNewProductDraft, priceKind)
  // Needs both a cost scene and the viewer's right; holding the right reveals no cost column in a
  // sale.
  const canViewCost = priceKind === 'cost' && canViewPurchasePrice
  const fallback = priceKind === 'retail' ? 'retailPrice' : 'costPrice'
  // A transfer shares the host of a sale and so has a retail column. It is ruled out by name for
  // editing, which leaves the price visible but locked.
  return {
    host,
    priceKind,
    canViewCost,
    canEditCost: enablePriceEdit && canViewCost && matrixHostHasCostColumn(host),
    canEditRetail:
      enablePriceEdit && matrixHostHasRetailColumn(host) && scene !== 'inventoryTransfer',
    retailReadMode: RETAIL_READ_MODES[host] ?? 'none',
    catalogFallbackField: host === 'inventoryCheck' ? 'none' : fallback,
  }
}

/** Its prices are what the shop pays: not everybody may see them. */
export function isSensitiveCostScene(scene: CartScene | undefined): boolean {
  // An unknown scene counts as not sensitive.
  return scene !== undefined && resolvePriceKindForCartScene(scene) === 'cost'
}

export function matrixHostHasCostColumn(host: string): boolean {
  return COST_HOSTS.includes(host)
}

export function matrixHostHasRetailColumn(host: string): boolean {
  return RETAIL_HOSTS.includes(host)
}

/**
 * Of the hosts in MatrixHost, inventoryCheck alone is in neither list.
 */
export function matrixHostHasDealUnitPriceColumn(host: string): boolean {
  return matrixHostHasCostColumn(host) || matrixHostHasRetailColumn(host)
}

/** In the unit in which the line is shown. */
export function resolveCartMatrixRowPrices({
  policy,
  allocation,
  catalogSku,
  displayRatio,
}: {
  readonly policy: CartMatrixScenePolicy
  /** Missing while the size has no cell. */
  readonly allocation?: SkuAllocation | undefined
  readonly catalogSku?: Pick<CatalogSku, 'retailPrice' | 'costPrice'> | undefined
  readonly displayRatio: number | null
}): MatrixRowPrices {
  const { priceKind, retailReadMode, catalogFallbackField } = policy
  // The field is just tested for "none"; the price kind picks which catalogue price is read.
  const fallback = catalogFallbackField === 'none' ? undefined : readSkuPrice(catalogSku, priceKind)
  // Undefined becomes null, yet a price of 0 is still shown as a price. With a ratio of 3, a price
  // of 59 a piece reads 177.
  const shown = (price: number | undefined) =>
    price === undefined ? null : displayUnitPrice(price, displayRatio)
  // The cell's own price wins over the catalogue. Because of ??, a price of 0 isn't replaced.
  const dealPrice = shown(resolveActivePrice(allocation) ?? fallback)
  // The archive price has no fallback: for a new product the cell stays empty until one is given.
  const retailPrices = {
    dealUnitPrice: dealPrice,
    archiveRetail: shown(readExplicitPrice(allocation?.archiveRetailPrice)),
    none: null,
  }
  // The deal price stands under cost in a cost scene; under retail it appears when the policy
  // reads the deal price.
  return {
    costPrice: priceKind === 'cost' ? dealPrice : null,
    retailPrice: retailPrices[retailReadMode],
  }
}

function resolveHost(
  scene: CartScene,
  isNewProductDraft: boolean,
  priceKind: PriceKind,
): MatrixHost {
  // The special cases must come before the price kind. Otherwise a new product in a purchase would
  // become purchase-bound and lose its retail column. A count stays a count even for a draft.
  if (scene === 'inventoryCheck') return scene
  if (scene === 'purchase' && isNewProductDraft) return 'purchase-line-draft'
  return priceKind === 'retail' ? 'sales' : 'purchase-bound'
}

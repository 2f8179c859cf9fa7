/** Who supplies a purchase: the whole order, and each of its lines. */

import { resolveSupplierDisplayName } from '@corvane/shared/ledger'
import type { CartItem } from '../../../cart/line'
import type { ShowAlert } from '../../../platform/alertQueue'
import type { ProductSupplierPrice } from '../../../queries/products/searchProduct'
import type { PickedSupplier } from '../../../services/selectorResults'

/** For a supplier whose name isn't known. */
export const PURCHASE_SUPPLIER_NAME_FALLBACK = '供应商'

type SuppliedLine = Pick<CartItem, 'supplierId' | 'supplierName'>

export interface LineSupplier {
  readonly supplierId: string
  readonly supplierName: string
}

export interface SupplierOption extends LineSupplier {
  readonly isDefault: boolean
}

export interface SupplierHydration {
  readonly itemId: string
  readonly updates: Partial<LineSupplier>
}

export interface SuppliedProduct extends SuppliedLine {
  readonly allSuppliers?: readonly Pick<ProductSupplierPrice, 'id' | 'name'>[] | undefined
}

export function displayNameOf(name: string | null | undefined): string {
  return name?.trim() || PURCHASE_SUPPLIER_NAME_FALLBACK
}

export function isPurchaseSupplierDisplayNameMissing(name: string | null | undefined): boolean {
  return displayNameOf(name) === PURCHASE_SUPPLIER_NAME_FALLBACK
}

/** Whom a cart is bought from while nobody has said so: the supplier of its first line that has one. */
export function resolvePurchaseSceneSupplierFromItems(
  lines: readonly SuppliedLine[],
): PickedSupplier | null {
  const line = lines.find(({ supplierId }) => supplierId)
  if (!line?.supplierId) return null
  return { id: line.supplierId, name: displayNameOf(line.supplierName) }
}

/** Undefined when neither the order nor a line names anybody. */
export function resolvePurchaseSupplierIdFromScene({
  headerSupplierId,
  cartItem,
  cartItems,
}: {
  readonly headerSupplierId: string | null | undefined
  readonly cartItem?: SuppliedLine | undefined
  readonly cartItems: readonly SuppliedLine[]
}): string | undefined {
  const ofCart = resolvePurchaseSceneSupplierFromItems(cartItems)?.id
  return headerSupplierId || cartItem?.supplierId || ofCart
}

/** Of a product that is added to the purchase. */
export function resolveSupplierForProduct({
  explicitSupplierId,
  explicitSupplierName,
  selectedSupplier,
  product: { supplierId: ownId, supplierName: ownName, allSuppliers = [] },
}: {
  readonly explicitSupplierId?: string | undefined
  readonly explicitSupplierName?: string | undefined
  readonly selectedSupplier: PickedSupplier | null | undefined
  readonly product: SuppliedProduct
}): LineSupplier {
  const onlyId = allSuppliers.length === 1 ? allSuppliers[0]?.id : undefined
  const supplierId = explicitSupplierId || selectedSupplier?.id || ownId || onlyId || ''
  const selectedName = selectedSupplier?.id === supplierId ? selectedSupplier.name : undefined
  const knownName = allSuppliers.find(({ id }) => id === supplierId)?.name
  const supplierName =
    explicitSupplierName || selectedName || resolveSupplierDisplayName(ownName ?? '', knownName)
  return { supplierId, supplierName }
}

/** Asks only when there is a choice. Undefined: the user chose nobody, and the product isn't bought. */
export async function handleSupplierSelection({
  productCode,
  suppliers = [],
  alertFn,
}: {
  readonly productCode: string
  readonly suppliers: readonly SupplierOption[] | undefined
  readonly alertFn: ShowAlert
}): Promise<LineSupplier | undefined> {
  const [first] = suppliers
  if (!first) return { supplierId: '', supplierName: '' }
  if (suppliers.length === 1) return first
  const choices = suppliers.map((supplier) => ({
    supplier,
    text: supplier.supplierName + (supplier.isDefault ? ' (默认)' : ''),
  }))
  const answer = await alertFn({
    title: '选择供应商',
    message: `商品“${productCode}”有多个供应商，请选择：`,
    buttons: [...choices, { text: '取消', style: 'cancel' }],
  })
  return choices.find((choice) => choice === answer)?.supplier
}

/** Lines of another supplier keep him: who delivered them before is still known. */
export function computeSupplierHydrationUpdates({
  items,
  selectedSupplier,
}: {
  readonly items: readonly (SuppliedLine & Pick<CartItem, 'id'>)[]
  readonly selectedSupplier: PickedSupplier | null | undefined
}): readonly SupplierHydration[] {
  if (!selectedSupplier) return []
  const { id: supplierId, name: supplierName } = selectedSupplier
  return items.flatMap((line) => {
    if (!line.supplierId) return [{ itemId: line.id, updates: { supplierId, supplierName } }]
    const lacksName = line.supplierId === supplierId && !line.supplierName
    return lacksName ? [{ itemId: line.id, updates: { supplierName } }] : []
  })
}

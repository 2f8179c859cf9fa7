/** How work from elsewhere joins a purchase return that may have been begun. */

import type { PrefillItem } from '../../../cart/prefill'
import type { PurchaseReturnHandoff } from '../../../handoff/payloads'
import type { PickedSupplier } from '../../../services/selectorResults'

/** Who opened the screen for the goods of one supplier keeps it with them. */
export type SupplierLock =
  { readonly locked: false } | { readonly locked: true; readonly supplierId: string }

export interface PurchaseReturnHandoffPlan {
  /** Only what changes. */
  readonly patch: {
    readonly supplierLock?: SupplierLock
    readonly selectedSupplier?: PickedSupplier
    readonly remark?: string
  }
  readonly mode: NonNullable<PurchaseReturnHandoff['mode']>
  readonly clearCart: boolean
  readonly prefillItems: readonly PrefillItem[] | null
}

export function planPurchaseReturnHandoff(
  {
    mode = 'append',
    supplierId,
    supplierName = '',
    lockSupplier,
    remark,
    items,
  }: Pick<PurchaseReturnHandoff, 'mode' | 'supplierId' | 'supplierName' | 'lockSupplier'> & {
    readonly remark?: string | null | undefined
    readonly items?: readonly PrefillItem[] | undefined
  },
  {
    selectedSupplier,
    hasExistingItems,
  }: { readonly selectedSupplier: PickedSupplier | null; readonly hasExistingItems: boolean },
): PurchaseReturnHandoffPlan {
  const isReplaced = mode === 'replace'
  const isInitialized = mode === 'initialize'
  const takesSupplier = isReplaced || !selectedSupplier || (isInitialized && !hasExistingItems)
  const takesItems = items?.length && !(isInitialized && hasExistingItems)
  return {
    mode,
    clearCart: isReplaced,
    prefillItems: takesItems ? items : null,
    patch: {
      ...(supplierId && lockSupplier && { supplierLock: supplierLocked(supplierId) }),
      ...(supplierId &&
        takesSupplier && { selectedSupplier: { id: supplierId, name: supplierName } }),
      ...(isReplaced && typeof remark === 'string' && { remark }),
    },
  }
}

export function supplierUnlocked(): SupplierLock {
  return { locked: false }
}

export function supplierLocked(supplierId: string): SupplierLock {
  return { locked: true, supplierId }
}

export function isSupplierLocked(lock: SupplierLock): boolean {
  return lock.locked
}

export function lockedSupplierIdOf(lock: SupplierLock): string | undefined {
  return lock.locked && lock.supplierId ? lock.supplierId : undefined
}

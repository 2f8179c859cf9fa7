import type { PurchaseReturnPorts } from '../../../agent/snapshot/purchaseReturn'
import { searchPurchaseReturnSuppliers } from '../../../agent/tools/returnSupplier'
import { type ListAgentScreen, listPortsOf } from '../agent/listPorts'
import { purchaseReturnForm } from './form'
import { isSupplierLocked } from './handoffPlan'

export interface PurchaseReturnAgentScreen
  extends ListAgentScreen,
    Pick<PurchaseReturnPorts, 'onOpenSupplierPicker'> {}

export function createPurchaseReturnAgentPorts(
  screen: PurchaseReturnAgentScreen,
): PurchaseReturnPorts {
  const { database, tenantId, onOpenSupplierPicker } = screen
  const getSupplier = () => purchaseReturnForm.read().selectedSupplier
  return {
    ...listPortsOf(screen, purchaseReturnForm, () => getSupplier()?.id),
    onOpenSupplierPicker,
    getSupplier,
    supplierLocked: isSupplierLocked(purchaseReturnForm.read().supplierLock),
    searchSuppliers: (params) => searchPurchaseReturnSuppliers(database, tenantId, params),
    selectSupplier: ({ id, name }) => purchaseReturnForm.change({ selectedSupplier: { id, name } }),
  }
}

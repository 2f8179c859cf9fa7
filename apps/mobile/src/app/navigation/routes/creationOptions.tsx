import { QuickJumpButton } from '../../../ui/header/QuickJumpButton'

/** Screens that write a document: from each the user gets to the past ones of its kind. */
export const creationOptions = {
  ReceiptCreate: creating('创建收款', 'receipt'),
  PaymentCreate: creating('创建付款', 'payment'),
  ExpenseCreate: creating('创建费用', 'expense'),
  InventoryCheckCreate: creating('创建盘点', 'inventoryCheck'),
  InventoryTransferCreate: creating('创建调拨', 'inventoryTransfer'),
}

function creating(title: string, initialTab: string) {
  const headerRight = () => <QuickJumpButton targetRoute="DocumentCenter" params={{ initialTab }} />
  return { title, headerRight }
}

import { generateBillNo } from '@corvane/shared/ledger'
import { billNoPrefixForOrderTable, type OrderTable } from './keys'

export function generateOrderBillNo(table: OrderTable): string {
  return generateBillNo(billNoPrefixForOrderTable(table))
}

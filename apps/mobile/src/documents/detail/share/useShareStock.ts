/** Checks and transfers as pictures. */

import {
  inventoryCheckFormatter,
  inventoryTransferFormatter,
} from '../../../printing/formatters/stock'
import { useSpecAxisLabels } from '../../../services/settings/specAxisLabels'
import {
  headerToPrint,
  type ShownHeader,
  type ShownStockLine,
  stockLineToPrint,
} from './shownDocuments'
import { useShareDocument } from './useShareDocument'

export interface SharedCheck {
  readonly check:
    | (Omit<ShownHeader, 'billDate'> & SharedInShop & { readonly checkDate: Date })
    | undefined
  readonly details: readonly (ShownStockLine & {
    readonly bookQuantity: number
    readonly actualQuantity: number
  })[]
  readonly canViewStock: boolean
  readonly operatorName: string | undefined
}

interface SharedInShop {
  readonly shopId: string
}

export function useShareInventoryCheck({
  check,
  details,
  canViewStock,
  operatorName,
}: SharedCheck) {
  const labels = useSpecAxisLabels()
  return useShareDocument({
    type: 'inventory_checks',
    shopId: check?.shopId ?? '',
    operatorName,
    prepareCommands: async (_read, context, template) => {
      if (!check) return undefined
      const items = details.map((line) => {
        const { bookQuantity, actualQuantity } = line
        return { ...stockLineToPrint(line, labels), bookQuantity, actualQuantity }
      })
      const header = headerToPrint({ ...check, billDate: check.checkDate })
      return inventoryCheckFormatter(context, { ...header, items, canViewStock }, template)
    },
  })
}

export interface SharedTransfer {
  readonly transfer: (ShownHeader & SharedInShop) | undefined
  readonly details: readonly (ShownStockLine & { readonly quantity: number })[]
  readonly sourceShopName: string
  readonly targetShopName: string
  readonly operatorName: string | undefined
}

export function useShareInventoryTransfer({
  transfer,
  details,
  sourceShopName,
  targetShopName,
  operatorName,
}: SharedTransfer) {
  const labels = useSpecAxisLabels()
  return useShareDocument({
    type: 'inventory_transfers',
    shopId: transfer?.shopId ?? '',
    operatorName,
    prepareCommands: async (_read, context, template) => {
      if (!transfer) return undefined
      const items = details.map((line) => ({
        ...stockLineToPrint(line, labels),
        quantity: Math.abs(line.quantity),
      }))
      const options = { ...headerToPrint(transfer), sourceShopName, targetShopName, items }
      return inventoryTransferFormatter(context, options, template)
    },
  })
}

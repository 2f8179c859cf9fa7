/** Checks and transfers on paper and as pictures. */

import type { SpecAxisLabels } from '@corvane/shared/records'
import {
  findLatestHeaderByBillNo,
  listLatestDetailsByBillNo,
} from '../../../database/queries/versionedRows'
import type { PrintableDocument } from '../../../printing/document'
import {
  type InventoryCheckPrintOptions,
  type InventoryTransferPrintOptions,
  inventoryCheckFormatter,
  inventoryTransferFormatter,
} from '../../../printing/formatters/stock'
import { readTransferShops } from '../../../queries/transferShops'
import { useAppSession } from '../../../services/session/useAppSession'
import { useSpecAxisLabels } from '../../../services/settings/specAxisLabels'
import { shopNameOf } from '../page/metrics'
import {
  headerToPrint,
  type ShownHeader,
  type ShownStockLine,
  stockLineToPrint,
} from './shownDocuments'
import { useShareDocument } from './useShareDocument'

/**
 * A check has checkDate where ShownHeader has billDate, hence the Omit; toCheckOptions maps one to
 * the other. canViewStock is passed on to the formatter, and the lines carry their book quantities
 * whatever its value.
 */
interface CheckToPrint {
  readonly check:
    | (Omit<ShownHeader, 'billDate'> & SharedInShop & { readonly checkDate: Date })
    | undefined
  readonly details: readonly (ShownStockLine & {
    readonly bookQuantity: number
    readonly actualQuantity: number
  })[]
  readonly canViewStock: boolean
}

interface SharedInShop {
  readonly shopId: string
}

interface Written {
  readonly operatorName: string | undefined
}

/**
 * Once operatorName is taken out, shown holds exactly what toCheckOptions needs. The picture is
 * made from these values as last rendered, so the read offered to prepareCommands goes unused.
 */
export function useShareInventoryCheck({ operatorName, ...shown }: CheckToPrint & Written) {
  const labels = useSpecAxisLabels()
  return useShareDocument({
    type: 'inventory_checks',
    shopId: shown.check?.shopId ?? '',
    operatorName,
    prepareCommands: async (_read, context, template) => {
      const options = toCheckOptions(shown, labels)
      return options && inventoryCheckFormatter(context, options, template)
    },
  })
}

/** A check that has just been written. */
export function usePrintableInventoryCheck(
  billNo: string | undefined,
  canViewStock: boolean,
): PrintableDocument {
  // The shop and the operator come from the session, because the check itself isn't read until
  // commands are asked for.
  const { tenantId, shopId, user } = useAppSession()
  const labels = useSpecAxisLabels()
  return {
    type: 'inventory_checks',
    shopId,
    operatorName: user?.name,
    prepareCommands: async ({ database }, context, template) => {
      if (!billNo) return undefined
      const bill = { tenantId, billNo }
      // Header and lines need only the tenant and bill number, so they are read side by side. A
      // missing header ends in undefined, whatever lines come back.
      const [check, details] = await Promise.all([
        findLatestHeaderByBillNo(database, 'inventory_checks', bill),
        listLatestDetailsByBillNo(database, 'inventory_check_details', bill),
      ])
      const options = toCheckOptions({ check, details, canViewStock }, labels)
      return options && inventoryCheckFormatter(context, options, template)
    },
  }
}

/**
 * The shop names are ready strings by this point. A caller that shares passes them in, while
 * usePrintableInventoryTransfer looks them up from the shop ids in the header.
 */
interface TransferToPrint {
  readonly transfer: (ShownHeader & SharedInShop) | undefined
  readonly details: readonly (ShownStockLine & { readonly quantity: number })[]
  readonly sourceShopName: string
  readonly targetShopName: string
}

/**
 * Both shop names arrive with the transfer, so this path reads no shops. An undefined transfer
 * gives undefined options, and the formatter is skipped.
 */
export function useShareInventoryTransfer({ operatorName, ...shown }: TransferToPrint & Written) {
  const labels = useSpecAxisLabels()
  return useShareDocument({
    type: 'inventory_transfers',
    shopId: shown.transfer?.shopId ?? '',
    operatorName,
    prepareCommands: async (_read, context, template) => {
      const options = toTransferOptions(shown, labels)
      return options && inventoryTransferFormatter(context, options, template)
    },
  })
}

/** A transfer that has just been written: its slip goes with the goods. */
export function usePrintableInventoryTransfer(billNo: string | undefined): PrintableDocument {
  const { tenantId, shopId, user } = useAppSession()
  const labels = useSpecAxisLabels()
  return {
    type: 'inventory_transfers',
    shopId,
    operatorName: user?.name,
    prepareCommands: async ({ database }, context, template) => {
      if (!billNo) return undefined
      const bill = { tenantId, billNo }
      // The shops are read along with the slip because their names are looked up by the ids in its
      // header. One rejected read fails the whole preparation, so no slip comes out with half its
      // data.
      const [transfer, details, shops] = await Promise.all([
        findLatestHeaderByBillNo(database, 'inventory_transfers', bill),
        listLatestDetailsByBillNo(database, 'inventory_transfer_details', bill),
        readTransferShops(database, tenantId),
      ])
      // An id that is absent or not in the list doesn't stop the slip: shopNameOf is then given an
      // empty name. If only the source is found, the source passes its own name and the target the
      // empty one.
      const nameOf = (id?: string | null) =>
        shopNameOf(shops.find((shop) => shop.id === id)?.name ?? '')
      const shopNames = {
        sourceShopName: nameOf(transfer?.sourceShopId),
        targetShopName: nameOf(transfer?.targetShopId),
      }
      // transfer may still be undefined here, which is why the ids above are read with optional
      // chaining. toTransferOptions settles that case by returning undefined.
      const options = toTransferOptions({ transfer, details, ...shopNames }, labels)
      return options && inventoryTransferFormatter(context, options, template)
    },
  }
}

/**
 * Joins the printable form of a line with its two quantities, which come after the spread and so
 * win over fields of the same name. Their difference isn't worked out here: a line with 10 on the
 * books and 8 counted goes on as 10 and 8.
 */
function toCheckOptions(
  { check, details, canViewStock }: CheckToPrint,
  labels: SpecAxisLabels,
): InventoryCheckPrintOptions | undefined {
  if (!check) return undefined
  const items = details.map((line) => {
    const { bookQuantity, actualQuantity } = line
    return { ...stockLineToPrint(line, labels), bookQuantity, actualQuantity }
  })
  // The fields of a stored record aren't its own: a copy would have none of them.
  const { billNo, checkDate: billDate, remark, status, cancelledAt } = check
  // Fields are passed one by one, so a header field added to the slip has to be named both in the
  // destructuring above and in this call.
  const header = headerToPrint({ billNo, billDate, remark, status, cancelledAt })
  return { ...header, items, canViewStock }
}

/**
 * Quantities lose their sign, as the source and target names already tell the direction: a line of
 * -5 prints as 5, and one of 5 stays 5. Lines are neither merged nor dropped, so the slip has one
 * item for each detail.
 */
function toTransferOptions(
  { transfer, details, sourceShopName, targetShopName }: TransferToPrint,
  labels: SpecAxisLabels,
): InventoryTransferPrintOptions | undefined {
  if (!transfer) return undefined
  const items = details.map((line) => ({
    ...stockLineToPrint(line, labels),
    quantity: Math.abs(line.quantity),
  }))
  return { ...headerToPrint(transfer), sourceShopName, targetShopName, items }
}

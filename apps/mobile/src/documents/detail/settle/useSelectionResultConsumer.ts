/*
 * Delivers what a select screen picked to the screen that asked for it. The select screen stores
 * results under a route, and this hook takes them when that route's screen has the focus. handOver
 * then finds the right handler by the one key that a result carries.
 */
import { useFocusEffect } from '@react-navigation/native'
import { useCallback } from 'react'
import type { UnsettledPurchaseOrder, UnsettledSalesOrder } from '../../../handoff/unsettledOrder'
import {
  consumeSelectorResults,
  type SelectorPicks,
  type SelectorResult,
} from '../../../services/selectorResults'
import { useLatestRef } from '../../../services/tasks/useLatestRef'
import type { PlainRouteName } from '../../../ui/navigation/routes'

export interface ReceivableDocument extends UnsettledSalesOrder {
  readonly documentType: 'sales_order' | 'sales_exchange'
}

/**
 * Adds the kinds picked here to the shared type, so that results and handlers are checked by key.
 * It exists for the compiler alone and does nothing at run time.
 */
declare module '../../../services/selectorResults' {
  interface SelectorPicks {
    readonly purchaseOrders: readonly UnsettledPurchaseOrder[]
    readonly salesOrders: readonly UnsettledSalesOrder[]
    readonly receivableDocuments: readonly ReceivableDocument[]
  }
}

type SelectionHandlers = {
  readonly [Field in keyof SelectorPicks]?: (result: Pick<SelectorPicks, Field>) => void
}

/** Takes what was picked for the screen each time it has the focus. What it has no handler for is dropped. */
export function useSelectionResultConsumer({
  route,
  handlers,
}: {
  /** Undefined while nothing is to be taken. */
  readonly route: PlainRouteName | undefined
  readonly handlers: SelectionHandlers
}): void {
  // Callers may pass new handlers at every render. Reading them through the ref keeps the focus
  // callback the same, so it doesn't run again each time, yet calls the latest ones.
  const latest = useLatestRef(handlers)
  useFocusEffect(
    useCallback(() => {
      // Leaves before consuming, so stored results are not taken while route is undefined.
      if (!route) return
      for (const result of consumeSelectorResults(route)) handOver(result, latest.current)
    }, [route, latest]),
  )
}

/**
 * The last branch takes whatever the others did not, so a new kind of pick needs its own test
 * above it.
 */
function handOver(result: SelectorResult, handlers: SelectionHandlers): void {
  if ('supplier' in result) handlers.supplier?.(result)
  else if ('customer' in result) handlers.customer?.(result)
  else if ('purchaseOrders' in result) handlers.purchaseOrders?.(result)
  else if ('salesOrders' in result) handlers.salesOrders?.(result)
  else handlers.receivableDocuments?.(result)
}

/*
 * Decides whether a sale can be returned and leads from the button to the exchange screen. A press
 * reads how much of each line is left, then either opens the dialog, goes straight on, or says
 * that nothing remains. The chosen lines live in local state, and the dialog exists only while
 * that state is set.
 */
import { isDocumentTerminalCancelled } from '@corvane/shared/ledger'
import { useState } from 'react'
import { useDatabase } from '../../../database/DatabaseProvider'
import { type LineLeft, readLinesLeftToReturn } from '../../../screenData/details/returnsOfSale'
import { attempt } from '../../../services/errors/attempt'
import { usePermission } from '../../../services/rights/rights'
import { showToast } from '../../../services/toastStore'
import { type ReturnableLine, ReturnLinesDialog } from './ReturnLinesDialog'
import { useCreateSalesExchangeFromOrder } from './useCreateSalesExchangeFromOrder'

export interface ReturnableOrder {
  readonly id: string
  readonly tenantId: string
  readonly billNo: string
  readonly status: string
  readonly cancelledAt: Date | null
}

/** The button under a sale that begins a return or exchange, and the dialog in which its goods are chosen. */
export function useReturnFromOrder(
  order: ReturnableOrder | undefined,
  lines: readonly ReturnableLine[],
) {
  const database = useDatabase()
  const mayReturn = usePermission('sales.return')
  // The order may still be loading, hence the empty id. The hooks must all run before the early
  // return below, or their number would change between renders.
  const { createAndNavigate, isCreating } = useCreateSalesExchangeFromOrder(order?.id ?? '')
  const [choice, setChoice] = useState<readonly LineLeft<ReturnableLine>[]>()
  // With {} both the button and the dialog are absent, also when the order is cancelled while the
  // dialog is open.
  if (!mayReturn || !order || isDocumentTerminalCancelled(order)) return {}
  const begin = async () => {
    // Read at each press and not at render, so returns written in the meantime are counted.
    const left = await readLinesLeftToReturn(database, order, lines)
    // A choice is offered only for two lines or more. A single line goes on at once with all its
    // pieces.
    if (left.length > 1) setChoice(left)
    else if (left.length === 1) await createAndNavigate(left)
    else showToast('这张单的商品已全部退回')
  }
  return {
    primaryAction: {
      label: '退换货',
      icon: 'Undo2',
      loading: isCreating,
      onPress: () => attempt('发起退换货失败', begin),
    },
    chooser: choice && (
      <ReturnLinesDialog
        lines={choice}
        onDismiss={() => setChoice(undefined)}
        onConfirm={(chosen) => {
          // The dialog closes before the sale is read. The promise can be left alone, as
          // createAndNavigate reports its own failure.
          setChoice(undefined)
          void createAndNavigate(chosen)
        }}
      />
    ),
  }
}

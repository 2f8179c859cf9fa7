import { isDocumentTerminalCancelled } from '@corvane/shared/ledger'
import { useState } from 'react'
import { usePermission } from '../../../services/rights/rights'
import { type ReturnableLine, ReturnLinesDialog } from './ReturnLinesDialog'
import { useCreateSalesExchangeFromOrder } from './useCreateSalesExchangeFromOrder'

export interface ReturnableOrder {
  readonly id: string
  readonly status: string
  readonly cancelledAt: Date | null
}

/** The button under a sale that begins a return or exchange, and the dialog in which its goods are chosen. */
export function useReturnFromOrder(
  order: ReturnableOrder | undefined,
  lines: readonly ReturnableLine[],
) {
  const mayReturn = usePermission('sales.return')
  const { createAndNavigate, isCreating } = useCreateSalesExchangeFromOrder(order?.id ?? '')
  const [isChoosing, setChoosing] = useState(false)
  if (!mayReturn || !order || isDocumentTerminalCancelled(order)) return {}
  return {
    primaryAction: {
      label: '退换货',
      icon: 'Undo2',
      loading: isCreating,
      onPress: () => {
        if (lines.length > 1) setChoosing(true)
        else void createAndNavigate()
      },
    },
    chooser: isChoosing && (
      <ReturnLinesDialog
        lines={lines}
        onDismiss={() => setChoosing(false)}
        onConfirm={(lineIds) => {
          setChoosing(false)
          void createAndNavigate(lineIds)
        }}
      />
    ),
  }
}

/*
 * Shows the four goods figures in a grid: amount before returns, net quantity, returned amount and
 * net amount. The labels come from the caller, as they differ by partner type.
 */
import type { GoodsSummary } from '@corvane/shared/ledger'
import { formatQuantityDisplay } from '@corvane/shared/money'
import { HIDDEN_AMOUNT } from '@corvane/shared/records'
import { StatCard, StatCardGrid } from '../../ui/detail/StatCard'
import { Colors } from '../../ui/tokens'
import type { PrimaryLabels } from './labels'

export interface PartnerGoodsSummaryGridProps {
  readonly labels: PrimaryLabels
  readonly summary: GoodsSummary
  readonly hidesAmounts?: boolean | undefined
}

export function PartnerGoodsSummaryGrid({
  labels,
  summary: { primaryAmount, netQuantity, returnAmount, netAmount },
  hidesAmounts = false,
}: PartnerGoodsSummaryGridProps) {
  // Spread into the three money cards, where it sets the text to display. When amounts may be seen
  // it is empty and adds nothing. The quantity card does without it, because a count of pieces
  // stays visible.
  const mask = hidesAmounts ? { displayValue: HIDDEN_AMOUNT } : {}
  return (
    <StatCardGrid>
      <StatCard label={labels.primaryAmount} value={primaryAmount} {...mask} />
      <StatCard
        label={labels.netQuantity}
        value={netQuantity}
        displayValue={formatQuantityDisplay(netQuantity)}
        suffix="件"
      />
      <StatCard
        label={labels.returnAmount}
        value={returnAmount}
        color={Colors.warning.main}
        {...mask}
      />
      <StatCard label={labels.netAmount} value={netAmount} color={Colors.success.main} {...mask} />
    </StatCardGrid>
  )
}

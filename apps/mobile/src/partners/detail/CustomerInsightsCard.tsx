/*
 * Shows a customer's buying figures as label and value rows: lifetime spend, the last 30 days,
 * returns and the latest purchase. Without data the card is left out, so the profile has no empty
 * frame in its place.
 */
import { formatCurrencyCompact } from '@corvane/shared/money'
import { formatDate } from '../../ui/dates'
import { DetailCard } from '../../ui/detail/DetailCard'
import { DetailInfoRow } from '../../ui/detail/DetailInfoRow'
import { useCustomerInsights } from '../data/useCustomerInsights'

export interface CustomerInsightsCardProps {
  readonly tenantId: string
  readonly customerId: string
}

export function CustomerInsightsCard({ tenantId, customerId }: CustomerInsightsCardProps) {
  const { data: insights } = useCustomerInsights(tenantId, customerId)
  if (!insights) return null
  const { totalOrders, totalNetSpend, totalReturnAmount, lastOrderDate } = insights
  const { recentOrderCount, recentNetSpend } = insights
  const figures = [
    { label: '累计消费', value: spendText(totalOrders, totalNetSpend) },
    { label: '近30天', value: spendText(recentOrderCount, recentNetSpend) },
    { label: '累计退货', value: formatCurrencyCompact(totalReturnAmount) },
    { label: '最近购买', value: lastOrderDate ? formatDate(lastOrderDate) : '还没有' },
  ]
  // With four figures the indexes 0 to 2 get a divider and index 3, the last, gets none.
  return (
    <DetailCard title="消费概况">
      {figures.map((figure, index) => (
        <DetailInfoRow key={figure.label} {...figure} showDivider={index < figures.length - 1} />
      ))}
    </DetailCard>
  )
}

/**
 * Joins count and sum, so 3 orders read "3 单" followed by the compact amount.
 */
function spendText(orders: number, amount: number): string {
  return `${orders} 单 ${formatCurrencyCompact(amount)}`
}

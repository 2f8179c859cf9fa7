/*
 * Draws one goods document as a pressable list card: title, bill number and date, quantity against
 * amount, and a subtitle when there is one to show. The event type decides how the quantity reads,
 * since a sales exchange with pieces gets its own summary and other documents read 共 n 件. It also
 * decides, together with the user's right, whether the amount and the figures in the subtitle are
 * masked. A settled document shows a badge beside the title in place of the subtitle line.
 */
import { formatCurrencyCompact, formatSalesExchangePieceSummary } from '@corvane/shared/money'
import { HIDDEN_AMOUNT } from '@corvane/shared/records'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { OrderStatusBadge } from '../../ui/business/OrderStatus'
import { BillNoDateMetaRow } from '../../ui/detail/BillNoDateMetaRow'
import { ListItemCard } from '../../ui/detail/ListItemCard'
import { Colors, Spacing } from '../../ui/tokens'
import type { GoodsDocument } from '../data/goodsDocuments'
import { hideAmounts, isPurchaseEvent, useHidesPurchaseAmounts } from './purchaseAmounts'

/**
 * Compared with the whole subtitle, so a longer text that merely contains these words still counts
 * as an ordinary subtitle.
 */
const SETTLED = '已结清'

export interface BusinessDocCardProps {
  readonly item: GoodsDocument
  readonly onPress: (item: GoodsDocument) => void
}

export function BusinessDocCard({ item, onPress }: BusinessDocCardProps) {
  const { eventType, title, subtitle = '', billNo, billDate, exchangePieces } = item
  // The hook stands first so that it runs on each render. Behind the && it would be skipped for
  // some event types, which breaks React's rule of a fixed hook order.
  const isHidden = useHidesPurchaseAmounts() && isPurchaseEvent(eventType)
  const isSettled = subtitle === SETTLED
  return (
    <ListItemCard contentPaddingVertical={Spacing.md} onPress={() => onPress(item)}>
      <View style={styles.content}>
        <View style={styles.row}>
          <AppText role="title" numberOfLines={1} style={styles.title}>
            {title}
          </AppText>
          {isSettled && <OrderStatusBadge status="completed" size="small" />}
        </View>
        <BillNoDateMetaRow billNo={billNo} date={billDate} />
        <View style={styles.row}>
          <AppText role="body" style={styles.quantity}>
            {eventType === 'sales_exchange' && exchangePieces
              ? formatSalesExchangePieceSummary(exchangePieces)
              : `共 ${item.primaryQuantity} 件`}
          </AppText>
          <AppText role="body" style={styles.amount}>
            {isHidden ? HIDDEN_AMOUNT : formatCurrencyCompact(item.primaryAmount)}
          </AppText>
        </View>
        {subtitle !== '' && !isSettled && (
          <AppText role="label" style={styles.subtitle}>
            {isHidden ? hideAmounts(subtitle) : subtitle}
          </AppText>
        )}
      </View>
    </ListItemCard>
  )
}

const styles = StyleSheet.create({
  content: { gap: 6 },
  row: { flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  title: { flex: 1, fontWeight: '600' },
  quantity: { flex: 1, color: Colors.text.secondary },
  amount: { fontWeight: '700', fontVariant: ['tabular-nums'] },
  subtitle: { color: Colors.text.secondary },
})

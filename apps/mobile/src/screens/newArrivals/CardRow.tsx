/*
 * Lays new-arrival cards side by side, all at the one width the caller worked out, and sends a tap
 * to the detail screen with that item's id.
 */
import type { NewArrivalFeedItem } from '@corvane/shared/records'
import { StyleSheet, View } from 'react-native'
import { navigate } from '../../ui/navigation/navigationRef'
import { GRID_GAP } from './gridLayout'
import { NewArrivalCard } from './NewArrivalCard'

interface CardRowProps {
  readonly items: readonly NewArrivalFeedItem[]
  readonly cardWidth: number
}

/** Cards keep their width and column also in a row that isn't full. */
export function CardRow({ items, cardWidth }: CardRowProps) {
  return (
    <View style={styles.row}>
      {items.map((item) => (
        <NewArrivalCard
          key={item.id}
          item={item}
          width={cardWidth}
          onPress={() => navigate('NewArrivalsDetail', { postId: item.id })}
        />
      ))}
    </View>
  )
}

/**
 * The preview's grid uses the same gap between its rows, so cards stand equally far apart in both
 * directions there.
 */
const styles = StyleSheet.create({ row: { flexDirection: 'row', gap: GRID_GAP } })

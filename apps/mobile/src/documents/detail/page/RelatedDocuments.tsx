/*
 * Lists related documents as rows to tap, each with its relation, its number and a chevron. The
 * component doesn't navigate by itself: a press calls the function that came with the entry.
 */
import { StyleSheet } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { DetailCard } from '../../../ui/detail/DetailCard'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { Colors, Spacing } from '../../../ui/tokens'

export interface RelatedDocument {
  /** What it is to the one shown. */
  readonly relation: string
  /**
   * Serves as the React key too, so it must be unique within the list.
   */
  readonly billNo: string
  readonly open: () => void
}

/** The documents that this one came from, and those that came from it. */
export function RelatedDocuments({
  documents,
}: {
  readonly documents: readonly RelatedDocument[]
}) {
  // Without this an empty list would leave a card with a title and no rows.
  if (documents.length === 0) return null
  return (
    <DetailCard title="订单关系">
      {documents.map(({ relation, billNo, open }) => (
        <TouchArea
          key={billNo}
          accessibilityLabel={`${relation} ${billNo}`}
          hitSlop={HIT_SLOP}
          onPress={open}
          style={styles.document}
        >
          <AppText role="body" style={styles.relation}>
            {relation}
          </AppText>
          <AppText role="body" style={styles.billNo}>
            {billNo}
          </AppText>
          <AppIcon name="ChevronRight" size={16} color={Colors.text.tertiary} />
        </TouchArea>
      ))}
    </DetailCard>
  )
}

/**
 * Widens the touch area by 4 above and below and 8 at the sides, without moving the layout.
 */
const HIT_SLOP = { top: 4, bottom: 4, left: 8, right: 8 } as const

const styles = StyleSheet.create({
  document: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.sm,
    paddingVertical: Spacing.sm,
  },
  relation: { color: Colors.text.secondary },
  billNo: { flex: 1, fontWeight: '600', textAlign: 'right' },
})

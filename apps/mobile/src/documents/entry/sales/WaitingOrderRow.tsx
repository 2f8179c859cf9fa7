import { StyleSheet, View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { PlatformPressable } from '../../../ui/containers/PlatformPressable'
import { SwipeToDelete } from '../../../ui/containers/SwipeToDelete'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { thumbSlop } from '../../../ui/containers/thumbSlop'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { Colors, Radius, Spacing } from '../../../ui/tokens'

export interface WaitingOrderRowProps {
  readonly title: string
  /** What it holds, since when, and who has it. */
  readonly meta: string
  readonly remark?: string | undefined
  readonly onTake: () => void
  /** "删除" or "忽略": by a swipe to the left, or the button at the end. */
  readonly removeLabel: string
  readonly onRemove: () => void
}

export function WaitingOrderRow({
  title,
  meta,
  remark,
  onTake,
  removeLabel,
  onRemove,
}: WaitingOrderRowProps) {
  return (
    <SwipeToDelete label={removeLabel} onDelete={onRemove} style={styles.card}>
      <View style={styles.row}>
        <PlatformPressable onPress={onTake} style={styles.order}>
          <AppText role="body" numberOfLines={2} style={styles.title}>
            {title}
          </AppText>
          <AppText role="meta" style={styles.quiet}>
            {meta}
          </AppText>
          {remark && (
            <AppText role="meta" numberOfLines={2} style={styles.remark}>
              {remark}
            </AppText>
          )}
        </PlatformPressable>
        <TouchArea
          accessibilityLabel={`${removeLabel} ${title}`}
          hitSlop={thumbSlop(32, 32)}
          onPress={onRemove}
          style={styles.remove}
        >
          <AppIcon name="Delete" size={18} color={Colors.text.tertiary} />
        </TouchArea>
      </View>
    </SwipeToDelete>
  )
}

const styles = StyleSheet.create({
  card: { marginBottom: Spacing.sm, borderRadius: Radius.item },
  row: { flexDirection: 'row', alignItems: 'center', backgroundColor: Colors.background.tertiary },
  order: { flex: 1, gap: Spacing.xxs, minHeight: 56, padding: Spacing.md },
  title: { fontWeight: '600' },
  quiet: { color: Colors.text.secondary },
  remark: { color: Colors.text.primary },
  remove: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
})

/*
 * Shows what can be done with a partner's profile: edit it and, where the caller offers it, adjust
 * the opening amounts. The card does no work of its own; each row calls the callback it was given.
 */
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { PlatformPressable } from '../../ui/containers/PlatformPressable'
import { DetailCard } from '../../ui/detail/DetailCard'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors, Spacing } from '../../ui/tokens'

export interface PartnerProfileActionCardProps {
  /**
   * False removes the whole card, so the opening adjustment disappears as well, even when its
   * callback is given.
   */
  readonly canEdit: boolean
  readonly onEdit: () => void
  /**
   * Left out, its row is not drawn, nor is the divider above it, so no line is left hanging under
   * the edit row.
   */
  readonly onAdjustOpening?: (() => void) | undefined
}

export function PartnerProfileActionCard({
  canEdit,
  onEdit,
  onAdjustOpening,
}: PartnerProfileActionCardProps) {
  if (!canEdit) return null
  return (
    <DetailCard>
      <Action title="编辑资料" line="维护名称、电话、地址和备注" onPress={onEdit} />
      {onAdjustOpening && (
        <>
          <View style={styles.divider} />
          <Action title="期初调整" line="修改建档时录入的期初账款" onPress={onAdjustOpening} />
        </>
      )}
    </DetailCard>
  )
}

interface ActionProps {
  readonly title: string
  readonly line: string
  readonly onPress: () => void
}

/**
 * The title is also the accessibility label, so the smaller line below it is not part of that
 * label.
 */
function Action({ title, line, onPress }: ActionProps) {
  return (
    <PlatformPressable accessibilityLabel={title} onPress={onPress} style={styles.action}>
      <AppIcon name="Pencil" size={20} color={Colors.primary.main} />
      <View style={styles.words}>
        <AppText role="title" style={styles.title}>
          {title}
        </AppText>
        <AppText role="label" style={styles.line}>
          {line}
        </AppText>
      </View>
      <AppIcon name="ChevronRight" size={18} color={Colors.text.tertiary} />
    </PlatformPressable>
  )
}

/**
 * The words take all the width between the icons, which keeps the chevron at the right edge. The
 * row is at least 48 high even if its text is small.
 */
const styles = StyleSheet.create({
  action: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.md,
    paddingVertical: Spacing.xs,
  },
  words: { flex: 1, gap: Spacing.xxs },
  title: { fontWeight: '600' },
  line: { color: Colors.text.secondary },
  divider: {
    height: StyleSheet.hairlineWidth,
    marginVertical: Spacing.sm,
    backgroundColor: Colors.border.light,
  },
})

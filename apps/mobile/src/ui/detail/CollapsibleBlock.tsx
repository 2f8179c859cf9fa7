import { type ReactNode, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { ExpandableSection } from '../containers/ExpandableSection'
import { TouchArea } from '../containers/TouchArea'
import { AppIcon } from '../icons/AppIcon'
import { Colors, Radius, Shadows, Spacing } from '../tokens'

export interface CollapsibleBlockProps {
  readonly title: string
  readonly children: ReactNode
  readonly defaultExpanded?: boolean | undefined
  readonly rightElement?: ReactNode
  /** Stands in a card of the caller's instead of one of its own. */
  readonly embedded?: boolean | undefined
}

export function CollapsibleBlock({
  title,
  children,
  defaultExpanded = false,
  rightElement,
  embedded = false,
}: CollapsibleBlockProps) {
  const [expanded, setExpanded] = useState(defaultExpanded)
  const toggle = () => setExpanded(!expanded)
  return (
    <View style={embedded ? styles.embedded : styles.card}>
      <View style={!embedded && styles.clip}>
        <View style={[styles.titleRow, embedded && styles.embeddedTitleRow]}>
          <TouchArea
            aria-expanded={expanded}
            hitSlop={HIT_SLOP}
            onPress={toggle}
            style={styles.toggle}
          >
            <AppIcon
              name={expanded ? 'Down' : 'ChevronRight'}
              size={18}
              color={expanded ? Colors.primary.main : Colors.text.tertiary}
            />
            <AppText role="body" style={[styles.title, expanded && styles.expandedTitle]}>
              {title}
            </AppText>
          </TouchArea>
          {rightElement && (
            // Not a control of its own, so that a button in it stays within reach of readers.
            <Pressable accessible={false} tabIndex={-1} onPress={toggle}>
              {rightElement}
            </Pressable>
          )}
        </View>
        <View style={expanded && !embedded && styles.openSection}>
          <ExpandableSection expanded={expanded} {...(embedded && FRAMELESS)}>
            <View style={[styles.body, !embedded && styles.ownBody]}>{children}</View>
          </ExpandableSection>
        </View>
      </View>
    </View>
  )
}

/** The whole of the title row. */
const HIT_SLOP = { top: 12, bottom: 12, left: 16, right: 16 } as const

const FRAMELESS = { backgroundColor: 'transparent', borderRadius: 0, showShadow: false } as const

const styles = StyleSheet.create({
  card: {
    marginHorizontal: Spacing.lg,
    marginBottom: Spacing.md,
    borderRadius: Radius.item,
    backgroundColor: Colors.background.primary,
    ...Shadows.subtle,
  },
  // Clipped here: a surface that clips loses its shadow on iOS.
  clip: { borderRadius: Radius.item, overflow: 'hidden' },
  // Takes back the section's own margin, so that its lower edge and the card's are one.
  openSection: { marginBottom: -Spacing.sm },
  embedded: { marginBottom: Spacing.sm },
  titleRow: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.sm,
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.md,
  },
  embeddedTitleRow: { paddingTop: Spacing.sm },
  toggle: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  title: { flexShrink: 1, color: Colors.text.secondary, fontWeight: '600' },
  expandedTitle: { color: Colors.text.primary, fontWeight: '700' },
  body: { paddingHorizontal: Spacing.lg },
  ownBody: { paddingBottom: Spacing.lg },
})

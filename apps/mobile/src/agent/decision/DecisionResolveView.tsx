import type { DecisionOption, DecisionResolveItem } from '@corvane/shared/ai'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { ownValue } from '@corvane/shared/sync'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import { DecisionListScroll, type OptionListProps, OptionRow } from './OptionContent'
import {
  buildResolveSections,
  buildSectionSummaryLine,
  NO_MATCH_OPTION,
  type ResolveSection,
  type ResolveSelections,
} from './replies'

interface DecisionResolveViewProps extends OptionListProps {
  readonly items: readonly DecisionResolveItem[]
  readonly selections: ResolveSelections
  readonly handleResolveOptions: (itemIds: readonly string[], option: DecisionOption) => void
}

/** All that was said for one document: what is clear already, what was not found, and what is to be chosen. */
export function DecisionResolveView({ items, ...view }: DecisionResolveViewProps) {
  return (
    <DecisionListScroll testID="decision-card-lines">
      {buildResolveSections(items).map((section) =>
        section.kind === 'single' ? (
          <SettledLine key={section.item.itemId} item={section.item} />
        ) : (
          <OpenGroup key={section.keyword} section={section} {...view} />
        ),
      )}
    </DecisionListScroll>
  )
}

function SettledLine({ item }: { readonly item: DecisionResolveItem }) {
  const isFound = item.status === 'matched'
  const title = formatIdentifierCodeForDisplay(item.matchedOption?.label ?? item.keyword)
  return (
    <View style={[styles.line, isFound ? styles.resolvedRow : styles.notFoundRow]}>
      <AppText role="body" style={[styles.lineText, !isFound && styles.notFoundText]}>
        {[title, describeSpoken(item)].filter(Boolean).join('  ')}
      </AppText>
      <AppText
        role="meta"
        style={[styles.badge, isFound ? styles.badgeSuccess : styles.badgeDanger]}
      >
        {isFound ? '已匹配' : '未找到'}
      </AppText>
    </View>
  )
}

/** Lines that were spoken of alike are settled by one choice. */
function OpenGroup({
  section: { keyword, items },
  selections,
  handleResolveOptions,
  showNoMatchOption,
  ...row
}: Omit<DecisionResolveViewProps, 'items'> & {
  readonly section: Extract<ResolveSection, { readonly kind: 'multiple-group' }>
}) {
  const [first] = items
  const candidates = first?.options ?? []
  const options = showNoMatchOption ? [...candidates, NO_MATCH_OPTION] : candidates
  const itemIds = items.map(({ itemId }) => itemId)
  const chosenId = first && ownValue(selections, first.itemId)?.id
  return (
    <View style={styles.resolveGroup}>
      <AppText role="label" numberOfLines={2} style={styles.groupLabel}>
        {buildSectionSummaryLine(keyword, items)}
      </AppText>
      {options.map((option) => (
        <OptionRow
          key={option.id}
          {...row}
          option={option}
          isCandidate
          isChosen={option.id === chosenId}
          onPress={() => handleResolveOptions(itemIds, option)}
        />
      ))}
    </View>
  )
}

function describeSpoken({ quantity, unit, color, size, status }: DecisionResolveItem): string {
  if (status === 'not_found' && quantity === 1 && !unit) return ''
  return [color, size, `${quantity}${unit ?? '件'}`].filter(Boolean).join(' ')
}

const styles = StyleSheet.create({
  resolveGroup: { gap: Spacing.sm, marginTop: Spacing.xs },
  groupLabel: { color: Colors.text.tertiary },
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.sm,
    padding: Spacing.md,
    borderRadius: Radius.input,
  },
  lineText: { flex: 1 },
  resolvedRow: { backgroundColor: '#F0FFF4' },
  notFoundRow: { backgroundColor: '#FFF5F5' },
  notFoundText: { color: '#E53E3E' },
  badge: {
    paddingHorizontal: Spacing.sm,
    paddingVertical: Spacing.xxs,
    borderRadius: Radius.round,
    overflow: 'hidden',
    fontWeight: '700',
  },
  badgeSuccess: { color: '#15803D', backgroundColor: '#DCFCE7' },
  badgeDanger: { color: '#B91C1C', backgroundColor: '#FEE2E2' },
})

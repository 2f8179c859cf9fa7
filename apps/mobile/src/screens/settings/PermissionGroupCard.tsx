/*
 * Shows one group of rights as chips, section by section, and turns presses into lists of keys to
 * add or remove. The held keys belong to the parent: nothing is changed here, and the chips follow
 * once new held keys come in. Keys that fail checkPermission are greyed out and also left out of
 * the button that takes or drops the whole group.
 */
import type { Permission } from '@corvane/shared/records'
import { StyleSheet, View } from 'react-native'
import { usePermissionCheck } from '../../services/rights/rights'
import { AppText } from '../../ui/AppText'
import { ActionButton } from '../../ui/business/ActionButton'
import { PillChips } from '../../ui/choices/PillChips'
import { heading } from '../../ui/heading'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import { keysOfGroup, type PermissionGroup } from './rolePermissions'

interface PermissionGroupCardProps {
  readonly group: PermissionGroup
  /**
   * The keys of the whole role, not just those of this group.
   */
  readonly held: readonly Permission[]
  readonly isReadOnly: boolean
  readonly onAdd: (keys: readonly Permission[]) => void
  readonly onRemove: (keys: readonly Permission[]) => void
}

/** Nobody gives away a right that they lack: those keys stay as they are. */
export function PermissionGroupCard({
  group,
  held,
  isReadOnly,
  onAdd,
  onRemove,
}: PermissionGroupCardProps) {
  const { checkPermission } = usePermissionCheck()
  // The button for the whole group works on this list. With keys a, b and c, of which the user
  // lacks c, it adds or removes a and b and leaves c as it was.
  const giveable = keysOfGroup(group).filter(checkPermission)
  // On an empty list this is true, but the button needs more than one giveable key, so that case
  // never shows.
  const hasAll = giveable.every((key) => held.includes(key))
  return (
    <View style={styles.card}>
      <View style={styles.head}>
        <AppText role="body" {...heading(2)} style={styles.title}>
          {group.label}
        </AppText>
        {!isReadOnly && giveable.length > 1 && (
          <ActionButton
            size="small"
            variant="ghost"
            accessibilityLabel={`${group.label}${hasAll ? '全不选' : '全选'}`}
            onPress={() => (hasAll ? onRemove(giveable) : onAdd(giveable))}
          >
            {hasAll ? '全不选' : '全选'}
          </ActionButton>
        )}
      </View>
      {group.note && (
        <AppText role="meta" style={styles.note}>
          {group.note}
        </AppText>
      )}
      {group.sections.map(({ path, label, keys }) => (
        <View key={path} role="group" aria-label={label ?? group.label} style={styles.section}>
          {label && (
            <AppText role="label" style={styles.note}>
              {label}
            </AppText>
          )}
          <PillChips
            multiple
            compact
            value={keys.map(({ value }) => value).filter((key) => held.includes(key))}
            onChange={(chosen) => {
              // The chips report the full new choice of their section, so the change has to be
              // found by comparing it with what is held.
              const added = chosen.filter((key) => !held.includes(key))
              // Looks at the keys of this section alone, because held also has those of other
              // sections. With a, b and x held, x from elsewhere, a choice of a gives b as gone
              // and leaves x untouched.
              const isGone = ({ value }: (typeof keys)[number]) =>
                held.includes(value) && !chosen.includes(value)
              // One change calls one callback. If anything was added, removals in the same change
              // are not passed on.
              if (added.length > 0) onAdd(added)
              else onRemove(keys.filter(isGone).map(({ value }) => value))
            }}
            options={keys.map((key) => ({
              ...key,
              disabled: isReadOnly || !checkPermission(key.value),
            }))}
          />
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  card: {
    gap: Spacing.md,
    padding: Spacing.lg,
    borderRadius: Radius.large,
    backgroundColor: Colors.background.primary,
  },
  head: { minHeight: 32, flexDirection: 'row', alignItems: 'center' },
  title: { flex: 1, fontWeight: '600' },
  note: { color: Colors.text.secondary },
  section: { gap: Spacing.sm },
})

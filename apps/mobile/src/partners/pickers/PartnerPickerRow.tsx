/*
 * Draws one pressable row for choosing a partner: an avatar, a name with an optional second line,
 * whatever node the caller passes as the balance, and a check mark when the row is the chosen one.
 * It keeps no state of its own: the selection comes in through props and a press goes straight to
 * the caller's callback.
 */
import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { useChromeSize } from '../../ui/density/useDensityTokens'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors, Spacing } from '../../ui/tokens'
import { PartnerAvatar, type PartnerKind } from '../lists/PartnerAvatar'

interface PartnerPickerRowProps {
  readonly partnerKind: PartnerKind
  readonly name: string
  /**
   * An empty string counts as undefined: neither draws a second line.
   */
  readonly subtitle?: string | undefined
  /** What the partner owes or is owed. */
  readonly balance?: ReactNode
  readonly isSelected: boolean
  readonly onPress: () => void
}

/** Lower than a row of a list: whoever looks for a name wants many in sight. */
export function PartnerPickerRow({
  partnerKind,
  name,
  subtitle,
  balance,
  isSelected,
  onPress,
}: PartnerPickerRowProps) {
  // Asked for on unselected rows too, since a hook can't be called conditionally.
  const checkSize = useChromeSize(20)
  return (
    <Pressable
      role="button"
      aria-selected={isSelected}
      onPress={onPress}
      style={({ pressed }) => [
        styles.row,
        isSelected && styles.selected,
        pressed && styles.pressed,
      ]}
    >
      <PartnerAvatar name={name} partnerKind={partnerKind} size="compact" />
      <View style={styles.words}>
        <AppText role="body" numberOfLines={1} style={styles.name}>
          {name}
        </AppText>
        {subtitle !== undefined && subtitle !== '' && (
          <AppText role="label" numberOfLines={1} style={styles.subtitle}>
            {subtitle}
          </AppText>
        )}
      </View>
      {balance}
      {isSelected && <AppIcon name="Check" size={checkSize} color={Colors.primary.main} />}
    </Pressable>
  )
}

/**
 * A pressed row only changes its opacity, so a selected one keeps its tint under the finger. The
 * words take the width that is left, and `minWidth: 0` lets a long name be cut instead of pushing
 * the balance and the check mark out.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.md,
    minHeight: 60,
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.sm,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: Colors.border.light,
    backgroundColor: Colors.background.primary,
  },
  selected: { backgroundColor: '#EBF4FE' },
  pressed: { opacity: 0.7 },
  words: { flex: 1, minWidth: 0 },
  name: { fontWeight: '600' },
  subtitle: { color: Colors.text.secondary },
})

/*
 * Draws a settings row with an optional icon, a label, an optional description and the current
 * value. Whether onPress is given decides its nature: with it the row is a button with a chevron,
 * without it plain text that can't be pressed.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors } from '../../ui/tokens'
import { settingsRowStyles } from './settingsRowStyles'

export interface SettingsLinkRowProps {
  readonly label: string
  readonly icon?: string | undefined
  /**
   * Colours the icon alone.
   */
  readonly color?: string | undefined
  readonly description?: string | undefined
  /** What is set now. */
  readonly value?: string | undefined
  /** Without it the row is there to be read. */
  readonly onPress?: (() => void) | undefined
}

/** Leads to where something is set. */
export function SettingsLinkRow({
  label,
  icon,
  color = Colors.primary.main,
  description,
  value,
  onPress,
}: SettingsLinkRowProps) {
  // The label for screen readers joins label and value, as in "切换门店" followed by the shop's name,
  // and leaves out the description. The role is undefined without onPress, so a row that does
  // nothing isn't announced as a button.
  return (
    <Pressable
      role={onPress && 'button'}
      disabled={!onPress}
      aria-label={value ? `${label} ${value}` : label}
      onPress={onPress}
      style={({ pressed }) => [settingsRowStyles.row, pressed && styles.pressed]}
    >
      {icon && (
        <View style={settingsRowStyles.icon}>
          <AppIcon name={icon} size={22} color={color} />
        </View>
      )}
      <View style={settingsRowStyles.words}>
        <AppText role="body" numberOfLines={1}>
          {label}
        </AppText>
        {description && (
          <AppText role="meta" numberOfLines={1} style={settingsRowStyles.description}>
            {description}
          </AppText>
        )}
      </View>
      {value && (
        <AppText role="body" numberOfLines={1} style={styles.value}>
          {value}
        </AppText>
      )}
      {onPress && <AppIcon name="ChevronRight" size={18} color={Colors.text.tertiary} />}
    </Pressable>
  )
}

/**
 * The value takes at most half of the row, so a long one is cut to its single line and doesn't
 * push the label away.
 */
const styles = StyleSheet.create({
  pressed: { opacity: 0.7 },
  value: { maxWidth: '50%', flexShrink: 1, color: Colors.text.secondary },
})

/*
 * Draws a settings row with an icon, a label, an optional description and a switch. The switch
 * shows the value it is given and reports a press through onValueChange, so the parent has to
 * store the new value for it to stick.
 */
import { View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { AppIcon } from '../../ui/icons/AppIcon'
import { AppSwitch } from '../../ui/inputs/AppSwitch'
import { Colors } from '../../ui/tokens'
import { settingsRowStyles } from './settingsRowStyles'

export interface SettingsToggleRowProps {
  readonly label: string
  readonly description?: string | undefined
  readonly icon: string
  readonly color?: string | undefined
  readonly value: boolean
  readonly onValueChange: (value: boolean) => void
  /**
   * Passed on to the switch itself, unlike blocked.
   */
  readonly disabled?: boolean | undefined
  /** Grey, but a press still arrives: the screen answers it with the reason. */
  readonly blocked?: boolean | undefined
}

export function SettingsToggleRow({
  label,
  description,
  icon,
  color = Colors.primary.main,
  value,
  onValueChange,
  disabled = false,
  blocked = false,
}: SettingsToggleRowProps) {
  // Blocked merely dims the switch and is not handed to it, so onValueChange still fires. The
  // parent has to test for it there and must not take the call as permission to change the value.
  return (
    <View style={settingsRowStyles.row}>
      <View style={settingsRowStyles.icon}>
        <AppIcon name={icon} size={22} color={color} />
      </View>
      <View style={settingsRowStyles.words}>
        <AppText role="body">{label}</AppText>
        {description && (
          <AppText role="meta" style={settingsRowStyles.description}>
            {description}
          </AppText>
        )}
      </View>
      <View style={blocked && { opacity: 0.5 }}>
        <AppSwitch label={label} value={value} disabled={disabled} onValueChange={onValueChange} />
      </View>
    </View>
  )
}

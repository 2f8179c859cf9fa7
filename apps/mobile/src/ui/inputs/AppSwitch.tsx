import { Switch, View } from 'react-native'
import { Colors } from '../tokens'
import { FieldTouchArea } from './FieldTouchArea'

export interface AppSwitchProps {
  readonly label: string
  readonly value: boolean
  readonly onValueChange: (value: boolean) => void
  readonly disabled?: boolean | undefined
}

export function AppSwitch({ label, value, onValueChange, disabled = false }: AppSwitchProps) {
  return (
    <View>
      {!disabled && <FieldTouchArea reach={12} onPress={() => onValueChange(!value)} />}
      <Switch
        accessibilityLabel={label}
        value={value}
        disabled={disabled}
        onValueChange={onValueChange}
        trackColor={{ false: Colors.border.light, true: Colors.primary.main }}
        thumbColor={Colors.background.primary}
        {...WEB_THUMB}
      />
    </View>
  )
}

/** In browsers the thumb of a switch that is on has a colour of its own, which its types don't know. */
const WEB_THUMB = { activeThumbColor: Colors.background.primary }

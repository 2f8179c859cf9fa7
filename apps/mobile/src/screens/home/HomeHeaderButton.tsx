/*
 * Draws an icon with a short label as one touchable button of the home header. The label is also
 * its accessible name.
 */
import { View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { TouchArea } from '../../ui/containers/TouchArea'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors } from '../../ui/tokens'
import { homeHeaderStyles } from './homeStyles'

/**
 * Lets touches count a little outside the button: 8 more in height and 4 more in width altogether.
 * Buttons side by side need a gap of at least 4, or their areas overlap.
 */
export const HOME_HEADER_HIT_SLOP = { top: 4, bottom: 4, left: 2, right: 2 } as const

interface HomeHeaderButtonProps {
  readonly label: string
  readonly icon: string
  readonly onPress: () => void
}

export function HomeHeaderButton({ label, icon, onPress }: HomeHeaderButtonProps) {
  return (
    <TouchArea
      accessibilityLabel={label}
      hitSlop={HOME_HEADER_HIT_SLOP}
      onPress={onPress}
      style={homeHeaderStyles.action}
    >
      <View style={homeHeaderStyles.actionIcon}>
        <AppIcon name={icon} size={20} color={Colors.primary.main} />
      </View>
      <AppText compact role="meta" style={homeHeaderStyles.actionLabel}>
        {label}
      </AppText>
    </TouchArea>
  )
}

import { useNavigation, useRoute } from '@react-navigation/native'
import { StyleSheet } from 'react-native'
import { TouchArea } from '../containers/TouchArea'
import { AppIcon } from '../icons/AppIcon'
import { sameControl } from '../taps/strayTaps'
import { Colors } from '../tokens'

/** Goes back, or from the first screen to the home: some roles begin elsewhere, and settings and sign-out are there. */
export function SmartHeaderLeft() {
  const navigation = useNavigation()
  const { name } = useRoute()
  if (navigation.canGoBack()) {
    return <HeaderButton label="返回" icon="ChevronLeft" onPress={navigation.goBack} />
  }
  if (name === 'Home') return null
  return <HeaderButton label="首页" icon="Home" onPress={() => navigation.navigate('Home')} />
}

interface HeaderButtonProps {
  readonly label: string
  readonly icon: string
  readonly onPress: () => void
}

function HeaderButton({ label, icon, onPress }: HeaderButtonProps) {
  return (
    <TouchArea
      // Two quick taps go back twice.
      nativeID={sameControl(label)}
      accessibilityLabel={label}
      hitSlop={HIT_SLOP}
      onPress={onPress}
      style={styles.button}
    >
      <AppIcon name={icon} color={Colors.text.primary} />
    </TouchArea>
  )
}

const HIT_SLOP = { top: 4, bottom: 4, left: 8, right: 4 } as const

const styles = StyleSheet.create({
  button: { width: 36, height: 40, alignItems: 'center', justifyContent: 'center' },
})

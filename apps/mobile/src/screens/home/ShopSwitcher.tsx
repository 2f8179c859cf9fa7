/*
 * Shows the current shop's name with a small arrow, and opens the 'ShopSwitch' route at a press.
 * Both the name and the decision whether to show anything come from `useSwitchableShops`.
 */
import { StyleSheet } from 'react-native'
import { useSwitchableShops } from '../../services/shops/useSwitchableShops'
import { AppText } from '../../ui/AppText'
import { TouchArea } from '../../ui/containers/TouchArea'
import { AppIcon } from '../../ui/icons/AppIcon'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { Colors, Spacing } from '../../ui/tokens'

/** Names the shop at the head of the home, for those who work in more than one. */
export function ShopSwitcher() {
  const navigation = useMainNavigation()
  const { currentShop, canSwitch } = useSwitchableShops()
  // Both tests are needed: `canSwitch` hides the control, and `currentShop` guards the reads of
  // its name below.
  if (!canSwitch || !currentShop) return null
  return (
    <TouchArea
      accessibilityLabel={`切换门店，当前${currentShop.name}`}
      hitSlop={HIT_SLOP}
      onPress={() => navigation.navigate('ShopSwitch')}
      style={styles.row}
    >
      <AppText role="body" numberOfLines={1} style={styles.name}>
        {currentShop.name}
      </AppText>
      <AppIcon name="ChevronDown" size={16} color={Colors.text.primary} />
    </TouchArea>
  )
}

/**
 * Widens the touch area without moving the layout: a row 20 high reacts over 12 + 20 + 12 = 44.
 */
const HIT_SLOP = { top: 12, bottom: 12, left: 8, right: 8 } as const

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', alignSelf: 'center', gap: Spacing.xs },
  name: { maxWidth: 120, fontWeight: '600' },
})

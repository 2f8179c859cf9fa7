/*
 * Lists shops as a group of radio buttons with the current one checked, and switches the session
 * to the one that is pressed. The check follows the session's shopId and not the press, so it
 * moves only once the session has changed. While the session is loading, the rows can't be
 * pressed.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { useAppSession } from '../../services/session/useAppSession'
import { useShopDisplayName } from '../../services/shops/useShopDisplayName'
import { useSwitchableShops } from '../../services/shops/useSwitchableShops'
import { AppText } from '../../ui/AppText'
import { DetailCard } from '../../ui/detail/DetailCard'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors, Spacing } from '../../ui/tokens'

/** The shop where the user works now, and the others to choose from. */
export function ShopCard() {
  const { shopId, switchShop, isLoading } = useAppSession()
  const { switchableShops, canSwitch } = useSwitchableShops()
  const currentName = useShopDisplayName(shopId)
  // When there is nothing to switch to, the list is made of the current shop alone, so the card
  // still tells where the user works; its row is disabled.
  const shops = canSwitch ? switchableShops : [{ id: shopId, name: currentName }]
  return (
    <DetailCard title="门店">
      <View role="radiogroup" aria-label="门店">
        {shops.map(({ id, name }) => (
          <Pressable
            key={id}
            role="radio"
            aria-checked={id === shopId}
            disabled={!canSwitch || isLoading}
            onPress={() => void switchShop(id)}
            style={({ pressed }) => [styles.shop, pressed && styles.pressed]}
          >
            <AppText role="body" numberOfLines={1} style={styles.name}>
              {name}
            </AppText>
            {id === shopId && <AppIcon name="CheckSingle" size={20} color={Colors.primary.main} />}
          </Pressable>
        ))}
      </View>
    </DetailCard>
  )
}

/**
 * The name takes all the free width, which puts the check mark at the row's end and cuts off a
 * long name before it.
 */
const styles = StyleSheet.create({
  shop: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  pressed: { opacity: 0.7 },
  name: { flex: 1 },
})

/*
 * Lists the shops that the user can switch to as a group of radio buttons and marks the current
 * one. The names come from `useSwitchableShops`, whereas the role under each name is looked up by
 * shop id in the session's user. A press runs through `choose`, which either leaves the screen or
 * asks the session for the other shop.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { useAppSession } from '../../services/session/useAppSession'
import { useSwitchableShops } from '../../services/shops/useSwitchableShops'
import { AppText } from '../../ui/AppText'
import { AppIcon } from '../../ui/icons/AppIcon'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { Colors, Spacing } from '../../ui/tokens'
import { SettingsCard } from '../settings/SettingsCard'
import { SettingsPage } from '../settings/SettingsPage'

export function ShopSwitchScreen() {
  const navigation = useMainNavigation()
  // While `isLoading` holds, all rows are disabled, so a second shop can't be chosen on top of a
  // running change. `user` may be missing: the role line then stays empty and the row still shows
  // its name.
  const { user, shopId, switchShop, isLoading } = useAppSession()
  const { switchableShops } = useSwitchableShops()
  // Pressing the shop that is already current counts as "no change" and only goes back. For
  // another shop nothing navigates here, and the promise of `switchShop` isn't awaited.
  const choose = (id: string) => {
    if (id === shopId) navigation.goBack()
    // The screens of another shop begin anew, at its home.
    else void switchShop(id)
  }
  return (
    <SettingsPage>
      <View role="radiogroup" aria-label="门店">
        <SettingsCard>
          {switchableShops.map(({ id, name }) => (
            <Pressable
              key={id}
              role="radio"
              aria-label={name}
              aria-checked={id === shopId}
              disabled={isLoading}
              onPress={() => choose(id)}
              style={({ pressed }) => [styles.shop, pressed && styles.pressed]}
            >
              <View style={styles.words}>
                <AppText role="body" numberOfLines={1}>
                  {name}
                </AppText>
                <AppText role="meta" style={styles.role}>
                  {user?.shops.find((shop) => shop.id === id)?.role.name}
                </AppText>
              </View>
              {id === shopId && (
                <AppIcon name="CheckSingle" size={20} color={Colors.primary.main} />
              )}
            </Pressable>
          ))}
        </SettingsCard>
      </View>
    </SettingsPage>
  )
}

/**
 * `words` takes all the width that is left, which pushes the check mark to the far edge and gives
 * a long name a limit to be cut at.
 */
const styles = StyleSheet.create({
  shop: {
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.md,
    paddingHorizontal: Spacing.lg,
  },
  pressed: { opacity: 0.7 },
  words: { flex: 1, gap: Spacing.xxs },
  role: { color: Colors.text.secondary },
})

import { Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { useAppSession } from '../../services/session/useAppSession'
import { useSwitchableShops } from '../../services/shops/useSwitchableShops'
import { AppText } from '../../ui/AppText'
import { PageContainer } from '../../ui/containers/PageContainer'
import { AppIcon } from '../../ui/icons/AppIcon'
import { contentColumn } from '../../ui/layout/contentColumn'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { Colors, Radius, Spacing } from '../../ui/tokens'

export function ShopSwitchScreen() {
  const navigation = useMainNavigation()
  const { user, shopId, switchShop, isLoading } = useAppSession()
  const { switchableShops } = useSwitchableShops()
  const choose = (id: string) => {
    if (id === shopId) navigation.goBack()
    // The screens of another shop begin anew, at its home.
    else void switchShop(id)
  }
  return (
    <PageContainer>
      <ScrollView contentContainerStyle={[contentColumn, styles.page]}>
        <View role="radiogroup" aria-label="门店" style={styles.card}>
          {switchableShops.map(({ id, name }, index) => (
            <Pressable
              key={id}
              role="radio"
              aria-label={name}
              aria-checked={id === shopId}
              disabled={isLoading}
              onPress={() => choose(id)}
              style={({ pressed }) => [
                styles.shop,
                index > 0 && styles.divided,
                pressed && styles.pressed,
              ]}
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
        </View>
      </ScrollView>
    </PageContainer>
  )
}

const styles = StyleSheet.create({
  page: { padding: Spacing.lg },
  card: { borderRadius: Radius.large, backgroundColor: Colors.background.primary },
  shop: {
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.md,
    paddingHorizontal: Spacing.lg,
  },
  divided: {
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: Colors.border.light,
  },
  pressed: { opacity: 0.7 },
  words: { flex: 1, gap: Spacing.xxs },
  role: { color: Colors.text.secondary },
})

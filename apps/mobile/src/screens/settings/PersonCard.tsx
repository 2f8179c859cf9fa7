/*
 * Shows the signed-in user with initial, name, phone, role and shop, followed by rows for
 * switching shop and changing the password. The session gives the user and the shop id, and the
 * shop's name is looked up from that id and used both under the user's name and in the switch row.
 * Without a user the card renders nothing.
 */
import { formatPhoneNumber } from '@corvane/shared/records'
import { StyleSheet, View } from 'react-native'
import { getCurrentRole } from '../../services/rights/currentShop'
import { openPasswordDialog } from '../../services/session/passwordDialog'
import { useAppSession } from '../../services/session/useAppSession'
import { useShopDisplayName } from '../../services/shops/useShopDisplayName'
import { useSwitchableShops } from '../../services/shops/useSwitchableShops'
import { AppText } from '../../ui/AppText'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { Colors, Spacing } from '../../ui/tokens'
import { SettingsCard } from './SettingsCard'
import { SettingsLinkRow } from './SettingsLinkRow'
import { useOnlineOnly } from './useOnlineOnly'

/** Who is signed in, and where they work. */
export function PersonCard() {
  const navigation = useMainNavigation()
  const { user, shopId } = useAppSession()
  const shopName = useShopDisplayName(shopId)
  // Decides whether the row for switching shops is there at all.
  const { canSwitch } = useSwitchableShops()
  // Wraps the opening of the password dialog, while the row for switching shops navigates
  // directly.
  const { whenOnline } = useOnlineOnly()
  // Has to stay below the hooks: React needs the same hooks in the same order on each render, also
  // on one where the user is gone after signing out.
  if (!user) return null
  // The phone line is left out when there is no number. Role and shop share one line, and
  // filter(Boolean) drops whichever is missing, so a user without a role sees the shop name alone
  // with no dot before it.
  return (
    <SettingsCard>
      <View style={styles.person}>
        <View style={styles.initial}>
          <AppText role="title" style={styles.initialText}>
            {user.name.slice(0, 1)}
          </AppText>
        </View>
        <View style={styles.words}>
          <AppText role="title" numberOfLines={1} style={styles.name}>
            {user.name}
          </AppText>
          {user.phone && (
            <AppText role="label" style={styles.detail}>
              {formatPhoneNumber(user.phone)}
            </AppText>
          )}
          <AppText role="label" numberOfLines={1} style={styles.detail}>
            {[getCurrentRole(user)?.name, shopName].filter(Boolean).join(' · ')}
          </AppText>
        </View>
      </View>
      {canSwitch && (
        <SettingsLinkRow
          label="切换门店"
          icon="Shop"
          value={shopName}
          onPress={() => navigation.navigate('ShopSwitch')}
        />
      )}
      <SettingsLinkRow
        label="修改密码"
        icon="Lock"
        description="修改后，其他设备需重新登录"
        onPress={() => whenOnline(openPasswordDialog)}
      />
    </SettingsCard>
  )
}

/**
 * The radius of 24 is half of the 48 by 48 box, which makes the initial's background a circle.
 * minWidth 0 lets the words shrink beside it, so that a long name is cut to its one line.
 */
const styles = StyleSheet.create({
  person: { flexDirection: 'row', alignItems: 'center', gap: Spacing.md, padding: Spacing.lg },
  initial: {
    width: 48,
    height: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 24,
    backgroundColor: Colors.primary.light,
  },
  initialText: { color: Colors.primary.main, fontWeight: '700' },
  words: { flex: 1, minWidth: 0, gap: Spacing.xxs },
  name: { fontWeight: '600' },
  detail: { color: Colors.text.secondary },
})

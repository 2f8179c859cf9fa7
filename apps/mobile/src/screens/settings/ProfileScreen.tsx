/*
 * Builds the main settings page from lists of links, the switches for business features, help and
 * the ways to sign out or delete the account. Each link carries its route, and rowsOf turns into
 * rows those that isReachable lets through. A card whose links are all filtered out vanishes,
 * because SettingsCard renders nothing without rows. That way rights shape the page with no
 * condition on the individual link cards.
 */
import type { SpecAxisLabels } from '@corvane/shared/records'
import { StyleSheet, View } from 'react-native'
import { usePermission } from '../../services/rights/rights'
import { useAppSession } from '../../services/session/useAppSession'
import { useSpecAxisLabels } from '../../services/settings/specAxisLabels'
import { askIfSure } from '../../ui/alerts/askIfSure'
import { ActionButton } from '../../ui/business/ActionButton'
import { navigate } from '../../ui/navigation/navigationRef'
import { useIsReachable } from '../../ui/navigation/reachableRoutes'
import type { RouteTarget } from '../../ui/navigation/routes'
import { Colors, Spacing } from '../../ui/tokens'
import { HelpCard } from './HelpCard'
import { PersonCard } from './PersonCard'
import { PlainDangerButton } from './PlainDangerButton'
import { SettingsCard } from './SettingsCard'
import { SettingsLinkRow } from './SettingsLinkRow'
import { SettingsPage } from './SettingsPage'
import { SettingsToggleRow } from './SettingsToggleRow'
import { useBusinessSwitches } from './useBusinessSwitches'

/**
 * The target is a tuple of route name and, where needed, parameters; it serves both the test for
 * reachability and the navigation itself.
 */
interface SettingsLink {
  readonly label: string
  readonly icon: string
  readonly target: RouteTarget
}

const SHOPS_AND_STAFF: readonly SettingsLink[] = [
  { label: '门店管理', icon: 'Shop', target: ['ShopManagement'] },
  { label: '员工管理', icon: 'Users', target: ['StaffList'] },
  { label: '角色管理', icon: 'Security', target: ['RoleList'] },
]

/**
 * A function and not a constant, since the shop can rename the two axes: if color is called "花色",
 * both the row and the title of the page it opens say so. The type sent along stays 'color' or
 * 'size' whatever the label.
 */
const linksOfGoods = ({ color, size }: SpecAxisLabels): readonly SettingsLink[] => [
  { label: '售价设置', icon: 'Brand', target: ['PricingSettings'] },
  { label: '规格名称', icon: 'Pencil', target: ['SpecAxisLabelsSettings'] },
  { label: '分类', icon: 'Category', target: ['MasterData', { type: 'category', title: '分类' }] },
  { label: color, icon: 'Palette', target: ['MasterData', { type: 'color', title: color }] },
  { label: size, icon: 'Ruler', target: ['MasterData', { type: 'size', title: size }] },
  {
    label: '客户标签',
    icon: 'star-outline',
    target: ['MasterData', { type: 'customer_tag', title: '客户标签' }],
  },
  { label: '库位', icon: 'Warehouse', target: ['WarehouseLocationList'] },
]

const PRINTING: readonly SettingsLink[] = [
  { label: '打印机设置', icon: 'Printer', target: ['PrinterSettings'] },
]

/** Everything that can be set, and the way out. */
export function ProfileScreen() {
  const { logout, isLoading } = useAppSession()
  const isReachable = useIsReachable()
  // Guards the whole card of switches. When it is false, the card gets false as its only child and
  // disappears with its title.
  const editsBusiness = usePermission('settings.merchant.edit')
  // Called even without the right to edit, because a hook may not depend on a condition.
  const switches = useBusinessSwitches()
  const labels = useSpecAxisLabels()
  // Filters first and draws afterwards, so a route that can't be reached leaves no dead row. The
  // label doubles as the React key, so labels within one list have to differ.
  const rowsOf = (links: readonly SettingsLink[]) =>
    links
      .filter(({ target }) => isReachable(target))
      .map(({ label, icon, target }) => (
        <SettingsLinkRow
          key={label}
          label={label}
          icon={icon}
          onPress={() => navigate(...target)}
        />
      ))
  // Signing out goes through a question first, while the account deletion link just opens its own
  // screen and shows up if that route is reachable.
  return (
    <SettingsPage>
      <PersonCard />
      <SettingsCard title="门店与员工">{rowsOf(SHOPS_AND_STAFF)}</SettingsCard>
      <SettingsCard title="商品资料">{rowsOf(linksOfGoods(labels))}</SettingsCard>
      <SettingsCard title="打印">{rowsOf(PRINTING)}</SettingsCard>
      <SettingsCard title="功能">
        {editsBusiness && switches.map((item) => <SettingsToggleRow key={item.label} {...item} />)}
      </SettingsCard>
      <HelpCard />
      <View style={styles.leaving}>
        <PlainDangerButton
          label="退出登录"
          loading={isLoading}
          onPress={() => void askAndLeave(logout)}
        />
        {isReachable(['AccountDeletion']) && (
          <ActionButton
            variant="ghost"
            size="small"
            onPress={() => navigate('AccountDeletion')}
            textStyle={styles.deletion}
          >
            注销账号
          </ActionButton>
        )}
      </View>
    </SettingsPage>
  )
}

/**
 * Takes logout as an argument because it lives outside the component, where hooks can't be called.
 */
async function askAndLeave(logout: () => Promise<void>): Promise<void> {
  const isSure = await askIfSure({
    title: '退出登录？',
    message: '数据留在这台设备上，下次用同一账号登录可继续使用。',
    answer: '退出登录',
  })
  // Any answer but yes ends here with the session untouched.
  if (isSure) await logout()
}

const styles = StyleSheet.create({
  leaving: { alignItems: 'center', gap: Spacing.sm },
  deletion: { color: Colors.text.secondary, fontWeight: '400' },
})

/** The screens of settings: of the business, its people and this device. */

import { getMasterDataRequiredPermissions } from '../../services/rights/writePermissions'
import { lazyScreen } from '../../ui/navigation/lazyScreen'
import { createScreens } from '../../ui/navigation/screens'

/**
 * Maps each screen to the parameters it is opened with; `undefined` means that it takes none. The
 * same map types the table of screens below, so names and parameters have to agree in both.
 */
interface SettingsRoutes {
  RoleList: undefined
  /** Without a role, a new one. */
  RoleEdit: { readonly roleId?: string } | undefined
  StaffList: undefined
  StaffDetail: { readonly staffId: string }
  AddStaff: undefined
  /** `title` names the kind: 颜色. */
  MasterData: {
    /**
     * The kind also decides which permissions open the screen, through `accessFor` below.
     */
    readonly type: 'category' | 'color' | 'size' | 'customer_tag'
    readonly title: string
  }
  ShopManagement: undefined
  PricingSettings: undefined
  SpecAxisLabelsSettings: undefined
  PrinterSettings: undefined
  AccountDeletion: undefined
}

/**
 * Declaration merging adds these routes to the shared `Routes` interface. A name that is declared
 * there already with another type would not compile.
 */
declare module '../../ui/navigation/routes' {
  interface Routes extends SettingsRoutes {}
}

/**
 * Shared by the screens for shops and for spec names, so a change here moves the access of both.
 */
const EDIT_BUSINESS = { permission: 'settings.merchant.edit' } as const

/**
 * Each component sits behind a dynamic import inside a function, so its module is requested when
 * that function runs and not when this table is read. Titles and access are either fixed or worked
 * out from the route's parameters by `titleFor` and `accessFor`.
 */
export const settingsScreens = createScreens<SettingsRoutes>({
  RoleList: {
    component: lazyScreen(async () => (await import('./RoleListScreen')).RoleListScreen),
    title: '角色管理',
    access: { permission: 'settings.role.view' },
  },
  RoleEdit: {
    component: lazyScreen(async () => (await import('./RoleEditScreen')).RoleEditScreen),
    // The parameters may be missing altogether, hence `role?.`; an empty `roleId` counts as a new
    // role too.
    titleFor: (role) => (role?.roleId ? '编辑角色' : '添加角色'),
    // With a role id this gives `settings.role.edit`, without one `settings.role.create`. The
    // condition must stay the same as in the title, or the screen would be named for one task and
    // guarded for the other.
    accessFor: (role) => ({ permission: `settings.role.${role?.roleId ? 'edit' : 'create'}` }),
  },
  StaffList: {
    component: lazyScreen(async () => (await import('./StaffListScreen')).StaffListScreen),
    title: '员工管理',
    access: { permission: 'settings.staff.view' },
  },
  StaffDetail: {
    component: lazyScreen(async () => (await import('./StaffDetailScreen')).StaffDetailScreen),
    title: '员工详情',
    access: { permission: 'settings.staff.edit' },
  },
  AddStaff: {
    component: lazyScreen(async () => (await import('./AddStaffScreen')).AddStaffScreen),
    title: '添加员工',
    access: { permission: 'settings.staff.create' },
  },
  MasterData: {
    component: lazyScreen(async () => (await import('./MasterDataScreen')).MasterDataScreen),
    // A title of 颜色 gives 颜色管理.
    titleFor: ({ title }) => `${title}管理`,
    // The permissions follow from the kind of data and go in as `anyPermission`, where the other
    // screens name a single one.
    accessFor: ({ type }) => ({ anyPermission: getMasterDataRequiredPermissions(type) }),
  },
  ShopManagement: {
    component: lazyScreen(
      async () => (await import('./ShopManagementScreen')).ShopManagementScreen,
    ),
    title: '门店管理',
    access: EDIT_BUSINESS,
  },
  PricingSettings: {
    component: lazyScreen(
      async () => (await import('./PricingSettingsScreen')).PricingSettingsScreen,
    ),
    title: '售价设置',
    access: { permission: 'settings.pricing.edit' },
  },
  SpecAxisLabelsSettings: {
    component: lazyScreen(
      async () => (await import('./SpecAxisLabelsSettingsScreen')).SpecAxisLabelsSettingsScreen,
    ),
    title: '规格名称',
    access: EDIT_BUSINESS,
  },
  PrinterSettings: {
    title: '打印机设置',
    access: { permission: 'settings.print.view' },
    component: lazyScreen(
      async () =>
        (await import('../../printing/settings/PrinterSettingsScreen')).PrinterSettingsScreen,
    ),
  },
  AccountDeletion: {
    component: lazyScreen(
      async () => (await import('./AccountDeletionScreen')).AccountDeletionScreen,
    ),
    title: '注销账号',
  },
})

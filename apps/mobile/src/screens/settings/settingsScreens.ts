/** The screens of settings: of the business, its people and this device. */

import { getMasterDataRequiredPermissions } from '../../services/rights/writePermissions'
import { lazyScreen } from '../../ui/navigation/lazyScreen'
import { createScreens } from '../../ui/navigation/screens'

interface SettingsRoutes {
  RoleList: undefined
  /** Without a role, a new one. */
  RoleEdit: { readonly roleId?: string } | undefined
  StaffList: undefined
  StaffDetail: { readonly staffId: string }
  AddStaff: undefined
  /** `title` names the kind: 颜色. */
  MasterData: {
    readonly type: 'category' | 'color' | 'size' | 'customer_tag'
    readonly title: string
  }
  ShopManagement: undefined
  PricingSettings: undefined
  SpecAxisLabelsSettings: undefined
  PrinterSettings: undefined
  AccountDeletion: undefined
}

declare module '../../ui/navigation/routes' {
  interface Routes extends SettingsRoutes {}
}

const EDIT_BUSINESS = { permission: 'settings.merchant.edit' }

export const settingsScreens = createScreens<SettingsRoutes>({
  RoleList: { title: '角色管理', access: { permission: 'settings.role.view' } },
  RoleEdit: {
    titleFor: (role) => (role?.roleId ? '编辑角色' : '添加角色'),
    accessFor: (role) => ({ permission: `settings.role.${role?.roleId ? 'edit' : 'create'}` }),
  },
  StaffList: { title: '员工管理', access: { permission: 'settings.staff.view' } },
  StaffDetail: { title: '员工详情', access: { permission: 'settings.staff.edit' } },
  AddStaff: { title: '添加员工', access: { permission: 'settings.staff.create' } },
  MasterData: {
    titleFor: ({ title }) => `${title}管理`,
    accessFor: ({ type }) => ({ anyPermission: getMasterDataRequiredPermissions(type) }),
  },
  ShopManagement: { title: '门店管理', access: EDIT_BUSINESS },
  PricingSettings: { title: '售价设置', access: { permission: 'settings.pricing.edit' } },
  SpecAxisLabelsSettings: { title: '规格名称', access: EDIT_BUSINESS },
  PrinterSettings: {
    title: '打印机设置',
    access: { permission: 'settings.print.view' },
    component: lazyScreen(
      async () =>
        (await import('../../printing/settings/PrinterSettingsScreen')).PrinterSettingsScreen,
    ),
  },
  AccountDeletion: { title: '注销账号' },
})

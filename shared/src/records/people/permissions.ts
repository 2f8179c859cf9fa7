/** Who may do what: the keys that a role is made of, and how they are checked. */

import { ownValue } from '../../sync/rows/ownValue'

export interface PermissionNode {
  readonly label: string
  /** Action key and what it is called. */
  readonly permissions?: Readonly<Record<string, string>>
  readonly children?: Readonly<Record<string, PermissionNode>>
  readonly note?: string
}

type PermissionTree = Readonly<Record<string, PermissionNode>>

type KeysBelow<Tree> = {
  [Name in keyof Tree & string]:
    | (Tree[Name] extends { permissions: infer Actions }
        ? `${Name}.${keyof Actions & string}`
        : never)
    | (Tree[Name] extends { children: infer Children } ? `${Name}.${KeysBelow<Children>}` : never)
}[keyof Tree & string]

const TREE = {
  sales: {
    label: '销售',
    permissions: {
      view: '查看',
      create: '新增',
      void: '作废',
      return: '退货/退款',
      final_payment: '收尾款',
      expense: '费用',
    },
  },
  goods: {
    label: '商品',
    children: {
      purchase: {
        label: '进货',
        permissions: {
          view: '查看',
          create: '新增',
          void: '作废',
          view_supplier: '查看供应商',
          manage_supplier: '增/删/改供应商',
        },
      },
      product: {
        label: '商品',
        permissions: {
          view: '查看',
          create: '新增',
          delete: '删除',
          edit: '修改',
          disable: '停用',
        },
      },
      spec_master: {
        label: '颜色尺码',
        permissions: { create: '新增', edit: '修改', delete: '删除' },
      },
      inventory_check: {
        label: '盘点',
        permissions: { view: '查看', create: '新增', void: '作废' },
      },
      inventory_transfer: {
        label: '调拨',
        permissions: { view: '查看', create: '新增', void: '作废' },
      },
      warehouse_location: {
        label: '库位',
        permissions: { view: '查看', create: '新增', edit: '修改', delete: '删除' },
      },
    },
  },
  customer: {
    label: '会员',
    permissions: {
      view: '查看',
      create: '新增',
      edit: '修改',
      delete: '删除',
      recharge: '充值/退款',
    },
  },
  reports: {
    label: '报表',
    children: {
      sales: { label: '销售分析', permissions: { view: '查看' } },
      product: { label: '商品分析', permissions: { view: '查看' } },
      account: { label: '账户分析', permissions: { view: '查看' } },
    },
  },
  settings: {
    label: '设置',
    children: {
      merchant: { label: '商户信息', permissions: { view: '查看', edit: '修改' } },
      staff: {
        label: '员工管理',
        permissions: { view: '查看', create: '新增', delete: '删除', edit: '修改' },
      },
      role: {
        label: '角色权限',
        permissions: { view: '查看', create: '新增', delete: '删除', edit: '修改' },
      },
      print: { label: '打印设置', permissions: { view: '查看' } },
      pricing: { label: '售价设置', permissions: { edit: '修改' } },
    },
  },
  sensitive: {
    label: '敏感数据',
    note: '仅控制界面显示。离线模式下数据仍会同步到员工设备，不能替代对设备本身的管理。',
    children: {
      price: { label: '价格权限', permissions: { purchase: '进货价', profit: '利润' } },
      supplier: { label: '供应商权限', permissions: { phone: '查看手机号' } },
      order: { label: '单据权限', permissions: { view_others: '查看其他用户的销售单' } },
      inventory: { label: '库存', permissions: { view: '查看库存' } },
    },
  },
  new_arrivals: { label: '看新款', permissions: { view: '浏览', create: '发布' } },
  assistant: { label: 'AI 助手', permissions: { use: '使用' } },
} as const satisfies PermissionTree

export const PERMISSION_TREE: PermissionTree = TREE

/** A key of the tree, such as "goods.purchase.view". */
export type Permission = KeysBelow<typeof TREE>

/** Grants every key. */
const WILDCARD = '*'

/** Every key, in the order of the tree. */
export const ALL_PERMISSIONS: readonly Permission[] = listKeys(PERMISSION_TREE).filter(isPermission)

export const SYSTEM_ROLES = {
  SUPER_ADMIN: 'super_admin',
  MANAGER: 'manager',
  SALESPERSON: 'salesperson',
} as const

export type SystemRoleCode = (typeof SYSTEM_ROLES)[keyof typeof SYSTEM_ROLES]

const NOT_FOR_MANAGERS: readonly Permission[] = [
  'goods.purchase.manage_supplier',
  'goods.product.delete',
  'sensitive.price.profit',
]

export const SYSTEM_ROLE_PERMISSIONS: Readonly<
  Record<SystemRoleCode, readonly (Permission | typeof WILDCARD)[]>
> = {
  super_admin: [WILDCARD],
  manager: ALL_PERMISSIONS.filter((key) => !NOT_FOR_MANAGERS.includes(key)),
  salesperson: [
    'sales.view',
    'sales.create',
    'customer.view',
    'customer.create',
    'goods.product.view',
    'goods.spec_master.create',
    'goods.spec_master.edit',
    'goods.spec_master.delete',
    'reports.sales.view',
    'settings.print.view',
    'sensitive.inventory.view',
    'new_arrivals.view',
    'assistant.use',
  ],
}

/** The roles that every business starts with. */
export const SYSTEM_ROLE_CONFIGS = [
  {
    code: SYSTEM_ROLES.SUPER_ADMIN,
    name: '超级管理员',
    description: '拥有所有权限，可以访问租户下的所有门店',
    permissions: SYSTEM_ROLE_PERMISSIONS.super_admin,
    is_system: true,
  },
  {
    code: SYSTEM_ROLES.MANAGER,
    name: '店长',
    description: '门店管理人员，负责日常运营和员工管理',
    permissions: SYSTEM_ROLE_PERMISSIONS.manager,
    is_system: true,
  },
  {
    code: SYSTEM_ROLES.SALESPERSON,
    name: '销售员',
    description: '负责销售和客户服务',
    permissions: SYSTEM_ROLE_PERMISSIONS.salesperson,
    is_system: true,
  },
] as const

export const PURCHASE_FLOW_PERMISSIONS_REQUIRING_PRICE_VISIBILITY: readonly Permission[] = [
  'goods.purchase.view',
  'goods.purchase.create',
  'goods.purchase.void',
]

export const SALES_PRODUCT_DRAFT_REQUIRED_PERMISSIONS: readonly Permission[] = [
  'goods.product.create',
  'sensitive.price.purchase',
]

export const SENSITIVE_INVENTORY_VIEW_PERMISSION = 'sensitive.inventory.view'
export const PURCHASE_PRICE_VIEW_PERMISSION = 'sensitive.price.purchase'

export function isPermission(key: string): key is Permission {
  return labelPath(key.split('.')) !== undefined
}

/** A key is granted by itself or by the wildcard, never by its group. */
export function matchesPermission(granted: readonly string[], key: Permission): boolean {
  return holdsEveryPermission(granted) || granted.includes(key)
}

export function holdsEveryPermission(granted: readonly string[]): boolean {
  return granted.includes(WILDCARD)
}

export function hasAnyPermission(granted: readonly string[], keys: readonly Permission[]): boolean {
  return keys.some((key) => matchesPermission(granted, key))
}

export function hasAllPermissions(
  granted: readonly string[],
  keys: readonly Permission[],
): boolean {
  return keys.every((key) => matchesPermission(granted, key))
}

/** Whether the first list grants everything that the second does. */
export function permissionsDominate(first: readonly string[], second: readonly string[]): boolean {
  return holdsEveryPermission(first) || second.every((key) => first.includes(key))
}

/** Who buys must see what it costs. */
export function needsPurchasePrice(key: Permission): boolean {
  return PURCHASE_FLOW_PERMISSIONS_REQUIRING_PRICE_VISIBILITY.includes(key)
}

export function canCreateSalesProductDraft(granted?: readonly string[] | null): boolean {
  return hasAllPermissions(granted ?? [], SALES_PRODUCT_DRAFT_REQUIRED_PERMISSIONS)
}

/** "goods.purchase.view" reads 商品 / 进货 / 查看; what isn't in the tree stays a key. */
export function describePermission(key: string): string {
  if (key === WILDCARD) return '超级管理员'
  const labels = labelPath(key.split('.'))
  if (!labels) return key
  return labels.filter((label, index) => label !== labels[index - 1]).join(' / ')
}

export function permissionDeniedMessage(keys: Permission | readonly Permission[]): string {
  const list = typeof keys === 'string' ? [keys] : keys
  const named = list.map((key) => `「${describePermission(key)}」`).join('或')
  return `您没有${named}权限，请联系管理员开通。`
}

function listKeys(tree: PermissionTree): string[] {
  return Object.entries(tree).flatMap(([name, { permissions = {}, children = {} }]) =>
    [...Object.keys(permissions), ...listKeys(children)].map((key) => `${name}.${key}`),
  )
}

/** The labels from the group down to the action, or nothing when the path doesn't end at one. */
function labelPath(segments: readonly string[]): readonly string[] | undefined {
  const labels: string[] = []
  let node: Partial<PermissionNode> = { children: PERMISSION_TREE }
  for (const [index, segment] of segments.entries()) {
    const isLast = index === segments.length - 1
    const action = isLast ? ownValue(node.permissions ?? {}, segment) : undefined
    if (action !== undefined) return [...labels, action]
    const child = ownValue(node.children ?? {}, segment)
    if (!child) return undefined
    labels.push(child.label)
    node = child
  }
  return undefined
}

/** What the header says on each screen, for the feature that registers it with `createScreen`. */

import type { ScreenOptions } from '../../../ui/navigation/createScreen'

/**
 * `as const` keeps the animation's name as a literal type. Widened to string, it would no longer
 * fit options that accept only certain names.
 */
const FROM_BELOW = { animation: 'slide_from_bottom' } as const
/**
 * Has no title, since there is no header to show it. Both selection screens share this one object.
 */
const WITHOUT_HEADER = { headerShown: false, animation: 'slide_from_right' } as const

/**
 * An entry is either fixed options or a function of the route, where the title depends on the
 * parameters. `satisfies` checks the entries but keeps the exact keys and the type of each, so a
 * misspelt screen is an error where it is used, and the entries made by `titleBy` can be called
 * directly.
 */
export const screenOptions = {
  OpeningBalanceAdjustment: { title: '期初调整' },
  Suppliers: { title: '供应商管理' },
  SupplierDetail: { title: '供应商详情' },
  SupplierCreate: { title: '添加供应商' },
  Customers: { title: '客户管理' },
  CustomerDetail: { title: '客户详情' },
  CustomerCreate: { title: '添加客户' },
  PartnerDeletionWarning: titleBy('partnerType', (type) =>
    type === 'customer' ? '删除客户' : '删除供应商',
  ),
  PartnerProductList: { title: '商品汇总' },
  PartnerRelatedDocs: { title: '相关单据' },
  SupplierSelect: WITHOUT_HEADER,
  CustomerSelect: WITHOUT_HEADER,

  FinancialDocumentDetail: titleBy('type', (type) => {
    // Receipt and payment are asked for by name. Whatever else comes, `expense` or no type at all,
    // gets the title of an expense.
    if (type === 'receipt') return '收款单详情'
    return type === 'payment' ? '付款单详情' : '费用单详情'
  }),

  StockMovement: { title: '库存明细' },
  WarehouseLocationList: { title: '库位管理' },
  WarehouseLocationEdit: titleBy('locationId', (id) => (id ? '编辑库位' : '添加库位')),
  InventoryCheckDetail: { title: '盘点详情' },
  InventoryTransferDetail: { title: '调拨详情' },

  UnifiedReport: { title: '经营看板' },
  ReportStaffOrders: { title: '店员单据' },
  TopsellerSlowSeller: { title: '畅销滞销分析' },

  RoleList: { title: '角色管理' },
  RoleEdit: titleBy('roleId', (id) => (id ? '编辑角色' : '添加角色')),
  StaffList: { title: '员工管理' },
  StaffDetail: { title: '员工详情' },
  AddStaff: { title: '添加员工' },
  MasterData: titleBy('title', (kind) => `${kind}管理`),
  ShopManagement: { title: '门店管理' },
  PricingSettings: { title: '售价设置' },
  SpecAxisLabelsSettings: { title: '规格名称' },
  PrinterSettings: { title: '打印机设置' },
  AccountDeletion: { title: '注销账号' },

  DocumentCenter: { title: '单据中心' },
  AiChat: { title: '经营分析' },
  // No modals: on iOS they would lie above the dialogs that these screens open.
  OrderFilter: { title: '筛选', ...FROM_BELOW },
  PartnerLedgerFilter: { title: '对账筛选', ...FROM_BELOW },
  NewArrivalsFeed: { title: '看新款' },
  NewArrivalsDetail: { title: '新款详情' },
  NewArrivalsCreate: { title: '发布新款' },
} satisfies Readonly<Record<string, ScreenOptions>>

/** For a title that follows from what the screen was opened with. */
function titleBy(param: string, titleOf: (value: unknown) => string) {
  // The title is worked out anew at each call, from the parameters of that moment. Without
  // parameters `titleOf` gets undefined, which is how a storage location opened with nothing is
  // headed 添加库位. The check before `Reflect.get` is needed, as that throws on anything but an
  // object. For MasterData, `{ title: '颜色' }` gives 颜色管理.
  return ({ route }: { readonly route: { readonly params?: object | undefined } }) => ({
    title: titleOf(route.params && Reflect.get(route.params, param)),
  })
}

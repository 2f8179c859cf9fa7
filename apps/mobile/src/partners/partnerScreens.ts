/** The screens of customers and suppliers. */

import type { PartnerType } from '@corvane/shared/ledger'
import type { SearchInputSource } from '@corvane/shared/recognition'
import { lazyScreen } from '../ui/navigation/lazyScreen'
import type { PlainRouteName } from '../ui/navigation/routes'
import { createScreens, FROM_BELOW } from '../ui/navigation/screens'
import { DELETION_TEXTS } from './deletion/texts'

/**
 * Ids of customers and suppliers are told apart only by the type beside them, so the two travel
 * together.
 */
interface Partner {
  readonly partnerType: PartnerType
  readonly partnerId: string
}

/**
 * Carries the name along, next to the id and the period.
 */
interface PartnerPeriod extends Partner {
  readonly partnerName: string
  /** ISO texts. */
  readonly startDate: string
  readonly endDate: string
}

/** What a new partner begins with, and where the user came from to create one. */
interface PartnerStart {
  /** Hands the new partner to `returnTo`, as the picker would. */
  readonly selectOnCreate?: boolean
  /**
   * May be missing, as a partner can also be created outside a picker.
   */
  readonly returnTo?: PlainRouteName
  readonly initialPhone?: string
  readonly initialName?: string
  readonly initialAddress?: string
  readonly initialRemark?: string
}

interface CustomerStart extends PartnerStart {
  /** Given: this customer is edited. */
  readonly customerId?: string
  /**
   * Only customers have tags, so these stand here and not with what both kinds share.
   */
  readonly initialTags?: readonly string[]
  readonly initialOpeningReceivable?: number
}

interface SupplierStart extends PartnerStart {
  /** Given: this supplier is edited. */
  readonly supplierId?: string
  readonly initialOpeningPayable?: number
}

/**
 * Within this module the name hides TypeScript's own `Pick`; the utility type can't be used here
 * under that name.
 */
interface Pick {
  readonly returnTo: PlainRouteName
  /** Whether the user may create one here, if they may at all. */
  readonly allowCreate?: boolean
}

/**
 * Null and undefined both mean that nobody is chosen yet.
 */
interface CustomerPick extends Pick {
  readonly selectedCustomer?:
    | { readonly id: string; readonly name: string; readonly phone?: string }
    | null
    | undefined
}

interface SupplierPick extends Pick {
  readonly selectedSupplier?: { readonly id: string; readonly name: string } | null
  readonly showAllOption?: boolean
}

/**
 * What each route must be given. `undefined` alone means that a route takes nothing; joined to a
 * type it means that the parameters may be left out, as when a partner is created from scratch.
 */
interface PartnerRoutes {
  OpeningBalanceAdjustment: Partner
  Suppliers: undefined
  SupplierDetail: { readonly supplierId: string }
  SupplierCreate: SupplierStart | undefined
  Customers: undefined
  CustomerDetail: { readonly customerId: string }
  CustomerCreate: CustomerStart | undefined
  PartnerDeletionWarning: Partner & { readonly partnerName: string }
  PartnerProductList: PartnerPeriod & {
    /** What was searched for where the user comes from. */
    readonly keyword?: string
    readonly inputSource?: SearchInputSource
  }
  PartnerRelatedDocs: PartnerPeriod & {
    /**
     * Both narrow the documents to one product, and both may be missing.
     */
    readonly productBusinessId?: string
    readonly productCode?: string
  }
  /** `listKey`: whose statement's filters these are. */
  PartnerLedgerFilter: { readonly listKey: PartnerType }
  SupplierSelect: SupplierPick
  CustomerSelect: CustomerPick
}

/**
 * Adds these routes to the app's own list of routes, so that names and parameters are checked
 * wherever someone navigates. A route added to `PartnerRoutes` is known there without further
 * steps.
 */
declare module '../ui/navigation/routes' {
  interface Routes extends PartnerRoutes {}
}

/**
 * Asked for when a supplier is created or edited, and when a supplier's opening balance is
 * adjusted.
 */
const MANAGE_SUPPLIERS = { permission: 'goods.purchase.manage_supplier' } as const
/**
 * Shown instead of the list and of the detail page alike.
 */
const NO_SUPPLIERS = { title: '无权限访问', message: '您没有查看供应商的权限' } as const

/**
 * Each screen's module is imported inside a function, so it isn't loaded along with this table.
 * `title` and `access` hold for every opening; `titleFor` and `accessFor` are worked out from the
 * parameters, where one route serves two purposes. The two pickers have no title here.
 */
export const partnerScreens = createScreens<PartnerRoutes>({
  OpeningBalanceAdjustment: {
    title: '期初调整',
    component: lazyScreen(
      async () =>
        (await import('./form/OpeningBalanceAdjustmentScreen')).OpeningBalanceAdjustmentScreen,
    ),
    // One screen serves both kinds, so the type in the parameters decides. A customer takes the
    // right to edit customers, a supplier the right to manage suppliers.
    accessFor: ({ partnerType }) =>
      partnerType === 'customer' ? { permission: 'customer.edit' } : MANAGE_SUPPLIERS,
  },
  Suppliers: {
    title: '供应商管理',
    component: lazyScreen(async () => (await import('./lists/SuppliersScreen')).SuppliersScreen),
    access: { permission: 'goods.purchase.view_supplier' },
    denied: NO_SUPPLIERS,
  },
  SupplierDetail: {
    component: lazyScreen(
      async () => (await import('./detail/SupplierDetailScreen')).SupplierDetailScreen,
    ),
    title: '供应商详情',
    // Whoever has just entered a supplier comes here, too.
    access: {
      anyPermission: ['goods.purchase.view_supplier', 'goods.purchase.manage_supplier'],
    },
    denied: NO_SUPPLIERS,
  },
  SupplierCreate: {
    component: lazyScreen(
      async () => (await import('./form/PartnerCreateScreens')).SupplierCreateScreen,
    ),
    // The parameters may be missing altogether, hence the question mark: without them, or without
    // an id, a supplier is being added. Both cases need the same right, so `access` is fixed.
    titleFor: (start) => (start?.supplierId ? '编辑供应商' : '添加供应商'),
    access: MANAGE_SUPPLIERS,
  },
  Customers: {
    title: '客户管理',
    component: lazyScreen(async () => (await import('./lists/CustomersScreen')).CustomersScreen),
    access: { permission: 'customer.view' },
  },
  CustomerDetail: {
    component: lazyScreen(
      async () => (await import('./detail/CustomerDetailScreen')).CustomerDetailScreen,
    ),
    title: '客户详情',
  },
  CustomerCreate: {
    component: lazyScreen(
      async () => (await import('./form/PartnerCreateScreens')).CustomerCreateScreen,
    ),
    // An id means editing, as for suppliers.
    titleFor: (start) => (start?.customerId ? '编辑客户' : '添加客户'),
    // Unlike with suppliers, creating and editing are separate rights: `{ customerId: 'c1' }` asks
    // for `customer.edit`, while no parameters, or only an initial name, ask for
    // `customer.create`. Title and right test the same id and so can't disagree.
    accessFor: (start) => ({ permission: start?.customerId ? 'customer.edit' : 'customer.create' }),
  },
  PartnerDeletionWarning: {
    component: lazyScreen(
      async () =>
        (await import('./deletion/PartnerDeletionWarningScreen')).PartnerDeletionWarningScreen,
    ),
    // Title and permission come from the same entry of the deletion texts, so a partner type added
    // there brings both.
    titleFor: ({ partnerType }) => DELETION_TEXTS[partnerType].title,
    accessFor: ({ partnerType }) => ({ permission: DELETION_TEXTS[partnerType].permission }),
  },
  PartnerProductList: {
    component: lazyScreen(
      async () => (await import('./detail/PartnerProductListScreen')).PartnerProductListScreen,
    ),
    title: '商品汇总',
  },
  PartnerRelatedDocs: {
    component: lazyScreen(
      async () => (await import('./detail/PartnerRelatedDocsScreen')).PartnerRelatedDocsScreen,
    ),
    title: '相关单据',
  },
  PartnerLedgerFilter: {
    title: '对账筛选',
    component: lazyScreen(
      async () => (await import('./detail/PartnerLedgerFilterScreen')).PartnerLedgerFilterScreen,
    ),
    options: FROM_BELOW,
  },
  SupplierSelect: {
    component: lazyScreen(
      async () => (await import('./pickers/SupplierSelectScreen')).SupplierSelectScreen,
    ),
    options: { animation: 'slide_from_right' },
  },
  CustomerSelect: {
    component: lazyScreen(
      async () => (await import('./pickers/CustomerSelectScreen')).CustomerSelectScreen,
    ),
    options: { animation: 'slide_from_right' },
  },
})

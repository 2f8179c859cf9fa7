/** The screens of the catalogue. */

import { SALES_PRODUCT_DRAFT_REQUIRED_PERMISSIONS } from '@corvane/shared/records'
import type { CartScene } from '../cart/scenes'
import type { ProductSelectionParams } from '../screenData/products/useProductSelection'
import { lazyScreen } from '../ui/navigation/lazyScreen'
import { createScreens } from '../ui/navigation/screens'
import type { PermissionKeys } from '../ui/permissions/PermissionGate'

/** A product of the catalogue, or a new one on a line of a cart. */
interface ProductForm {
  /**
   * Counts for the title and the access only while there is no `productBusinessId`. Left out, it
   * is treated like `standalone` in both.
   */
  readonly mode?: 'standalone' | 'purchase-draft' | 'sales-draft'
  /** Given: this product is edited. */
  readonly productBusinessId?: string
  /** The line whose new product is opened again. */
  readonly cartItemId?: string
  readonly supplierId?: string
  /** Where the product goes when it is saved. */
  readonly returnToCartScene?: CartScene
  readonly initialProductCode?: string
  readonly initialCategoryId?: string
  readonly initialSupplierMappings?: readonly {
    readonly supplierId: string
    readonly supplierProductCode: string
    readonly supplierPrice: number
  }[]
  readonly initialPrimarySegment?: string
  readonly initialSecondarySegment?: string
  readonly initialStatus?: string
  readonly initialRetailPrice?: number
  readonly initialCostPrice?: number
  readonly initialBarcode?: string
  readonly initialDescription?: string
}

/**
 * The params of each screen by its route name. A plain `undefined` means that the screen takes
 * none; `ProductCreateEdit` can be opened with or without them.
 */
interface ProductRoutes {
  ProductList: undefined
  /** `listAnchorIndex`: the row of the list that it was opened from. */
  ProductDetail: { readonly productBusinessId: string; readonly listAnchorIndex?: number }
  ProductCreateEdit: ProductForm | undefined
  ProductSelection: ProductSelectionParams
  AttributePicker: { readonly sessionId: string }
}

/**
 * Declaration merging adds these routes to the shared `Routes` interface, so code that is typed by
 * it knows their names and params. A new screen needs its entry in `ProductRoutes` as well as in
 * the table below.
 */
declare module '../ui/navigation/routes' {
  interface Routes extends ProductRoutes {}
}

/**
 * `as const` keeps the permission a literal type instead of a plain string.
 */
const VIEW = { permission: 'goods.product.view' } as const

/**
 * The screen modules are imported inside functions, so loading this table does not load them.
 * `titleOfForm` and `accessToForm` are hoisted function declarations and can be named here before
 * they are written; as `const` arrows they would fail at load time.
 */
export const productScreens = createScreens<ProductRoutes>({
  ProductList: {
    component: lazyScreen(async () => (await import('./list/ProductListScreen')).ProductListScreen),
    title: '商品管理',
    access: VIEW,
  },
  ProductDetail: {
    component: lazyScreen(
      async () => (await import('./detail/ProductDetailScreen')).ProductDetailScreen,
    ),
    title: '商品详情',
    access: VIEW,
  },
  ProductCreateEdit: {
    titleFor: titleOfForm,
    accessFor: accessToForm,
    component: lazyScreen(
      async () => (await import('./form/ProductCreateEditScreen')).ProductCreateEditScreen,
    ),
  },
  ProductSelection: {
    component: lazyScreen(
      async () => (await import('./selection/ProductSelectionScreen')).ProductSelectionScreen,
    ),
    options: { animation: 'slide_from_right' },
  },
  AttributePicker: {
    title: '选择属性',
    component: lazyScreen(
      async () => (await import('./attributes/AttributePickerScreen')).AttributePickerScreen,
    ),
  },
})

/**
 * The id wins over the mode: a form with an id and `sales-draft` is still titled 编辑商品. A form
 * without params ends at 添加商品.
 */
function titleOfForm(form?: ProductForm): string {
  if (form?.productBusinessId) return '编辑商品'
  if (form?.mode === 'purchase-draft') return '添加新品到进货单'
  return form?.mode === 'sales-draft' ? '添加新品到销售单' : '添加商品'
}

/**
 * Checks the id first, as the title does, so an edit asks for the edit right in each mode. Without
 * an id, missing params, `standalone` and `purchase-draft` ask for the right to create, and just
 * `sales-draft` asks for its own set of permissions.
 */
function accessToForm(form?: ProductForm): PermissionKeys {
  if (form?.productBusinessId) return { permission: 'goods.product.edit' }
  if (form?.mode !== 'sales-draft') return { permission: 'goods.product.create' }
  return { allPermissions: SALES_PRODUCT_DRAFT_REQUIRED_PERMISSIONS }
}

/** The screens of stock: counted, moved between shops, and where it lies. */

import { lazyScreen } from '../../ui/navigation/lazyScreen'
import { createScreens } from '../../ui/navigation/screens'

interface InventoryRoutes {
  /** One SKU, with the words for it that the opener has. */
  StockMovement: {
    readonly productBusinessId: string
    readonly skuBusinessId: string
    readonly productCode: string
    readonly specText: string
  }
  WarehouseLocationList: undefined
  /** Without a place, a new one. */
  WarehouseLocationEdit: { readonly locationId?: string } | undefined
  InventoryCheckDetail: { readonly checkId: string }
  InventoryCheckCreate: undefined
  InventoryTransferDetail: { readonly transferId: string }
  InventoryTransferCreate: undefined
}

declare module '../../ui/navigation/routes' {
  interface Routes extends InventoryRoutes {}
}

export const inventoryScreens = createScreens<InventoryRoutes>({
  StockMovement: {
    component: lazyScreen(
      async () => (await import('../detail/stock/StockMovementScreen')).StockMovementScreen,
    ),
    title: '库存明细',
  },
  WarehouseLocationList: {
    component: lazyScreen(
      async () =>
        (await import('../detail/stock/WarehouseLocationListScreen')).WarehouseLocationListScreen,
    ),
    title: '库位管理',
    access: { permission: 'goods.warehouse_location.view' },
  },
  WarehouseLocationEdit: {
    component: lazyScreen(
      async () =>
        (await import('../detail/stock/WarehouseLocationEditScreen')).WarehouseLocationEditScreen,
    ),
    titleFor: (place) => (place?.locationId ? '编辑库位' : '添加库位'),
    accessFor: (place) => ({
      permission: `goods.warehouse_location.${place?.locationId ? 'edit' : 'create'}`,
    }),
  },
  InventoryCheckDetail: {
    component: lazyScreen(
      async () => (await import('../detail/kinds/detailScreens')).InventoryCheckDetailScreen,
    ),
    title: '盘点详情',
    access: { permission: 'goods.inventory_check.view' },
  },
  InventoryCheckCreate: {
    component: lazyScreen(
      async () =>
        (await import('./inventory/InventoryCheckCreateScreen')).InventoryCheckCreateScreen,
    ),
    title: '创建盘点',
    access: { permission: 'goods.inventory_check.create' },
    pastDocuments: 'inventoryCheck',
  },
  InventoryTransferDetail: {
    component: lazyScreen(
      async () => (await import('../detail/kinds/detailScreens')).InventoryTransferDetailScreen,
    ),
    title: '调拨详情',
    access: { permission: 'goods.inventory_transfer.view' },
  },
  InventoryTransferCreate: {
    component: lazyScreen(
      async () =>
        (await import('./inventory/InventoryTransferCreateScreen')).InventoryTransferCreateScreen,
    ),
    title: '创建调拨',
    access: { permission: 'goods.inventory_transfer.create' },
    pastDocuments: 'inventoryTransfer',
  },
})

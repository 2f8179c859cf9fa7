/** Puts the services that write documents where screens find them. */

import type { Database } from '@nozbe/watermelondb'
import { mobileContainer } from '../../services/container'
import { createEventStore, type EventStore } from '../eventStore'
import { createProductAggregate, type ProductAggregate } from '../product/aggregate'
import {
  createProductEditCommandService,
  type ProductEditCommandService,
} from '../product/commands'
import { createStockWriteCostPolicyService, type StockWriteCostPolicyService } from './costs'
import { createInventoryService, type InventoryService } from './inventory'
import { createMoneyFlowService, type MoneyFlowService } from './moneyFlow'
import { createOperationLogService, type OperationLogService } from './operationLog'
import { createPurchaseOrderService, type PurchaseOrderService } from './purchaseOrder'
import { createPurchaseReturnService, type PurchaseReturnService } from './purchaseReturn'
import { createSalesExchangeService, type SalesExchangeService } from './salesExchange'
import { createSalesOrderService, type SalesOrderService } from './salesOrder'

/**
 * Adds these keys to the `MobileServices` interface of the container by declaration merging, so
 * that `resolve('EVENT_STORE')` is typed. It exists for the compiler alone and registers nothing:
 * a new service needs both a key here and a `register` call below, and the two must name the same
 * type.
 */
declare module '../../services/container' {
  interface MobileServices {
    readonly EVENT_STORE: EventStore
    readonly OPERATION_LOG_SERVICE: OperationLogService
    readonly STOCK_WRITE_COST_POLICY_SERVICE: StockWriteCostPolicyService
    readonly PRODUCT_EDIT_COMMAND_SERVICE: ProductEditCommandService
    readonly PRODUCT_AGGREGATE: ProductAggregate
    readonly INVENTORY_SERVICE: InventoryService
    readonly MONEY_FLOW_SERVICE: MoneyFlowService
    readonly PURCHASE_ORDER_SERVICE: PurchaseOrderService
    readonly PURCHASE_RETURN_SERVICE: PurchaseReturnService
    readonly SALES_EXCHANGE_SERVICE: SalesExchangeService
    readonly SALES_ORDER_SERVICE: SalesOrderService
  }
}

/**
 * Ties the services to one database. The ones that write documents share the event store from the
 * container, while the operation log, the cost policy and the product aggregate get the database
 * directly.
 */
export function registerDocumentServices(database: Database): void {
  // Both functions are taken off the container and called without it as `this`, so they must go on
  // working that way.
  const { register, resolve } = mobileContainer
  // A function and not a value, so the event store is resolved when a factory runs and not on this
  // line, where nothing has been registered yet.
  const store = () => resolve('EVENT_STORE')
  // The only place here that creates an event store. Factories should go through `store()` and not
  // call `createEventStore` again, or services would work on separate stores.
  register('EVENT_STORE', () => createEventStore(database))
  register('OPERATION_LOG_SERVICE', () => createOperationLogService(database))
  register('STOCK_WRITE_COST_POLICY_SERVICE', () => createStockWriteCostPolicyService(database))
  // Depends on three other services, which it resolves by key inside its factory. Their keys are
  // registered above it; keep it so, and don't let any of those three resolve this one, as that
  // would make a circle.
  register('PRODUCT_EDIT_COMMAND_SERVICE', () =>
    createProductEditCommandService({
      database,
      eventStore: store(),
      operationLogService: resolve('OPERATION_LOG_SERVICE'),
      stockWriteCostPolicyService: resolve('STOCK_WRITE_COST_POLICY_SERVICE'),
    }),
  )
  register('PRODUCT_AGGREGATE', () => createProductAggregate(database))
  register('INVENTORY_SERVICE', () => createInventoryService(store()))
  register('MONEY_FLOW_SERVICE', () => createMoneyFlowService(store()))
  register('PURCHASE_ORDER_SERVICE', () => createPurchaseOrderService(store()))
  register('PURCHASE_RETURN_SERVICE', () => createPurchaseReturnService(store()))
  register('SALES_EXCHANGE_SERVICE', () => createSalesExchangeService(store()))
  register('SALES_ORDER_SERVICE', () => createSalesOrderService(store()))
}

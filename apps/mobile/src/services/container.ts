/** The device's services, each made once over the one local database and shared by all who name its key. */

import type { Database } from '@nozbe/watermelondb'
import type { ProjectionService } from '../database/projections/engine/service'

export const MobileServiceKeys = {
  DATABASE: 'DATABASE',
  SYNC_MANAGER: 'SYNC_MANAGER',
  SYNC_API_CLIENT: 'SYNC_API_CLIENT',
  SYNC_ORCHESTRATOR: 'SYNC_ORCHESTRATOR',
  EVENT_STORE: 'EVENT_STORE',
  OPERATION_LOG_SERVICE: 'OPERATION_LOG_SERVICE',
  STOCK_WRITE_COST_POLICY_SERVICE: 'STOCK_WRITE_COST_POLICY_SERVICE',
  PRODUCT_EDIT_COMMAND_SERVICE: 'PRODUCT_EDIT_COMMAND_SERVICE',
  PRODUCT_AGGREGATE: 'PRODUCT_AGGREGATE',
  PARTNER_QUOTE_REPOSITORY: 'PARTNER_QUOTE_REPOSITORY',
  INVENTORY_SERVICE: 'INVENTORY_SERVICE',
  MONEY_FLOW_SERVICE: 'MONEY_FLOW_SERVICE',
  PURCHASE_RESTOCK_SERVICE: 'PURCHASE_RESTOCK_SERVICE',
  PURCHASE_RETURN_SERVICE: 'PURCHASE_RETURN_SERVICE',
  SALES_EXCHANGE_SERVICE: 'SALES_EXCHANGE_SERVICE',
  SALES_ORDER_SERVICE: 'SALES_ORDER_SERVICE',
  PURCHASE_ORDER_SERVICE: 'PURCHASE_ORDER_SERVICE',
  SALES_ORDER_TICKET_SHARE_SERVICE: 'SALES_ORDER_TICKET_SHARE_SERVICE',
  PRICING_SERVICE: 'PRICING_SERVICE',
  CUSTOMER_SALES_REPORT_SERVICE: 'CUSTOMER_SALES_REPORT_SERVICE',
  STAFF_SERVICE: 'STAFF_SERVICE',
  INVENTORY_PROJECTION_SERVICE: 'INVENTORY_PROJECTION_SERVICE',
  PARTNER_ACCOUNT_PROJECTION_SERVICE: 'PARTNER_ACCOUNT_PROJECTION_SERVICE',
} as const

export type MobileServiceKey = keyof typeof MobileServiceKeys

/**
 * What each key gives. Who registers a service adds its type here by declaration merging, so that this file
 * imports none of them and all of them can import this file.
 */
export interface MobileServices {
  readonly DATABASE: Database
  readonly INVENTORY_PROJECTION_SERVICE: ProjectionService
  readonly PARTNER_ACCOUNT_PROJECTION_SERVICE: ProjectionService
}

type Makers = { readonly [Key in keyof MobileServices]: () => MobileServices[Key] }
type Held<Table> = { -readonly [Key in keyof Table]?: Table[Key] }

const makers: Held<Makers> = {}
const instances: Held<MobileServices> = {}

export const mobileContainer = {
  /** A key that is registered again gets a new instance: the database was opened anew. */
  register<Key extends keyof MobileServices>(key: Key, make: Makers[Key]): void {
    makers[key] = make
    delete instances[key]
  },

  has(key: MobileServiceKey): boolean {
    return key in makers
  },

  resolve<Key extends keyof MobileServices>(key: Key): MobileServices[Key] {
    const made = instances[key]
    if (made !== undefined) return made
    const make = makers[key]
    if (!make) throw new Error(`No service is registered as ${key}`)
    const instance = make()
    instances[key] = instance
    return instance
  },

  /** The next `resolve` makes a new instance. */
  resetInstance(key: MobileServiceKey): void {
    Reflect.deleteProperty(instances, key)
  },
}

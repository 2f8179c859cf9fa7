/*
 * Puts four read services into the app's container, each as a factory that closes over one
 * database. The module declaration adds the same four names to the container's type, so a new
 * service needs an entry there as well as a registration.
 */
import type { Database } from '@nozbe/watermelondb'
import { mobileContainer } from '../services/container'
import { createPricingService, type PricingService } from './partners/repurchase'
import { createPartnerQuoteRepository, type PartnerQuoteRepository } from './partners/tradeFacts'
import {
  type CustomerSalesReportService,
  createCustomerSalesReportService,
} from './reports/customerGoods'
import {
  createPurchaseRestockService,
  type PurchaseRestockService,
} from './reports/recommendations'

declare module '../services/container' {
  interface MobileServices {
    readonly PARTNER_QUOTE_REPOSITORY: PartnerQuoteRepository
    readonly PRICING_SERVICE: PricingService
    readonly PURCHASE_RESTOCK_SERVICE: PurchaseRestockService
    readonly CUSTOMER_SALES_REPORT_SERVICE: CustomerSalesReportService
  }
}

/**
 * Services made by these factories read from the database given here, so this has to run before
 * one of them is asked for.
 */
export function registerReadServices(database: Database): void {
  mobileContainer.register('PARTNER_QUOTE_REPOSITORY', () => createPartnerQuoteRepository(database))
  mobileContainer.register('PRICING_SERVICE', () => createPricingService(database))
  mobileContainer.register('PURCHASE_RESTOCK_SERVICE', () => createPurchaseRestockService(database))
  mobileContainer.register('CUSTOMER_SALES_REPORT_SERVICE', () =>
    createCustomerSalesReportService(database),
  )
}

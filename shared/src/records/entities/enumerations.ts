/** The words that statuses, kinds and flows may take. */

import { z } from 'zod'
import { AR_FLOW_TYPES, PARTNER_TYPES, WALLET_FLOW_TYPES } from '../../ledger/balances/moneyFlows'
import {
  ORDER_STATUS,
  PAYMENT_METHODS,
  PRODUCT_STATUS,
  STOCK_MOVEMENT_TYPES,
} from '../../ledger/enums'

export const productStatusSchema = z.enum(PRODUCT_STATUS)
export const productSpecModeSchema = z.enum(['single', 'multi'])
export const orderStatusSchema = z.enum(ORDER_STATUS)
export const stockMovementTypeSchema = z.enum(STOCK_MOVEMENT_TYPES)
export const paymentMethodSchema = z.enum(PAYMENT_METHODS)
export const productSupplierEventTypeSchema = z.enum(['created', 'price_updated', 'archived'])
export const productSkuSupplierEventTypeSchema = productSupplierEventTypeSchema

export const arFlowTypeSchema = z.enum(AR_FLOW_TYPES)
export const walletFlowTypeSchema = z.enum(WALLET_FLOW_TYPES)
export const balanceFlowTypeSchema = z.enum([...AR_FLOW_TYPES, ...WALLET_FLOW_TYPES])

export const moneyFlowActionSchema = z.enum(['create', 'cancel'])
export const paymentTypeSchema = z.enum(['cash'])
export const refundDestinationSchema = z.enum(['cash'])
export const partnerTypeSchema = z.enum(PARTNER_TYPES)

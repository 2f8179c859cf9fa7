/** The words that statuses, kinds and flows may take. */

import { z } from 'zod'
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

const arFlowTypes = ['receivable', 'payable', 'receipt', 'payment'] as const
const walletFlowTypes = ['deposit', 'consume', 'refund_in', 'adjust'] as const
export const arFlowTypeSchema = z.enum([...arFlowTypes, 'adjust'])
export const walletFlowTypeSchema = z.enum(walletFlowTypes)
export const balanceFlowTypeSchema = z.enum([...arFlowTypes, ...walletFlowTypes])

export const moneyFlowActionSchema = z.enum(['create', 'cancel'])
export const paymentTypeSchema = z.enum(['cash'])
export const refundDestinationSchema = z.enum(['cash'])
export const partnerTypeSchema = z.enum(['customer', 'supplier'])

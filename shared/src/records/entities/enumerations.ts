/** The words that statuses, kinds and flows may take. */

import { z } from 'zod'

export const productStatusSchema = z.enum(['active', 'inactive', 'discontinued'])
export const productSpecModeSchema = z.enum(['single', 'multi'])
export const orderStatusSchema = z.enum(['draft', 'confirmed', 'completed', 'cancelled'])
export const stockMovementTypeSchema = z.enum([
  'purchase',
  'sale',
  'purchase_return',
  'sale_return',
  'transfer_in',
  'transfer_out',
  'check_gain',
  'check_loss',
  'init',
])
export const paymentMethodSchema = z.enum(['cash', 'wechat', 'alipay', 'other'])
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

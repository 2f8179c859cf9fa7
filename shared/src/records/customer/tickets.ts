/** A sales order handed to its customer as a page of the mini-program. */

import { z } from 'zod'
import { createApiSuccessSchema } from '../envelope'
import { dateTime } from './contractFields'
import { customerDocumentTableSchema } from './customerDocuments'

export const DOCUMENT_TICKET_MINI_PROGRAM_PAGE = 'pages/order/detail'
export const DOCUMENT_TICKET_QUERY_KEY = 'ticket'
export const DOCUMENT_TICKET_DEFAULT_EXPIRES_DAYS = 30

export const documentTicketTableSchema = customerDocumentTableSchema.extract(['sales_orders'])

export function buildDocumentTicketMiniProgramPath(token: string): string {
  const query = `${DOCUMENT_TICKET_QUERY_KEY}=${encodeURIComponent(token)}`
  return `${DOCUMENT_TICKET_MINI_PROGRAM_PAGE}?${query}`
}

export const createDocumentTicketBodySchema = z.object({
  table: documentTicketTableSchema,
  billNo: z.string().min(1).max(64),
})

export const createDocumentTicketResponseDataSchema = z.object({
  token: z.string().min(16),
  path: z.string().min(1),
  expiresAt: dateTime,
})
export const createDocumentTicketResponseSchema = createApiSuccessSchema(
  createDocumentTicketResponseDataSchema,
)

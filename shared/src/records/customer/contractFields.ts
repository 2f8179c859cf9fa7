/** Dates, pages and pictures as the customer's mini-program exchanges them. */

import { z } from 'zod'
import { nullableUuidSchema } from '../fields'

export const calendarDate = (message?: string) =>
  z.string().regex(/^[0-9]{4}-[0-9]{2}-[0-9]{2}$/, message)

export const optionalPeriod = {
  startDate: calendarDate().optional(),
  endDate: calendarDate().optional(),
}

export const dateTime = z.iso.datetime({ offset: true })

export const pageNumber = z.coerce.number().int().min(1).default(1)
export const pageSize = z.coerce.number().int().min(1).max(100).default(20)

export const count = z.number().int().min(0)

export const packFields = {
  isPackPrice: z.boolean().optional(),
  packRatio: z.number().int().nullable().optional(),
  packUnitName: z.string().max(50).nullable().optional(),
}

export const wechatMiniProductImageFieldsSchema = z.object({
  imageUrl: z.url().nullable().optional(),
  previewImageUrl: z.url().nullable().optional(),
  imageAssetId: nullableUuidSchema,
})

export const EMPTY_WECHAT_MINI_PRODUCT_IMAGE_FIELDS = {
  imageUrl: null,
  previewImageUrl: null,
  imageAssetId: null,
} as const

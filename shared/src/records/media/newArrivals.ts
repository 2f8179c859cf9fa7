/** Posts in which a business shows its latest styles to others. */

import { z } from 'zod'
import { pageSize } from '../customer/contractFields'
import { createApiSuccessSchema, payloadParser } from '../envelope'
import { mediaAssetDtoSchema } from './media'

export const NEW_ARRIVAL_MARKETPLACES = [
  '浙江商贸城',
  '义乌小商品城',
  '广州白马服装城',
  '杭州四季青',
  '虎门富民服装城',
  '沙河服装批发市场',
  '汉正街服装市场',
  '常熟服装城',
  '株洲芦淞服装市场',
  '西安康复路批发市场',
  '成都荷花池批发市场',
  '郑州银基商贸城',
  '济南泺口服装城',
  '沈阳五爱市场',
  '其他',
] as const

export const NEW_ARRIVAL_CATEGORIES = [
  '上衣',
  '下装',
  '外套',
  '连衣裙',
  '套装',
  '鞋类',
  '箱包',
  '配饰',
  '内衣',
  '运动装',
  '童装',
  '其他',
] as const

/** The value is a number of days. */
export const NEW_ARRIVAL_DATE_OPTIONS = [
  { label: '今天', value: 1 },
  { label: '3天内', value: 3 },
  { label: '7天内', value: 7 },
  { label: '30天内', value: 30 },
] as const

export const NEW_ARRIVALS_VISIBLE_TO_PEERS_SETTINGS_KEY = 'newArrivalsVisibleToPeers'

const filled = z.string().min(1)
const optionalText = z.string().optional()

export const newArrivalContactSchema = z.object({ phone: optionalText, mobile: optionalText })

export const newArrivalPostSchema = z.object({
  id: z.guid(),
  tenantId: z.guid(),
  shopId: z.guid(),
  createdBy: z.guid(),
  title: filled,
  description: optionalText,
  mediaAssets: z.array(mediaAssetDtoSchema),
  authorRegion: optionalText,
  authorCity: optionalText,
  marketplace: optionalText,
  category: optionalText,
  status: z.enum(['published', 'draft']),
  publishedAt: z.string(),
  createdAt: z.string(),
  shopName: filled,
  shopAddress: optionalText,
  contact: newArrivalContactSchema,
  viewCount: z.number().int().min(0),
})

export const newArrivalFeedItemSchema = z.object({
  id: z.guid(),
  title: filled,
  cover: mediaAssetDtoSchema.nullable(),
  shopName: filled,
  authorCity: optionalText,
  marketplace: optionalText,
  category: optionalText,
  shopAddress: optionalText,
  publishedAt: z.string(),
  isSameCity: z.boolean().optional(),
})

export const newArrivalsFeedDataSchema = z.object({
  items: z.array(newArrivalFeedItemSchema),
  nextCursor: z.string().nullable(),
  viewerCity: optionalText,
})

export const newArrivalsTenantSettingsSchema = z.object({
  visibleToPeers: z.boolean(),
  canPublish: z.boolean(),
})
export const updateNewArrivalsTenantSettingsSchema = z.object({ visibleToPeers: z.boolean() })

export const newArrivalsFeedQuerySchema = z.object({
  limit: pageSize,
  cursor: optionalText,
  daysAgo: z.coerce.number().int().min(1).max(365).optional(),
  marketplace: z.string().max(100).optional(),
  category: z.string().max(50).optional(),
})

export const newArrivalsMineQuerySchema = z.strictObject({ limit: pageSize, cursor: optionalText })

const textOrNothing = (longest: number) =>
  z
    .string()
    .trim()
    .max(longest)
    .optional()
    .transform((text) => text || undefined)

export const newArrivalsCreatePostSchema = z.object({
  title: z.string().trim().min(1, '标题不能为空').max(200),
  description: textOrNothing(500),
  marketplace: textOrNothing(100),
  category: textOrNothing(50),
  shopAddress: z.string().trim().max(200).optional(),
  mediaAssetIds: z.array(z.guid()).min(1, '最少需要上传1张图片').max(3, '最多只能上传3张图片'),
})
export const newArrivalsUpdatePostSchema = newArrivalsCreatePostSchema

export type NewArrivalPost = z.infer<typeof newArrivalPostSchema>
export type NewArrivalFeedItem = z.infer<typeof newArrivalFeedItemSchema>

export const createNewArrivalResponseSchema = createApiSuccessSchema(newArrivalPostSchema)
export const newArrivalDetailResponseSchema = createApiSuccessSchema(newArrivalPostSchema)
export const updateNewArrivalResponseSchema = createApiSuccessSchema(newArrivalPostSchema)
export const newArrivalsFeedResponseSchema = createApiSuccessSchema(newArrivalsFeedDataSchema)
export const recordNewArrivalViewResponseSchema = createApiSuccessSchema(
  z.object({ viewCount: z.number().int().min(0) }),
)
export const newArrivalsTenantSettingsResponseSchema = createApiSuccessSchema(
  newArrivalsTenantSettingsSchema,
)

export const parseCreateNewArrivalResponse = payloadParser(createNewArrivalResponseSchema)
export const parseNewArrivalDetailResponse = payloadParser(newArrivalDetailResponseSchema)
export const parseUpdateNewArrivalResponse = payloadParser(updateNewArrivalResponseSchema)
export const parseNewArrivalsFeedResponse = payloadParser(newArrivalsFeedResponseSchema)
export const parseRecordNewArrivalViewResponse = payloadParser(recordNewArrivalViewResponseSchema)
export const parseNewArrivalsTenantSettingsResponse = payloadParser(
  newArrivalsTenantSettingsResponseSchema,
)

/** What a business has set for everybody in it. The server keeps it as one JSON record. */

import { z } from 'zod'
import { ownValue } from '../../sync/rows/ownValue'
import { createApiSuccessSchema, payloadParser } from '../envelope'
import { isPlainRecord, type PlainRecord } from '../keyCase'
import { BusinessValidationError } from '../validation/issues'
import { DEFAULT_SPEC_AXIS_LABELS, type SpecAxisLabels } from './specAxisLabels'

export const SPEC_AXIS_LABELS_SETTINGS_KEY = 'specAxisLabels'
export const PURCHASE_PRICING_SETTINGS_KEY = 'purchasePricing'
export const PURCHASE_PRICING_BY_SHOP_KEY = 'byShop'
export const HANGTAG_CAPTURE_ENABLED_SETTINGS_KEY = 'hangtagCaptureEnabled'
export const PACK_UNIT_ENABLED_SETTINGS_KEY = 'packUnitEnabled'
export const NEW_ARRIVALS_HOME_ENABLED_SETTINGS_KEY = 'newArrivalsHomeEnabled'
export const AI_ASSISTANT_ENABLED_SETTINGS_KEY = 'aiAssistantEnabled'
export const VOICE_CLOUD_ASR_ENABLED_SETTINGS_KEY = 'voiceCloudAsrEnabled'

export const SPEC_AXIS_LABEL_MAX_LENGTH = 12
/** What a suggested retail price adds to the purchase cost, in per cent. */
export const DEFAULT_PURCHASE_MARKUP_RATE_PERCENT = 50
/** No forced last digit. */
export const DEFAULT_PURCHASE_TAIL_DIGIT = null
export const DEFAULT_HANGTAG_CAPTURE_ENABLED = true
export const DEFAULT_PACK_UNIT_ENABLED = false
export const DEFAULT_NEW_ARRIVALS_HOME_ENABLED = false

export const PACK_CONVERSION_DELETE_BLOCKED_MESSAGE =
  '该商品当前按盒计价，请先在建档页切换为「按个」并保存后再删除换算'
export const AI_KPI_CARD_FOOTNOTE = 'AI 估算，以经营看板为准'

// ---- What the settings endpoints exchange

const axisLabel = z.string().trim().min(1).max(SPEC_AXIS_LABEL_MAX_LENGTH)
export const specAxisLabelsDtoSchema = z.object({ color: axisLabel, size: axisLabel })

export const systemPrintSettingsDtoSchema = z.object({
  salesReceiptFooterContact: z.string().max(500, '销售单底部信息最多 500 个字符').default(''),
  showProductBarcode: z.boolean().default(true),
  wechatQrPayload: z.string().max(2048).default(''),
  paymentQrPayload: z.string().max(2048).default(''),
})

const markupRatePercent = z.number().min(0).max(1000)
export const purchasePricingTailDigitSchema = z.union([z.literal(8), z.literal(9), z.null()])
export const purchasePricingConfigSchema = z.object({
  markupRatePercent: markupRatePercent.default(DEFAULT_PURCHASE_MARKUP_RATE_PERCENT),
  tailDigit: purchasePricingTailDigitSchema.default(DEFAULT_PURCHASE_TAIL_DIGIT),
})
export const purchasePricingSettingsDtoSchema = z.object({
  ...purchasePricingConfigSchema.shape,
  configured: z.boolean(),
})

const switchSchema = z.object({ enabled: z.boolean() })
export const hangtagCaptureSettingsDtoSchema = switchSchema
export const packUnitSettingsDtoSchema = switchSchema
export const newArrivalsHomeSettingsDtoSchema = switchSchema

export type SystemPrintSettings = z.infer<typeof systemPrintSettingsDtoSchema>
export type PurchasePricingConfig = z.infer<typeof purchasePricingConfigSchema>
export type PurchasePricingSettings = z.infer<typeof purchasePricingSettingsDtoSchema>
export type SettingSwitch = z.infer<typeof switchSchema>

export const updateSpecAxisLabelsSettingsSchema = specAxisLabelsDtoSchema

/** With any change of a setting that had to wait for a network: how many milliseconds ago it was made. */
export const settingEditQuerySchema = z.object({
  editedAgo: z.coerce.number().nonnegative().default(0),
})
export type SettingEditQuery = Readonly<z.infer<typeof settingEditQuerySchema>>
export const updateSystemPrintSettingsSchema = systemPrintSettingsDtoSchema
export const updatePurchasePricingSettingsSchema = z.object({
  markupRatePercent,
  tailDigit: purchasePricingTailDigitSchema,
})
export const updateHangtagCaptureSettingsSchema = switchSchema
export const updatePackUnitSettingsSchema = switchSchema
export const updateNewArrivalsHomeSettingsSchema = switchSchema

export const specAxisLabelsSettingsResponseSchema = createApiSuccessSchema(specAxisLabelsDtoSchema)
export const systemPrintSettingsResponseSchema = createApiSuccessSchema(
  systemPrintSettingsDtoSchema,
)
export const purchasePricingSettingsResponseSchema = createApiSuccessSchema(
  purchasePricingSettingsDtoSchema,
)
export const hangtagCaptureSettingsResponseSchema = createApiSuccessSchema(
  hangtagCaptureSettingsDtoSchema,
)
export const packUnitSettingsResponseSchema = createApiSuccessSchema(packUnitSettingsDtoSchema)
export const newArrivalsHomeSettingsResponseSchema = createApiSuccessSchema(
  newArrivalsHomeSettingsDtoSchema,
)

export const parseSpecAxisLabelsSettings = payloadParser(specAxisLabelsSettingsResponseSchema)
export const parseSystemPrintSettings = payloadParser(systemPrintSettingsResponseSchema)
export const parsePurchasePricingSettings = payloadParser(purchasePricingSettingsResponseSchema)
export const parseHangtagCaptureSettings = payloadParser(hangtagCaptureSettingsResponseSchema)
export const parsePackUnitSettings = payloadParser(packUnitSettingsResponseSchema)
export const parseNewArrivalsHomeSettings = payloadParser(newArrivalsHomeSettingsResponseSchema)

// ---- Reading and writing the stored record. What is stored wrongly reads as the default.

/** One valid word alone isn't kept: both axes are the shop's own or neither is. */
export function specAxisLabelsFromSettings(settings: unknown): SpecAxisLabels {
  const stored = specAxisLabelsDtoSchema.safeParse(read(settings, SPEC_AXIS_LABELS_SETTINGS_KEY))
  return stored.success ? stored.data : DEFAULT_SPEC_AXIS_LABELS
}

export const readSpecAxisLabelsSettingsFromTenantSettings = specAxisLabelsFromSettings

export function readPurchasePricingFromTenantSettings(
  settings: unknown,
  shopId: string,
): PurchasePricingSettings {
  const byShop = read(read(settings, PURCHASE_PRICING_SETTINGS_KEY), PURCHASE_PRICING_BY_SHOP_KEY)
  const stored = purchasePricingConfigSchema.safeParse(read(byShop, shopId))
  if (stored.success) return { ...stored.data, configured: true }
  return {
    markupRatePercent: DEFAULT_PURCHASE_MARKUP_RATE_PERCENT,
    tailDigit: DEFAULT_PURCHASE_TAIL_DIGIT,
    configured: false,
  }
}

export function mergePurchasePricingIntoTenantSettings(
  settings: unknown,
  shopId: string,
  config: PurchasePricingConfig,
): PlainRecord {
  const pricing = recordOf(read(settings, PURCHASE_PRICING_SETTINGS_KEY))
  const byShop = recordOf(read(pricing, PURCHASE_PRICING_BY_SHOP_KEY))
  return {
    ...recordOf(settings),
    [PURCHASE_PRICING_SETTINGS_KEY]: {
      ...pricing,
      [PURCHASE_PRICING_BY_SHOP_KEY]: { ...byShop, [shopId]: config },
    },
  }
}

export function purchasePricingConfigFromDto(dto: PurchasePricingSettings): PurchasePricingConfig {
  return { markupRatePercent: dto.markupRatePercent, tailDigit: dto.tailDigit }
}

export const hangtagCaptureEnabledFromSettings = (settings: unknown) =>
  read(settings, HANGTAG_CAPTURE_ENABLED_SETTINGS_KEY) !== false
export const packUnitEnabledFromSettings = (settings: unknown) =>
  read(settings, PACK_UNIT_ENABLED_SETTINGS_KEY) === true
export const newArrivalsHomeEnabledFromSettings = (settings: unknown) =>
  read(settings, NEW_ARRIVALS_HOME_ENABLED_SETTINGS_KEY) === true
export const aiAssistantEnabledFromSettings = (settings: unknown) =>
  read(settings, AI_ASSISTANT_ENABLED_SETTINGS_KEY) === true
export const voiceCloudAsrEnabledFromSettings = (settings: unknown) =>
  read(settings, VOICE_CLOUD_ASR_ENABLED_SETTINGS_KEY) === true

export const readHangtagCaptureSettingsFromTenantSettings = (settings: unknown): SettingSwitch => ({
  enabled: hangtagCaptureEnabledFromSettings(settings),
})
export const readPackUnitSettingsFromTenantSettings = (settings: unknown): SettingSwitch => ({
  enabled: packUnitEnabledFromSettings(settings),
})
export const readNewArrivalsHomeSettingsFromTenantSettings = (
  settings: unknown,
): SettingSwitch => ({ enabled: newArrivalsHomeEnabledFromSettings(settings) })

export function assertCanDeleteProductUnitConversion(isPackPrice: boolean): void {
  if (isPackPrice) throw new BusinessValidationError(PACK_CONVERSION_DELETE_BLOCKED_MESSAGE)
}

function recordOf(value: unknown): PlainRecord {
  return isPlainRecord(value) ? value : {}
}

function read(settings: unknown, key: string): unknown {
  return ownValue(recordOf(settings), key)
}

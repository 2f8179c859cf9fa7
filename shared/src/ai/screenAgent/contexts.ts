/** What each entry screen tells the language model about itself. */

import { z } from 'zod'
import { specAxisLabelsDtoSchema } from '../../records/settings/tenantSettings'
import { type ScreenAgentScreenId, screenAgentCollectionRefSchema } from './protocol'

const refText = z.string().min(1)
const axisLabel = specAxisLabelsDtoSchema.shape.color

const axisValues = { axis1Value: z.string(), axis2Value: z.string() }

const productLineSchema = z.strictObject({
  lineRef: refText,
  collectionRef: screenAgentCollectionRefSchema.optional(),
  label: z.string().optional(),
  /** The last to be counted or priced, by hand or by word: "L两件" is of its goods. */
  isLatest: z.boolean().optional(),
  specMode: z.enum(['single', 'multi']),
  isNewProductDraft: z.boolean(),
  /** Whether a single-spec line may be given colours or sizes. */
  canRegisterSpecs: z.boolean(),
  /** In pieces, and yuan for one. Missing where the user may not know them. */
  quantity: z.number().optional(),
  unitPrice: z.number().optional(),
  /** Typed or said: it stays, whoever buys. */
  isPriceSaid: z.boolean().optional(),
  /** Pieces in a box, where the goods come in boxes. */
  packRatio: z.number().optional(),
  /** Of a line with colours and sizes, those that it has pieces of, and what one of each costs. */
  cells: z
    .array(
      z.strictObject({ ...axisValues, quantity: z.number(), unitPrice: z.number().optional() }),
    )
    .optional(),
})

const pageFields = {
  specAxes: z.strictObject({ axis1: axisLabel, axis2: axisLabel }).optional(),
  productLines: z.array(productLineSchema).optional(),
}

const listPageFields = {
  ...pageFields,
  canEdit: z.boolean(),
  canViewPrice: z.boolean(),
  canViewInventory: z.boolean(),
}

const countedQuantities = { actualQuantity: z.number(), bookQuantity: z.number().optional() }

const pageSchema = z.strictObject(pageFields)

const inventoryTransferSchema = z
  .strictObject({
    ...listPageFields,
    activeCollectionRef: z.literal('inventoryTransfer'),
    currentShopId: refText,
    sourceShopId: z.string(),
    sourceShopName: z.string(),
    targetShopId: z.string().nullable(),
    targetShopName: z.string().nullable(),
    /** What the shop that sends the goods has of each SKU. */
    inventory: z
      .array(
        z.strictObject({
          lineRef: refText,
          skuRef: refText,
          ...axisValues,
          quantity: z.number(),
        }),
      )
      .optional(),
  })
  .refine(({ canViewInventory, inventory }) => canViewInventory || inventory === undefined, {
    path: ['inventory'],
    message: 'inventory_permission_required',
  })

const inventoryCheckSchema = z.strictObject({
  ...listPageFields,
  activeCollectionRef: z.literal('inventoryCheck'),
  counts: z
    .array(
      z.strictObject({
        lineRef: refText,
        ...countedQuantities,
        cells: z
          .array(
            z.strictObject({
              ...axisValues,
              ...countedQuantities,
              /** Somebody has counted it, even if there are as many as the books say. */
              isCounted: z.boolean().optional(),
            }),
          )
          .optional(),
      }),
    )
    .optional(),
})

const purchaseReturnSchema = z.strictObject({
  ...listPageFields,
  activeCollectionRef: z.literal('purchaseReturn'),
  supplierId: z.string().nullable(),
  supplierLocked: z.boolean(),
})

const salesReturnExchangeSchema = z.strictObject({
  ...listPageFields,
  activeCollectionRef: z.enum(['salesExchangeReturn', 'salesExchangeOut']),
  customerId: z.string().nullable(),
  customerLocked: z.boolean(),
})

export const SCREEN_AGENT_CONTEXT_SCHEMAS = {
  purchase: pageSchema,
  purchaseOcr: pageSchema,
  purchaseDraft: pageSchema,
  sales: pageSchema,
  salesDraft: pageSchema,
  salesReturnExchange: salesReturnExchangeSchema,
  purchaseReturn: purchaseReturnSchema,
  inventoryCheck: inventoryCheckSchema,
  inventoryTransfer: inventoryTransferSchema,
} as const satisfies Readonly<Record<ScreenAgentScreenId, z.ZodObject>>

export type ScreenAgentContextSchema = (typeof SCREEN_AGENT_CONTEXT_SCHEMAS)[ScreenAgentScreenId]
export type ScreenAgentPageContext = Readonly<z.infer<ScreenAgentContextSchema>>

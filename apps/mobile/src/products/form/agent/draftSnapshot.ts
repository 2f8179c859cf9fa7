/** What the form of a new product on a sale or purchase shows the assistant and lets it do. */

import { DRAFT_REF, SCREEN_TARGETS } from '@corvane/shared/ai'
import {
  allCells,
  isValidSpecQuantity,
  resolveCellCost,
  resolveCellRetail,
} from '@corvane/shared/catalog'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { createEmptySnapshotBundle, type SnapshotBundle } from '../../../agent/snapshot/bundle'
import {
  registerMatrixCellInputs,
  registerNumericInputField,
  registerPriceInputField,
  registerStringInputField,
  registerTapButton,
  slugifyOperableSegment,
} from '../../../agent/snapshot/operables'
import { completeSnapshot } from '../../../agent/snapshot/toolRegistry'
import {
  type DraftLinePort,
  registerDraftConfigureLineSpecsTool,
} from '../../../agent/tools/configureDraft'
import { draftStateOf } from '../../../agent/tools/draftPlan'
import { productSpecContext } from '../../../agent/tools/specAxes'
import type { ShownCategory } from '../../../screenData/products/useProductCategories'
import type { ProductForm } from '../useProductForm'
import { registerProductPackFormOperables } from './packOperables'

type Capture = () => Promise<string | undefined>

export interface ProductDraftAgentPorts extends Pick<DraftLinePort, 'onCreateAttributes'> {
  readonly screenId: 'purchaseDraft' | 'salesDraft'
  readonly form: ProductForm
  readonly categories: readonly ShownCategory[]
  /** Also tells the user when another product has the code already. */
  readonly setCode: (code: string) => void
  /** Missing on devices that can't, like the next one. */
  readonly scanBarcode: Capture | undefined
  readonly captureCode: Capture | undefined
  readonly saveLabel: string
  /** False when the form is not complete, and says so. */
  readonly save: () => Promise<boolean>
}

export function buildProductDraftSnapshot(ports: ProductDraftAgentPorts): SnapshotBundle {
  const { screenId, form, saveLabel, save } = ports
  const { values, pricing } = form.readForSaving()
  const cells = values.specMode === 'multi' ? allCells(pricing.matrix) : []
  const bundle = createEmptySnapshotBundle({
    ...productSpecContext(),
    productLines: [
      {
        lineRef: DRAFT_REF,
        label: formatIdentifierCodeForDisplay(values.code),
        specMode: values.specMode,
        isNewProductDraft: true,
        canRegisterSpecs: true,
        cells: cells.map(({ colorName, sizeName, quantity }) => {
          return { axis1Value: colorName, axis2Value: sizeName, quantity }
        }),
      },
    ],
  })
  registerFields(bundle, ports)
  registerCameras(bundle, ports)
  if (form.packUnitEnabled) registerProductPackFormOperables(bundle, form.packForm)
  if (values.specMode === 'multi') registerCells(bundle, ports)
  registerTapButton(
    bundle,
    SCREEN_TARGETS.save,
    saveLabel,
    async () => ((await save()) ? undefined : { ok: false, error: '商品还没有填完整，没有保存' }),
    { aliases: ['保存', '保存商品'] },
  )
  return completeSnapshot(bundle, screenId, (registry) =>
    registerDraftConfigureLineSpecsTool(registry, draftLineOf(ports)),
  )
}

function draftLineOf(ports: ProductDraftAgentPorts): DraftLinePort {
  const { screenId, form, categories, setCode, onCreateAttributes } = ports
  return {
    onCreateAttributes,
    allowOpeningStock: screenId === 'salesDraft',
    canSeeCost: form.canSeeCost,
    resolveCategoryId: (name) => findCategory(categories, name)?.id,
    readDraft() {
      const { values, pricing } = form.readForSaving()
      const { effectiveRatio: packRatio, displayRatio } = form.packForm.readPackInForce()
      const state = draftStateOf(values.specMode, pricing.matrix, values.singleQuantity)
      return { state, pricing, packRatio, displayRatio }
    },
    commitPreparedPlan(plan) {
      form.applyAgentPlan(plan)
      if (plan.productFields.productCode) setCode(plan.productFields.productCode)
    },
  }
}

function registerFields(
  bundle: SnapshotBundle,
  { screenId, form, categories, setCode }: ProductDraftAgentPorts,
): void {
  const { change, canSeeCost, packForm, setCost, setRetail } = form
  const { values } = form.readForSaving()
  const code = formatIdentifierCodeForDisplay(values.code)
  registerStringInputField(bundle, 'form/productCode', '款号', code, setCode, {
    aliases: ['货号', '商品编码'],
  })
  const { toDisplayPrice, toDisplayQty } = packForm.readPackInForce()
  // The same sentence may have set the pack before it comes to the price.
  const perPiece = (price: number) => packForm.readPackInForce().fromDisplayPrice(price)
  const shown = (price: number | null) => price && toDisplayPrice(price)
  if (canSeeCost) {
    const setPrice = (price: number) => setCost(perPiece(price))
    registerPriceInputField(bundle, 'form/costPrice', '进价', shown(values.costPrice), setPrice, {
      aliases: ['成本', '成本价', '进货价', '拿货价'],
    })
  }
  const setPrice = (price: number) => setRetail(perPiece(price), String(price))
  registerPriceInputField(bundle, 'form/retailPrice', '售价', shown(values.retailPrice), setPrice, {
    aliases: ['零售价'],
  })
  if (screenId === 'salesDraft' && values.specMode === 'single') {
    const stock = toDisplayQty(values.singleQuantity)
    registerNumericInputField(
      bundle,
      'form/openingStock',
      '期初库存',
      stock,
      (quantity) => change({ singleQuantity: packForm.readPackInForce().fromDisplayQty(quantity) }),
      { aliases: ['库存'], accept: isValidSpecQuantity },
    )
  }
  const category = categories.find(({ id }) => id === values.categoryId)
  registerStringInputField(bundle, 'form/category', '分类', category?.name ?? '', (name) => {
    const chosen = findCategory(categories, name)
    if (!chosen) return { ok: false, error: 'draft_category_unresolved' }
    return change({ categoryId: chosen.id })
  })
  registerStringInputField(bundle, 'form/barcode', '条码', values.barcode, (barcode) =>
    change({ barcode }),
  )
  registerStringInputField(bundle, 'form/description', '备注', values.description, (description) =>
    change({ description }),
  )
}

/** The step ends when the camera opens: what it sees comes when the user has held something before it. */
function registerCameras(
  bundle: SnapshotBundle,
  { form, setCode, scanBarcode, captureCode }: ProductDraftAgentPorts,
): void {
  const offer = (
    [targetRef, label]: readonly [string, string],
    capture: Capture | undefined,
    take: (text: string) => void,
  ) => {
    if (!capture) return
    const open = async () => {
      const text = await capture()
      if (text) take(text)
    }
    registerTapButton(bundle, targetRef, label, () => void open())
  }
  offer(['form/barcode/scan', '扫条码'], scanBarcode, (barcode) => form.change({ barcode }))
  offer(['form/productCode/hangtagOcr', '拍吊牌'], captureCode, setCode)
}

function registerCells(
  bundle: SnapshotBundle,
  { screenId, form: { readForSaving, specSource, canSeeCost, packForm } }: ProductDraftAgentPorts,
): void {
  const { pricing } = readForSaving()
  const { toDisplayPrice, toDisplayQty } = packForm.readPackInForce()
  const shown = (price: number | undefined) => price && toDisplayPrice(price)
  // The form's own fields take what is typed in the unit that was drawn last.
  const asDrawn = (price: number) =>
    packForm.toDisplayPrice(packForm.readPackInForce().fromDisplayPrice(price))
  const countAsDrawn = (quantity: number) =>
    packForm.toDisplayQty(packForm.readPackInForce().fromDisplayQty(quantity))
  for (const { colorId, colorName, sizeId, sizeName, quantity } of allCells(pricing.matrix)) {
    const ref = [colorName, sizeName].map(slugifyOperableSegment).join('/')
    registerMatrixCellInputs(
      bundle,
      `form/cells/${ref}`,
      `${colorName}/${sizeName}`,
      {
        quantity: toDisplayQty(quantity),
        costPrice: shown(resolveCellCost(pricing, colorId, sizeId)),
        retailPrice: shown(resolveCellRetail(pricing, colorId, sizeId)),
        onSetQuantity:
          screenId === 'salesDraft'
            ? (said) => specSource.onSizeQuantityChange(colorId, sizeId, countAsDrawn(said))
            : undefined,
        onSetCostPrice: canSeeCost
          ? (price) => specSource.onSkuPriceChange(colorId, sizeId, 'costPrice', asDrawn(price))
          : undefined,
        onSetRetailPrice: (price) =>
          specSource.onSkuPriceChange(colorId, sizeId, 'retailPrice', asDrawn(price)),
      },
      { lineRef: DRAFT_REF, quantityLabel: `${colorName}/${sizeName} 期初库存` },
    )
  }
}

function findCategory(categories: readonly ShownCategory[], name: string) {
  const wanted = name.trim()
  return categories.find((category) => category.name.trim() === wanted)
}

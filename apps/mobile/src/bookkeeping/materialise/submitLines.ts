/** From the cart to the document: what stands in the way is refused, and missing SKUs are created on the way. */

import { unitPriceValue } from '@corvane/shared/money'
import { ValidationError } from '@corvane/shared/records'
import type { Database, Model } from '@nozbe/watermelondb'
import type { CartItem } from '../../cart/line'
import { tryPolicyOf } from '../../cart/policies/policies'
import type { CartScene } from '../../cart/scenes'
import { readCurrentSpecAxisLabels } from '../../services/settings/specAxisLabels'
import { DEFAULT_COLOR, DEFAULT_SIZE } from '../lineSnapshots'
import { type NewProduct, type ProductAuthor, prepareCatalog } from '../product/creation'
import type { SkuToPrepare } from '../product/skus'
import { buildSkuMaterializationKey, type SkuRegistry } from '../skuRegistry'
import type { MaterializedItem } from '../submitLine'
import { assembleMaterializedItems } from './assembly'
import {
  analyzeSkuMaterializationRequirement,
  type MaterializationRequirement,
  materializationDecisionToValidationMessage,
} from './requirement'
import { resolveCartItemSubmitUnitPrice, resolveMaterializedLineUnitPrice } from './unitPrice'

/** Cart lines that can be written, and what each of them needs. */
export interface SubmitLines {
  readonly scene: CartScene
  readonly lines: readonly CartItem[]
  readonly requirements: readonly MaterializationRequirement[]
}

/** Fails with what the user has to mend first. */
export function analyseSubmitLines(scene: CartScene, lines: readonly CartItem[]): SubmitLines {
  const options = { scene, allowsZeroQuantityBreakdown: scene === 'inventoryCheck' }
  const requirements = lines.map((line) => {
    const decision = analyzeSkuMaterializationRequirement(line, options)
    if (decision.kind === 'valid') return decision.requirement
    const labels = readCurrentSpecAxisLabels()
    throw new ValidationError(materializationDecisionToValidationMessage(decision, labels))
  })
  return { scene, lines, requirements }
}

export interface PreparedGoods {
  /** What had to be created in the catalogue. */
  readonly ops: readonly Model[]
  linesOf(submitted: SubmitLines): readonly MaterializedItem[]
}

/** Within a write. Lines of new products name them by the business ids that these will have. */
export async function prepareGoods(
  database: Database,
  author: ProductAuthor,
  submitted: readonly SubmitLines[],
  products?: readonly NewProduct[],
): Promise<PreparedGoods> {
  const lines = submitted.flatMap((document) => document.lines)
  const idsOf = (some: readonly CartItem[]) => some.map((line) => line.productBusinessId)
  const { ops, registry } = await prepareCatalog(database, author, {
    products,
    skus: submitted.flatMap(skusNeededBy),
    productBusinessIds: idsOf(lines),
    tradedProductIds: idsOf(lines.filter(({ wasTraded }) => wasTraded)),
  })
  return {
    ops,
    linesOf({ scene, lines, requirements }) {
      const missing = requirements.findIndex(
        (requirement) =>
          requirement.type === 'resolved' && !registry.has(requirement.skuBusinessId),
      )
      // The product may have another SKU, but that isn't what the user chose.
      if (missing >= 0) {
        throw new ValidationError(`商品「${lines[missing]?.productCode}」的规格已删除，请重新选择`)
      }
      const found = requirements.map((requirement) => withoutAbsent(requirement, registry))
      return assembleMaterializedItems(lines, found, registry, scene)
    },
  }
}

/** Nobody has counted what doesn't exist. */
function withoutAbsent(
  requirement: MaterializationRequirement,
  registry: SkuRegistry,
): MaterializationRequirement {
  if (requirement.type !== 'breakdown') return requirement
  const { productBusinessId } = requirement
  const entries = requirement.entries.filter(
    ({ quantity, colorName, sizeName }) =>
      quantity > 0 ||
      registry.has(buildSkuMaterializationKey(productBusinessId, colorName, sizeName)),
  )
  return { ...requirement, entries }
}

function skusNeededBy({ scene, lines, requirements }: SubmitLines): readonly SkuToPrepare[] {
  return lines.flatMap((line, index) => skusOfLine(line, requirements[index], scene))
}

function skusOfLine(
  line: CartItem,
  requirement: MaterializationRequirement | undefined,
  scene: CartScene,
): readonly SkuToPrepare[] {
  const { productBusinessId } = line
  if (!requirement || requirement.type === 'resolved' || !productBusinessId) return []
  if (requirement.type === 'breakdown') {
    return requirement.entries
      .filter(({ quantity }) => quantity > 0)
      .map(({ colorName, sizeName }) => {
        const price = resolveMaterializedLineUnitPrice(line, colorName, sizeName, scene)
        const costPrice = costOfNewSku(scene, unitPriceValue(price))
        return { productBusinessId, colorName, sizeName, costPrice }
      })
  }
  const price = resolveCartItemSubmitUnitPrice(line, scene)
  const costPrice = costOfNewSku(scene, unitPriceValue(price))
  return [{ productBusinessId, colorName: DEFAULT_COLOR, sizeName: DEFAULT_SIZE, costPrice }]
}

/** What was entered is what the goods cost only where goods are bought or counted. A gift says nothing about it. */
function costOfNewSku(scene: CartScene, unitPrice: number | undefined): number | undefined {
  return tryPolicyOf(scene)?.newSkuCostSource ? unitPrice || undefined : undefined
}

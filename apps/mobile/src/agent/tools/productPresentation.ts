import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { inShopWords } from '../../services/settings/specAxisLabels'
import { NEW_PRODUCT_OPTION_LABEL, newProductSubtitle } from '../decision/replies'
import type { ProductAdded, ProductPresentation } from './outcomes'

/** How a tool that adds products speaks of them. */
export function presentProducts(
  newProductOptionId: string,
  /** What only this tool has to say; undefined where the usual words do. */
  describeOwn: (effect: ProductAdded, code: string) => string | undefined,
): ProductPresentation {
  return {
    choiceTitle: '请选择商品',
    newOption: (identity) => ({
      id: newProductOptionId,
      label: NEW_PRODUCT_OPTION_LABEL,
      subtitle: newProductSubtitle(identity),
    }),
    describeAdded(effect) {
      const code = formatIdentifierCodeForDisplay(effect.productCode)
      const missing = effect.awaitsSpecs ? inShopWords('，请填写颜色尺码的数量') : ''
      return describeOwn(effect, code) ?? `已添加商品：${code}${missing}`
    },
  }
}

import { parseProductCode } from '@corvane/shared/catalog'
import { isSameStoredProductCode } from '@corvane/shared/recognition'

/** Tags bear the style number alone; the catalogue may have its name behind it. */
export function isOfStyle(productCode: string, code: string): boolean {
  return [productCode, parseProductCode(productCode).primary].some((own) =>
    isSameStoredProductCode(own, code),
  )
}

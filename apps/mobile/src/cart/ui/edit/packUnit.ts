/** The unit behind a quantity, which switches the line between pieces and packs. */

import { formatPackUnitSuffix } from '@corvane/shared/catalog'

export interface PackQuantityUnit {
  readonly packUnitName: string | null
  readonly isPackPrice: boolean
  readonly onChange: (isPackPrice: boolean) => void
}

/** Nothing for goods that don't come in packs. */
export function resolvePackQuantityUnitAffixProps({
  hasValidPack,
  ...unit
}: PackQuantityUnit & { readonly hasValidPack: boolean }): PackQuantityUnit | undefined {
  return hasValidPack ? unit : undefined
}

export function resolvePackQuantityUnitLabel(
  isPackPrice: boolean,
  packUnitName: string | null | undefined,
): string {
  return isPackPrice ? formatPackUnitSuffix(packUnitName) : '个'
}

import {
  displayUnitPrice,
  formatPackUnitSuffix,
  isValidPackRatio,
  type PackFields,
  screenQtyFromBase,
  toBaseQty,
  toPiecePrice,
} from '@corvane/shared/catalog'
import { readTypedWholeNumber, toPlainDigits } from '@corvane/shared/money'
import { useState } from 'react'
import type { PackConversionInput } from '../../bookkeeping/product/packConversion'
import { findPackCorrection, type PackCorrection } from '../../cart/packCorrection'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { type LiveState, useLiveState } from '../../services/tasks/useLiveState'

export interface ProductPackFormOptions {
  /** Off for a business that doesn't count by the pack; what was typed stays. */
  readonly enabled?: boolean | undefined
  /** What had been typed when the application ended. */
  readonly typed?: PackFields | undefined
  readonly onViewUnitChange?: ((isPack: boolean) => void) | undefined
  /** Whether a first pack may take over the form: no figure in it would change its meaning. */
  readonly isPriceQtyEmpty?: (() => boolean) | undefined
  readonly onConversionInvalidated?: (() => void) | undefined
  /** Another number of pieces in the pack that the form shows, with what that does to its figures. */
  readonly onPackCorrected?: ((correction: PackCorrection) => void) | undefined
}

/** What a spoken request says about the pack; a ratio of null takes it away. */
export interface PackPlan {
  readonly unitName?: string | undefined
  readonly ratio?: number | null | undefined
  readonly viewUnit?: 'pack' | 'piece' | undefined
}

interface PackState {
  readonly packUnitName: string
  readonly packRatioText: string
  /** The conversion in force. */
  readonly ratio: number | null
  readonly viewsPack: boolean
}

export type ProductPackForm = ReturnType<typeof useProductPackForm>

const LONGEST_UNIT = 2

/**
 * How many pieces a pack of the product holds, and whether the form shows packs. What is stored stays per piece.
 * `product` is left out for a new one.
 */
export function useProductPackForm(
  product: PackFields | undefined,
  options: ProductPackFormOptions = {},
) {
  const [typed, live] = useLiveState(() => hydrate(options.typed ?? product))
  const { enabled = true } = options
  const latest = useLatestRef({ ...options, enabled, product })
  const [operations] = useState(() => createOperations(live, latest))
  return { ...typed, ...derive(typed, enabled), ...operations }
}

function derive({ packUnitName, ratio, viewsPack }: PackState, enabled: boolean) {
  const effectiveRatio = enabled ? ratio : null
  const hasConversion = effectiveRatio !== null
  const isPackPrice = hasConversion && viewsPack
  const displayRatio = isPackPrice ? effectiveRatio : null
  return {
    effectiveRatio,
    hasConversion,
    isPackPrice,
    displayRatio,
    viewUnitLabel: isPackPrice ? formatPackUnitSuffix(packUnitName) : '个',
    /** What prices are for; nothing for goods without a pack. Others read them per pack, also where none is typed. */
    priceUnit: ratio === null ? undefined : isPackPrice ? formatPackUnitSuffix(packUnitName) : '个',
    toDisplayPrice: (price: number) => displayUnitPrice(price, displayRatio),
    fromDisplayPrice: (price: number): number => toPiecePrice(price, displayRatio),
    toDisplayQty: (quantity: number) => screenQtyFromBase(quantity, displayRatio),
    fromDisplayQty: (quantity: number): number => toBaseQty(quantity, displayRatio),
  }
}

interface LatestOptions extends ProductPackFormOptions {
  readonly enabled: boolean
  readonly product: PackFields | undefined
}

function createOperations(live: LiveState<PackState>, latest: { readonly current: LatestOptions }) {
  const change = (patch: Partial<PackState>) => live.set({ ...live.get(), ...patch })
  const inForce = () => derive(live.get(), latest.current.enabled)

  const correctPack = (before: ReturnType<typeof inForce>) => {
    const { isPackPrice, effectiveRatio } = before
    const pack = { isPackPrice, packRatio: effectiveRatio }
    const correction = findPackCorrection(pack, inForce().effectiveRatio)
    if (correction) latest.current.onPackCorrected?.(correction)
  }

  const setViewIsPackUnit = (viewsPack: boolean) => {
    const { hasConversion, isPackPrice } = inForce()
    if (!hasConversion || viewsPack === isPackPrice) return
    change({ viewsPack })
    latest.current.onViewUnitChange?.(viewsPack)
  }

  return {
    /** Whole: "xiang" becomes 箱 only once it has been typed. */
    setPackUnitName: (name: string) => change({ packUnitName: name }),
    commitPackUnitName: () => change({ packUnitName: shortUnit(live.get().packUnitName) }),

    /** On an empty form each digit counts at once: "24" must not stay the 2 that it began with. */
    setPackRatioText(text: string) {
      const packRatioText = toPlainDigits(text)
      const ratio = parseRatio(packRatioText)
      const isFirst = parseRatio(live.get().packRatioText) === null
      const takesOver = ratio !== null && latest.current.isPriceQtyEmpty?.() === true
      change({
        packRatioText,
        ...(takesOver && { ratio, ...(isFirst && { viewsPack: true }) }),
      })
    },

    commitPackRatio(text?: string) {
      const packRatioText = text === undefined ? live.get().packRatioText : toPlainDigits(text)
      const ratio = parseRatio(packRatioText)
      const before = inForce()
      const losesView = ratio === null && before.isPackPrice
      change({ packRatioText, ratio, ...(losesView && { viewsPack: false }) })
      correctPack(before)
      if (losesView) latest.current.onConversionInvalidated?.()
    },

    setViewIsPackUnit,
    toggleViewUnit: () => setViewIsPackUnit(!inForce().isPackPrice),

    applyAgentPackPlan({ unitName, ratio: planned, viewUnit }: PackPlan) {
      const before = inForce()
      const ratio = planned === undefined ? before.effectiveRatio : planned
      const wantsPack = viewUnit === undefined ? before.isPackPrice : viewUnit === 'pack'
      const viewsPack = isValidPackRatio(ratio) && wantsPack
      change({
        viewsPack,
        ...(unitName !== undefined && { packUnitName: shortUnit(unitName) }),
        ...(planned !== undefined && {
          ratio: isValidPackRatio(planned) ? planned : null,
          packRatioText: planned === null ? '' : String(planned),
        }),
      })
      correctPack(before)
      if (viewsPack !== before.isPackPrice) latest.current.onViewUnitChange?.(viewsPack)
    },

    /** Undefined leaves the stored conversion alone, null takes it away. */
    buildPackConversionSubmit(): PackConversionInput | null | undefined {
      const { enabled, product } = latest.current
      const { effectiveRatio: packRatio } = inForce()
      if (!enabled) return undefined
      if (packRatio === null) return product?.packRatio ? null : undefined
      return { packUnitName: formatPackUnitSuffix(shortUnit(live.get().packUnitName)), packRatio }
    },

    /** Also right after a change, before the form is drawn again. */
    readPackInForce: () => ({ ...live.get(), ...inForce() }),
  }
}

/** What is typed into the field, but no pack: goods of one piece, or a 0. */
export function isRefusedPackRatio(packRatioText: string): boolean {
  return packRatioText !== '' && parseRatio(packRatioText) === null
}

function shortUnit(name: string): string {
  return name.trim().slice(0, LONGEST_UNIT)
}

function hydrate(product: PackFields = {}): PackState {
  const ratio = isValidPackRatio(product.packRatio) ? product.packRatio : null
  return {
    packUnitName: formatPackUnitSuffix(product.packUnitName),
    packRatioText: ratio === null ? '' : String(ratio),
    ratio,
    viewsPack: ratio !== null && product.isPackPrice === true,
  }
}

function parseRatio(text: string): number | null {
  const ratio = readTypedWholeNumber(text)
  return isValidPackRatio(ratio) ? ratio : null
}

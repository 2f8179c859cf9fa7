/** Suggests a retail price from what the goods cost: a markup, then the shop's favourite last digit. */

export interface MarkupSetting {
  readonly markupRatePercent: number
  readonly tailDigit: number | null
  /** Whether the shop has chosen these values itself. */
  readonly configured?: boolean | undefined
}

interface PriceOperation {
  readonly kind: string
}

/** As much of a pricing plan as shows whether it asks for the markup. */
export type MarkupPlan =
  | { readonly scope: 'all'; readonly price: PriceOperation }
  | {
      readonly scope: 'cells'
      readonly cells: readonly { readonly price?: PriceOperation | undefined }[]
    }

/** The nearest whole number that ends in the digit; the higher of two equally near. */
export function applyTailDigit(value: number, tailDigit: number | null): number {
  const whole = Math.round(value)
  if (tailDigit === null) return whole
  if (whole <= 0) return tailDigit
  const up = whole + ((tailDigit - (whole % 10) + 10) % 10)
  const down = up - 10
  return down >= 0 && whole - down < up - whole ? down : up
}

/** Cost and result are per pack on a line priced per pack: the digit is for the price that is seen. */
export function calculateRetailPrice(
  cost: number,
  markupRatePercent: number,
  tailDigit: number | null,
): number {
  return cost <= 0 ? 0 : applyTailDigit(cost * (1 + markupRatePercent / 100), tailDigit)
}

export function isProductLinePricingPlanMarkup(plan: MarkupPlan): boolean {
  const prices = plan.scope === 'all' ? [plan.price] : plan.cells.map((cell) => cell.price)
  return prices.some((price) => price?.kind === 'markup')
}

export function hasProductLinePricingMarkup(plans: readonly MarkupPlan[]): boolean {
  return plans.some(isProductLinePricingPlanMarkup)
}

/** A plan made with one setting must not be carried out under another. */
export function hasProductLinePricingConfigChanged(
  current: MarkupSetting,
  planned: MarkupSetting,
): boolean {
  return (
    current.markupRatePercent !== planned.markupRatePercent ||
    current.tailDigit !== planned.tailDigit ||
    (planned.configured !== undefined && current.configured !== planned.configured)
  )
}

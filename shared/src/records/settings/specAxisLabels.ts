/** What a shop calls the two axes of its products when it has chosen no words of its own. */
export interface SpecAxisLabels {
  readonly color: string
  readonly size: string
}

export const DEFAULT_SPEC_AXIS_LABELS: SpecAxisLabels = { color: '颜色', size: '尺码' }

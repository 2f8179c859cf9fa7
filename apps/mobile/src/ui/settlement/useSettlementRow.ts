import { useState } from 'react'
import { useSettlementFontCaps } from '../density/useDensityTokens'
import { boxWidth } from '../text/boxWidth'
import { type MeasuredWidths, widestLine } from '../text/fitting'
import {
  computeCellFontSize,
  computeSettlementRowFontSize,
  resolveLayoutTextWidth,
} from './fitting'
import type { SettlementCellHandlers } from './SettlementValueCell'

export interface SettlementValue {
  readonly text: string
  /** `settlementInputFixedOverhead` for an amount that can be edited. */
  readonly fixedOverhead?: number | undefined
}

const UNMEASURED: MeasuredWidths = { textWidth: 0, containerWidth: 0 }

/** The one size for all amounts of a row, given by the name of their cell, and what their cells report for it. */
export function useSettlementRow<Name extends string>(
  values: Readonly<Record<Name, SettlementValue>>,
) {
  const { max, min } = useSettlementFontCaps()
  const [measured, setMeasured] = useState<Readonly<Record<string, MeasuredWidths>>>({})
  const sizes = Object.entries<SettlementValue>(values).map(
    ([name, { text, fixedOverhead = 0 }]) => {
      const { textWidth, containerWidth } = measured[name] ?? UNMEASURED
      const width = resolveLayoutTextWidth(textWidth, text, max)
      return computeCellFontSize(width, containerWidth, max, min, fixedOverhead)
    },
  )
  const measure = (name: Name, width: Partial<MeasuredWidths>) =>
    setMeasured((held) => ({ ...held, [name]: { ...UNMEASURED, ...held[name], ...width } }))
  const handlersOf = (name: Name): SettlementCellHandlers => ({
    onContainerLayout: (layout) => measure(name, { containerWidth: boxWidth(layout) }),
    onMeasurementLayout: (layout) => measure(name, { textWidth: widestLine(layout) }),
  })
  return { fontSize: computeSettlementRowFontSize(sizes, max, min), handlersOf }
}

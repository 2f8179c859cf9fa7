import { useCallback, useState } from 'react'
import { type BoxLayoutReport, boxWidth } from './boxWidth'
import { fitFontSize, type MeasuredWidths, type TextLayoutReport, widestLine } from './fitting'

export interface MeasuredFontSizeOptions {
  readonly maxFont: number
  readonly minFont: number
  readonly fixedOverhead?: number
  readonly enabled?: boolean
}

/**
 * The largest font at which a text fits its box. The box takes `onContainerLayout`, a
 * `TextWidthProbe` with the text at `maxFont` takes `onMeasurementLayout`.
 */
export function useMeasuredFontSize({
  maxFont,
  minFont,
  fixedOverhead = 0,
  enabled = true,
}: MeasuredFontSizeOptions) {
  const { widths, ...handlers } = useMeasuredWidths(enabled)
  const fontSize = enabled ? fitFontSize({ maxFont, minFont, fixedOverhead }, widths) : maxFont
  return { fontSize, ...handlers }
}

export function useMeasuredWidths(enabled: boolean) {
  const [textWidth, setTextWidth] = useState(0)
  const [containerWidth, setContainerWidth] = useState(0)
  const onContainerLayout = useCallback(
    (layout: BoxLayoutReport) => {
      if (enabled) setContainerWidth(boxWidth(layout))
    },
    [enabled],
  )
  const onMeasurementLayout = useCallback(
    (layout: TextLayoutReport) => {
      if (enabled && layout.nativeEvent.lines.length > 0) setTextWidth(widestLine(layout))
    },
    [enabled],
  )
  const widths: MeasuredWidths = { textWidth, containerWidth }
  return { widths, onContainerLayout, onMeasurementLayout }
}

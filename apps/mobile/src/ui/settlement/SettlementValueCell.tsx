import type { ReactNode } from 'react'
import {
  type LayoutChangeEvent,
  type StyleProp,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native'
import { AppText, type AppTextProps } from '../AppText'
import { lineHeightOf } from '../density/tables'
import { useSettlementChromeStyles, useSettlementFontCaps } from '../density/useDensityTokens'
import type { TextLayoutReport } from '../text/fitting'
import { TextWidthProbe } from '../text/TextWidthProbe'
import { settlementValueStyles as styles } from './styles'

export interface SettlementCellHandlers {
  readonly onContainerLayout: (layout: LayoutChangeEvent) => void
  readonly onMeasurementLayout: (layout: TextLayoutReport) => void
}

export interface SettlementValueCellProps {
  readonly label: string
  readonly measureText: string
  readonly highlightLabel?: boolean
  readonly labelStyle?: StyleProp<TextStyle>
  readonly highlightLabelStyle?: StyleProp<TextStyle>
  readonly cellStyle?: StyleProp<ViewStyle>
  readonly valueSlotTestID?: string | undefined
  readonly probeFontWeight?: TextStyle['fontWeight']
  readonly handlers: SettlementCellHandlers
  readonly children: ReactNode
}

/** A small label over a large amount, which is a `SettlementReadonlyValue` or a field. */
export function SettlementValueCell({
  label,
  measureText,
  highlightLabel = false,
  labelStyle,
  highlightLabelStyle,
  cellStyle,
  valueSlotTestID,
  probeFontWeight = '700',
  handlers,
  children,
}: SettlementValueCellProps) {
  const chrome = useSettlementChromeStyles()
  const { max } = useSettlementFontCaps()
  return (
    <View
      testID={valueSlotTestID && `${valueSlotTestID}-cell`}
      onLayout={handlers.onContainerLayout}
      style={[styles.gridCell, cellStyle]}
    >
      <AppText
        role="label"
        numberOfLines={1}
        style={[
          styles.cellLabel,
          chrome.labelRow,
          labelStyle,
          highlightLabel && highlightLabelStyle,
        ]}
      >
        {label}
      </AppText>
      <View testID={valueSlotTestID} style={[styles.valueSlot, chrome.valueSlot]}>
        {children}
      </View>
      <TextWidthProbe
        testID={valueSlotTestID && `${valueSlotTestID}-probe`}
        text={measureText}
        fontSize={max}
        maxFontSizeMultiplier={1}
        style={[styles.measurementProbe, { fontWeight: probeFontWeight }]}
        onTextLayout={handlers.onMeasurementLayout}
      />
    </View>
  )
}

export interface SettlementReadonlyValueProps {
  readonly value: string
  readonly fontSize: number
  readonly style?: StyleProp<TextStyle>
  readonly ellipsizeMode?: AppTextProps['ellipsizeMode']
  readonly testID?: string | undefined
}

export function SettlementReadonlyValue({
  value,
  fontSize,
  style,
  ...textProps
}: SettlementReadonlyValueProps) {
  const chrome = useSettlementChromeStyles()
  const size = { fontSize, lineHeight: lineHeightOf(fontSize) }
  return (
    <View style={[styles.valueSlot, chrome.valueText]}>
      <AppText
        {...textProps}
        role="body"
        numberOfLines={1}
        // The row's size is worked out for the cell: larger letters wouldn't fit it.
        maxFontSizeMultiplier={1}
        style={[styles.cellValue, style, size]}
      >
        {value}
      </AppText>
    </View>
  )
}

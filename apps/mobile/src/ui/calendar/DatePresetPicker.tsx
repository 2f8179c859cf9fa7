import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { SegmentedTabBar } from '../choices/SegmentedTabBar'
import { PlatformPressable } from '../containers/PlatformPressable'
import { formatDate } from '../dates'
import { useChromeSize } from '../density/useDensityTokens'
import { AppIcon } from '../icons/AppIcon'
import { Colors, Radius, Spacing } from '../tokens'
import { AppDatePickerModal } from './AppDatePickerModal'
import {
  DATE_PRESETS,
  type DatePreset,
  type DateRange,
  daysBetween,
  getDateRangeForPreset,
} from './datePresets'

export interface DatePresetPickerProps {
  /** Undefined where nothing is chosen yet. */
  readonly value: DatePreset | undefined
  /** Kept by the caller, also while another preset is chosen. */
  readonly customRange: DateRange | undefined
  /** The range comes with "custom" only. */
  readonly onChange: (preset: DatePreset, customRange?: DateRange) => void
}

/** The span of time that a page shows. 自定义 begins with the days shown before, so that no figure jumps. */
export function DatePresetPicker({ value, customRange, onChange }: DatePresetPickerProps) {
  const shownRange = getDateRangeForPreset(value ?? 'today', customRange)
  const choose = (preset: DatePreset) =>
    preset === 'custom' ? onChange(preset, customRange ?? shownRange) : onChange(preset)
  return (
    <View style={styles.picker}>
      <SegmentedTabBar
        items={DATE_PRESETS}
        activeKey={value}
        onChange={choose}
        testID="date-preset"
      />
      {value === 'custom' && (
        <CustomRange range={shownRange} onChange={(range) => onChange('custom', range)} />
      )}
    </View>
  )
}

interface CustomRangeProps {
  readonly range: DateRange
  readonly onChange: (range: DateRange) => void
}

function CustomRange({ range: { startDate, endDate }, onChange }: CustomRangeProps) {
  return (
    <View style={styles.range}>
      <DayButton
        label="开始日期"
        day={startDate}
        onPick={(day) => onChange(daysBetween(day, day > endDate ? day : endDate))}
      />
      <AppText role="label" style={styles.to}>
        至
      </AppText>
      <DayButton
        label="结束日期"
        day={endDate}
        onPick={(day) => onChange(daysBetween(day < startDate ? day : startDate, day))}
      />
    </View>
  )
}

interface DayButtonProps {
  readonly label: string
  readonly day: Date
  readonly onPick: (day: Date) => void
}

function DayButton({ label, day, onPick }: DayButtonProps) {
  const [isOpen, setOpen] = useState(false)
  const minHeight = useChromeSize(40)
  return (
    <>
      <PlatformPressable
        accessibilityLabel={`${label} ${formatDate(day)}`}
        hitSlop={HIT_SLOP}
        onPress={() => setOpen(true)}
        style={[styles.day, { minHeight }]}
      >
        <AppText role="body" numberOfLines={1} style={styles.dayText}>
          {formatDate(day)}
        </AppText>
        <AppIcon name="Calendar" size={useChromeSize(16)} color={Colors.text.tertiary} />
      </PlatformPressable>
      <AppDatePickerModal
        visible={isOpen}
        value={day}
        maximumDate={new Date()}
        onDismiss={() => setOpen(false)}
        onConfirm={onPick}
      />
    </>
  )
}

const HIT_SLOP = { top: 2, bottom: 2 } as const

const styles = StyleSheet.create({
  picker: { gap: Spacing.sm },
  range: { flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  to: { color: Colors.text.tertiary },
  day: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    borderWidth: 1,
    borderColor: Colors.border.light,
    borderRadius: Radius.input,
  },
  dayText: { fontVariant: ['tabular-nums'] },
})

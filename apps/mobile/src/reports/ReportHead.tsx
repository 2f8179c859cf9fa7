/*
 * Draws the date picker and the tabs at the top of a report and keeps the chosen dates for it. A
 * screen calls useReportDates, reads its data for the returned dateRange and hands dates on to
 * ReportHead; a choice in the picker comes back through onChange and changes both.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { DatePresetPicker, type DatePresetPickerProps } from '../ui/calendar/DatePresetPicker'
import type { DatePreset, DateRange } from '../ui/calendar/datePresets'
import { useDateRange } from '../ui/calendar/useToday'
import { SegmentedTabBar, type SegmentedTabBarProps } from '../ui/choices/SegmentedTabBar'
import { contentColumn } from '../ui/layout/contentColumn'
import { Colors, Spacing } from '../ui/tokens'

/**
 * Key ties the keys of the tabs to what onChange gives, so a screen can pass its own state setter.
 */
interface ReportHeadProps<Key extends string>
  extends Pick<SegmentedTabBarProps<Key>, 'items' | 'activeKey' | 'onChange' | 'testID'> {
  readonly dates: DatePresetPickerProps
}

/** Of which days a report speaks, and of what. */
export function ReportHead<Key extends string>({ dates, ...tabs }: ReportHeadProps<Key>) {
  return (
    <View style={styles.head}>
      <View style={contentColumn}>
        <View style={styles.dates}>
          <DatePresetPicker {...dates} />
        </View>
        <SegmentedTabBar variant="underline" {...tabs} />
      </View>
    </View>
  )
}

/** The days that the user has chosen, and what the head needs to show and change them. */
export function useReportDates(initial: DatePreset) {
  const [preset, setPreset] = useState(initial)
  const [customRange, setCustomRange] = useState<DateRange>()
  const dateRange = useDateRange(preset, customRange)
  const onChange = (chosen: DatePreset, range?: DateRange) => {
    setPreset(chosen)
    // A preset chosen without a range leaves the last custom range in place, so the picker still
    // has it later.
    if (range) setCustomRange(range)
  }
  return { dateRange, dates: { value: preset, customRange, onChange } }
}

const styles = StyleSheet.create({
  head: { backgroundColor: Colors.background.primary },
  dates: { paddingHorizontal: Spacing.lg, paddingVertical: Spacing.sm },
})

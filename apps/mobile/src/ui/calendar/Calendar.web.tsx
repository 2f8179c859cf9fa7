import { type KeyboardEvent, useRef } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { TouchArea } from '../containers/TouchArea'
import { formatDate, WEEKDAYS } from '../dates'
import { useChromeSize } from '../density/useDensityTokens'
import { AppIcon } from '../icons/AppIcon'
import { Colors, Radius, Spacing } from '../tokens'
import { addDays } from './datePresets'
import { addMonths, clampDay, type DayBounds, isWithin, weeksOf } from './month'

interface CalendarProps extends DayBounds {
  readonly day: Date
  readonly onPick: (day: Date) => void
}

/** One month with its chosen day. The arrow keys go from day to day, and on into the next month. */
export function Calendar({ day, onPick, ...bounds }: CalendarProps) {
  const weekHeight = useChromeSize(DAY_HEIGHT) + 2 * DAY_MARGIN
  const grid = useRef<HTMLDivElement>(null)
  const pick = (next: Date) => onPick(clampDay(next, bounds))
  const moveBy = (event: KeyboardEvent) => {
    const days = KEY_STEPS[event.key]
    if (days === undefined) return
    event.preventDefault()
    pick(addDays(day, days))
    // The chosen day may stand elsewhere only after the next drawing.
    requestAnimationFrame(() =>
      grid.current?.querySelector<HTMLElement>('[aria-pressed=true]')?.focus(),
    )
  }
  return (
    <View>
      <View style={styles.header}>
        <Step label="上一年" icon="ChevronsLeft" onPress={() => pick(addMonths(day, -12))} />
        <Step label="上个月" icon="ChevronLeft" onPress={() => pick(addMonths(day, -1))} />
        <AppText role="title" accessibilityLiveRegion="polite" style={styles.month}>
          {`${day.getFullYear()}年${day.getMonth() + 1}月`}
        </AppText>
        <Step label="下个月" icon="ChevronRight" onPress={() => pick(addMonths(day, 1))} />
        <Step label="下一年" icon="ChevronsRight" onPress={() => pick(addMonths(day, 12))} />
      </View>
      <View style={styles.week}>
        {WEEKDAYS.map((weekday) => (
          <AppText key={weekday} role="label" style={styles.weekday}>
            {weekday}
          </AppText>
        ))}
      </View>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys are for the days in it */}
      <div ref={grid} onKeyDown={moveBy}>
        {weeksOf(day).map((week, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the weeks of a month never change their places
          <View key={index} style={[styles.week, { minHeight: weekHeight }]}>
            {week.map((shown, weekday) => (
              <View key={WEEKDAYS[weekday]} style={styles.cell}>
                {shown && (
                  <Day
                    day={shown}
                    isChosen={shown.getTime() === day.getTime()}
                    isDisabled={!isWithin(shown, bounds)}
                    onPress={() => onPick(shown)}
                  />
                )}
              </View>
            ))}
          </View>
        ))}
      </div>
    </View>
  )
}

const KEY_STEPS: Readonly<Record<string, number>> = {
  ArrowLeft: -1,
  ArrowRight: 1,
  ArrowUp: -7,
  ArrowDown: 7,
}

function Step(props: {
  readonly label: string
  readonly icon: string
  readonly onPress: () => void
}) {
  const { label, icon, onPress } = props
  return (
    <TouchArea accessibilityLabel={label} hitSlop={STEP_SLOP} onPress={onPress} style={styles.step}>
      <AppIcon name={icon} size={useChromeSize(20)} color={Colors.text.secondary} />
    </TouchArea>
  )
}

function Day(props: {
  readonly day: Date
  readonly isChosen: boolean
  readonly isDisabled: boolean
  readonly onPress: () => void
}) {
  const { day, isChosen, isDisabled, onPress } = props
  const size = useChromeSize(DAY_HEIGHT)
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={formatDate(day)}
      aria-pressed={isChosen}
      tabIndex={isChosen ? 0 : -1}
      disabled={isDisabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.day,
        { height: size },
        isChosen && styles.chosen,
        pressed && styles.pressed,
      ]}
    >
      <AppText
        role="body"
        style={[isChosen && styles.chosenText, isDisabled && styles.disabledText]}
      >
        {day.getDate()}
      </AppText>
    </Pressable>
  )
}

const DAY_HEIGHT = 40
const DAY_MARGIN = 2
const STEP_SLOP = { top: 4, bottom: 4, left: 4, right: 4 } as const

const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'center', marginBottom: Spacing.sm },
  month: { flex: 1, fontWeight: '600', textAlign: 'center' },
  step: { width: 36, height: 36, alignItems: 'center', justifyContent: 'center' },
  week: { flexDirection: 'row' },
  weekday: { flex: 1, color: Colors.text.tertiary, textAlign: 'center' },
  cell: { flex: 1 },
  day: {
    alignItems: 'center',
    justifyContent: 'center',
    marginVertical: DAY_MARGIN,
    borderRadius: Radius.input,
  },
  chosen: { backgroundColor: Colors.primary.main },
  pressed: { opacity: 0.7 },
  chosenText: { color: Colors.text.onPrimary, fontWeight: '700' },
  disabledText: { color: Colors.text.disabled },
})

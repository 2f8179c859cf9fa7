import { useMemo } from 'react'
import { StyleSheet, View } from 'react-native'
import { startOfLocalDay } from '../dates'
import { useTypeRoleStyle } from '../density/useDensityTokens'
import { inputFieldSharedStyles } from '../inputs/styles'
import { Colors, Radius, Spacing } from '../tokens'
import { dateWheelColumns, turnDateWheel } from './dateWheel'
import { OpsFormLabel } from './fields'
import { WheelColumn } from './WheelColumn'

export interface InlineLocalDateWheelProps {
  readonly label: string
  /** The start of a local day, as is `latestDay`. */
  readonly value: Date
  /** Called when the user has turned the wheel to another day, and never otherwise. */
  readonly onChange: (day: Date) => void
  readonly latestDay: Date
}

export function InlineLocalDateWheel(props: InlineLocalDateWheelProps) {
  const { label, value, onChange, latestDay } = props
  const itemHeight = useTypeRoleStyle('body').lineHeight + Spacing.lg
  const [shownTime, latestTime] = [value.getTime(), latestDay.getTime()]
  const columns = useMemo(
    () => dateWheelColumns(new Date(shownTime), new Date(latestTime)),
    [shownTime, latestTime],
  )
  return (
    <View role="group" aria-label={label}>
      <OpsFormLabel style={inputFieldSharedStyles.dialogLabel}>{label}</OpsFormLabel>
      <View style={styles.wheel}>
        <View style={[styles.band, { height: itemHeight }]} />
        {columns.map(({ part, ...column }) => (
          <WheelColumn
            key={part}
            {...column}
            itemHeight={itemHeight}
            onPick={(picked) => {
              const day = turnDateWheel(value, part, picked, latestDay)
              if (day.getTime() !== startOfLocalDay(value).getTime()) onChange(day)
            }}
          />
        ))}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  wheel: { flexDirection: 'row', alignItems: 'center' },
  band: {
    position: 'absolute',
    left: 0,
    right: 0,
    borderRadius: Radius.item,
    backgroundColor: Colors.background.tertiary,
  },
})

import { useMemo } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTypeRoleStyle } from '../density/useDensityTokens'
import { inputFieldSharedStyles } from '../inputs/styles'
import { Colors, Radius, Spacing } from '../tokens'
import { dateWheelColumns } from './dateWheel'
import { OpsFormLabel } from './fields'
import { type DateWheelDay, useDateTurns } from './useDateTurns'
import { WheelColumn } from './WheelColumn'

export interface InlineLocalDateWheelProps extends DateWheelDay {
  readonly label: string
}

export function InlineLocalDateWheel({ label, ...day }: InlineLocalDateWheelProps) {
  const { value, latestDay } = day
  const turn = useDateTurns(day)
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
            onPick={(picked) => turn(part, picked)}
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

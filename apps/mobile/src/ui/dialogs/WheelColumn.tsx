import WheelPicker from '@quidone/react-native-wheel-picker'
import { useMemo } from 'react'
import { View } from 'react-native'
import { AppText } from '../AppText'
import { useTurning } from './useTurning'

export interface WheelColumnProps {
  readonly unit: string
  readonly values: readonly number[]
  readonly value: number
  readonly itemHeight: number
  readonly onPick: (value: number) => void
}

/** One column that the thumb turns. Screen readers raise and lower its value. */
export function WheelColumn({ unit, values, value, itemHeight, onPick }: WheelColumnProps) {
  const items = useMemo(
    () => values.map((item) => ({ value: item, label: `${item}${unit}` })),
    [values, unit],
  )
  const turning = useTurning(onPick)
  const pickNeighbour = (step: number) => {
    const neighbour = values[values.indexOf(value) + step]
    if (neighbour !== undefined) onPick(neighbour)
  }
  return (
    <View
      accessible
      accessibilityRole="adjustable"
      accessibilityLabel={unit}
      accessibilityValue={{ text: `${value}${unit}` }}
      accessibilityActions={[{ name: 'increment' }, { name: 'decrement' }]}
      onAccessibilityAction={({ nativeEvent }) =>
        pickNeighbour(nativeEvent.actionName === 'increment' ? 1 : -1)
      }
      onTouchStart={turning.touch}
      style={{ flex: 1 }}
    >
      <WheelPicker
        data={items}
        value={value}
        width="100%"
        itemHeight={itemHeight}
        visibleItemCount={3}
        enableScrollByTapOnItem
        renderOverlay={null}
        renderItem={({ item }) => (
          <AppText role="body" style={{ lineHeight: itemHeight, textAlign: 'center' }}>
            {item.label}
          </AppText>
        )}
        onValueChanging={turning.pass}
        onValueChanged={turning.settle}
      />
    </View>
  )
}

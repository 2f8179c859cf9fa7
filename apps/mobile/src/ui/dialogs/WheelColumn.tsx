import WheelPicker from '@quidone/react-native-wheel-picker'
import { useCallback, useEffect, useMemo, useRef } from 'react'
import { View } from 'react-native'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { AppText } from '../AppText'

export interface WheelColumnProps {
  readonly unit: string
  readonly values: readonly number[]
  readonly value: number
  readonly itemHeight: number
  readonly onPick: (value: number) => void
}

/** No number has passed for so long: the wheel is at rest. */
const REST_MS = 120

/** One column that the thumb turns. Screen readers raise and lower its value. */
export function WheelColumn({ unit, values, value, itemHeight, onPick }: WheelColumnProps) {
  const items = useMemo(
    () => values.map((item) => ({ value: item, label: `${item}${unit}` })),
    [values, unit],
  )
  // While it settles after its first drawing, the wheel may report a value that nobody chose.
  const isTouched = useRef(false)
  const pick = useLatestRef(onPick)
  const rest = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(rest.current), [])
  /** The wheel itself tells long after it has come to rest, and 确定 saves what the user sees. */
  const pickAtRest = useCallback(
    ({ item }: { readonly item: { readonly value: number } }) => {
      clearTimeout(rest.current)
      if (isTouched.current) rest.current = setTimeout(() => pick.current(item.value), REST_MS)
    },
    [pick],
  )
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
      onTouchStart={() => {
        isTouched.current = true
      }}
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
        onValueChanging={pickAtRest}
      />
    </View>
  )
}

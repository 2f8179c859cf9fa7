import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { Colors } from './tokens'

interface ImagePageIndicatorsProps {
  readonly count: number
  readonly activeIndex: number
  readonly containerStyle?: StyleProp<ViewStyle>
}

export function ImagePageIndicators({
  count,
  activeIndex,
  containerStyle,
}: ImagePageIndicatorsProps) {
  if (count <= 1) return null
  return (
    <View
      accessible
      accessibilityLabel={`第 ${activeIndex + 1} 张，共 ${count} 张`}
      style={[styles.row, containerStyle]}
    >
      {Array.from({ length: count }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a dot is its place
        <View key={index} style={[styles.dot, index === activeIndex && styles.activeDot]} />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', justifyContent: 'center', gap: 6 },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: Colors.overlay.imageIndicator },
  activeDot: { width: 12, backgroundColor: Colors.background.primary },
})

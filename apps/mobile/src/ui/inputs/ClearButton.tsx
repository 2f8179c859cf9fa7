import { StyleSheet } from 'react-native'
import { TouchArea } from '../containers/TouchArea'
import { useChromeSize } from '../density/useDensityTokens'
import { AppIcon } from '../icons/AppIcon'
import { Colors, Spacing } from '../tokens'
import { keepFocus } from './keepFocus'

/** Empties the field that it stands in. */
export function ClearButton({ onPress }: { readonly onPress: () => void }) {
  return (
    <TouchArea
      {...keepFocus}
      accessibilityLabel="清空"
      hitSlop={HIT_SLOP}
      onPress={onPress}
      style={styles.button}
    >
      <AppIcon name="close-circle" size={useChromeSize(18)} color={Colors.text.tertiary} />
    </TouchArea>
  )
}

const HIT_SLOP = { top: 13, bottom: 13, left: 9, right: 9 } as const

const styles = StyleSheet.create({ button: { paddingHorizontal: Spacing.xs } })

import { StyleSheet } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { thumbSlop } from '../../../ui/containers/thumbSlop'
import { useCartMetaStyles, useChromeSize } from '../../../ui/density/useDensityTokens'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { Colors } from '../../../ui/tokens'
import { useInlineEditContext } from '../edit/InlineEditContext'

/** Opens the colours and sizes of a line below it. */
export function RefinementToggle({
  isOpen,
  onPress,
}: {
  readonly isOpen: boolean
  readonly onPress: () => void
}) {
  const { lineHeight } = useCartMetaStyles().specMode
  const { runWithFinalizedEdits } = useInlineEditContext()
  return (
    <TouchArea
      accessibilityState={{ expanded: isOpen }}
      aria-expanded={isOpen}
      hitSlop={thumbSlop(lineHeight, lineHeight * 2)}
      // On a phone the tap leaves the keyboard open, and the quantity is counted elsewhere from here on.
      onPress={runWithFinalizedEdits(onPress)}
      style={styles.toggle}
    >
      <AppText role="body" style={styles.label}>
        细化
      </AppText>
      <AppIcon
        name={isOpen ? 'chevron-up' : 'chevron-down'}
        size={useChromeSize(16)}
        color={Colors.primary.main}
      />
    </TouchArea>
  )
}

const styles = StyleSheet.create({
  toggle: { flexDirection: 'row', alignItems: 'center' },
  label: { color: Colors.primary.main, fontWeight: '600' },
})

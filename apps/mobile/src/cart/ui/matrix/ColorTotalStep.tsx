import { Keyboard, StyleSheet } from 'react-native'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { useQtyStepButtonChrome } from '../../../ui/density/useDensityTokens'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { Colors } from '../../../ui/tokens'
import { useInlineEditContext } from '../edit/InlineEditContext'

export interface ColorTotalStepProps {
  readonly change: 1 | -1
  readonly onStep: (change: number) => void
}

/** One more, or one less, of every size of a colour: shops buy and sell by the full set. */
export function ColorTotalStep({ change, onStep }: ColorTotalStepProps) {
  const { size, iconSize } = useQtyStepButtonChrome()
  const { runWithFinalizedEdits } = useInlineEditContext()
  const isMore = change > 0
  return (
    <TouchArea
      accessibilityLabel={isMore ? '每个尺码加一' : '每个尺码减一'}
      hitSlop={SLOP}
      onPressIn={Keyboard.dismiss}
      onPress={() => runWithFinalizedEdits(onStep)(change)}
      style={[styles.button, { width: size }]}
    >
      <AppIcon name={isMore ? 'Add' : 'Remove'} size={iconSize} color={Colors.primary.main} />
    </TouchArea>
  )
}

const SLOP = { top: 8, bottom: 8 }

const styles = StyleSheet.create({
  button: { alignSelf: 'stretch', alignItems: 'center', justifyContent: 'center' },
})

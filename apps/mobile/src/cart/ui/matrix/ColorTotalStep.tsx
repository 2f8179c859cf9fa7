import { specAxisNoun } from '@corvane/shared/catalog'
import { Keyboard, StyleSheet } from 'react-native'
import { useSpecAxisLabels } from '../../../services/settings/specAxisLabels'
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
  const noun = specAxisNoun(useSpecAxisLabels(), 'size')
  const isMore = change > 0
  return (
    <TouchArea
      accessibilityLabel={`每个${noun}${isMore ? '加' : '减'}一`}
      hitSlop={isMore ? { ...SLOP, left: 0 } : { ...SLOP, right: 0 }}
      onPressIn={Keyboard.dismiss}
      onPress={() => runWithFinalizedEdits(onStep)(change)}
      style={[styles.button, { width: Math.max(size, WIDTH) }]}
    >
      <AppIcon name={isMore ? 'Add' : 'Remove'} size={iconSize} color={Colors.primary.main} />
    </TouchArea>
  )
}

/** With the gap beside the column, as wide as a thumb. */
const WIDTH = 36
const SLOP = { top: 9, bottom: 9, left: 8, right: 8 }

const styles = StyleSheet.create({
  button: { alignSelf: 'stretch', alignItems: 'center', justifyContent: 'center' },
})

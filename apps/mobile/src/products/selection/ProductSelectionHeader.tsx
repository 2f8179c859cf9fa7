/*
 * A bar with a button that goes back and a title that is marked as a heading of level 1.
 */
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { TouchArea } from '../../ui/containers/TouchArea'
import { heading } from '../../ui/heading'
import { AppIcon } from '../../ui/icons/AppIcon'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { Colors } from '../../ui/tokens'

export function ProductSelectionHeader({ title }: { readonly title: string }) {
  const navigation = useMainNavigation()
  return (
    <View style={styles.bar}>
      <TouchArea
        accessibilityLabel="返回"
        hitSlop={{ top: 2, bottom: 2, left: 2, right: 2 }}
        onPress={navigation.goBack}
        style={styles.side}
      >
        <AppIcon name="ChevronLeft" color={Colors.text.primary} />
      </TouchArea>
      <AppText role="title" {...heading(1)} style={styles.title}>
        {title}
      </AppText>
      <View style={styles.side} />
    </View>
  )
}

/**
 * Both sides are 40 wide, the button and the empty box opposite it, so the title between them is
 * centred on the bar; without the empty box it would sit too far right. On a bar of 360 it gets
 * 360 - 16 - 80 = 264. The `hitSlop` of 2 makes the button's touch area 44 by 44.
 */
const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    height: 56,
    paddingHorizontal: 8,
    backgroundColor: Colors.background.primary,
  },
  side: { width: 40, height: 40, alignItems: 'center', justifyContent: 'center' },
  title: { flex: 1, fontWeight: '600', textAlign: 'center' },
})

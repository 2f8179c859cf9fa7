/*
 * Draws the header of the stack's screens from their navigation options. The default screen
 * options plug CustomHeader in, which resolves the look, then fills a left, a title and a right
 * slot. Functions given in the options are called with the tint, and what is missing falls back to
 * defaults of this module.
 */
import type {
  NativeStackHeaderProps,
  NativeStackNavigationOptions,
} from '@react-navigation/native-stack'
import { StatusBar, StyleSheet, View, type ViewStyle } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { AppText } from '../AppText'
import { heading } from '../heading'
import { Colors, Spacing } from '../tokens'
import { SmartHeaderLeft } from './SmartHeaderLeft'

export const APP_HEADER_HEIGHT = 48
export const APP_HEADER_BACKGROUND_COLOR = Colors.background.primary

/**
 * React Navigation merges options shallowly, so a screen with its own headerStyle replaces this
 * one whole. CustomHeader therefore repeats the background as a default.
 */
export const defaultStackScreenOptions: NativeStackNavigationOptions = {
  header: (props) => <CustomHeader {...props} />,
  headerStyle: { backgroundColor: APP_HEADER_BACKGROUND_COLOR },
}

/** For screens that draw a title row of their own. */
export const headerTitleStyles = StyleSheet.create({
  titleRow: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  titleText: { flexShrink: 0, color: Colors.text.primary, fontWeight: '600' },
})

/**
 * Just the three props that are read, so the header can also be rendered without a navigation
 * object.
 */
type CustomHeaderProps = Pick<NativeStackHeaderProps, 'options' | 'route' | 'back'>

/** One header for all screens: title at the left, actions at the right. */
export function CustomHeader({ options, route, back }: CustomHeaderProps) {
  // Must stay above the early return, as hooks have to run in the same order on each render.
  const { top } = useSafeAreaInsets()
  if (options.headerShown === false) return null
  const look: ViewStyle = StyleSheet.flatten(options.headerStyle) ?? {}
  // The height covers the row alone; the top inset is added as padding of the band. With an inset
  // of 24 the header takes 24 + 48 = 72, plus the hairline.
  const { backgroundColor = APP_HEADER_BACKGROUND_COLOR, height = APP_HEADER_HEIGHT } = look
  const slot = { canGoBack: back !== undefined, ...tintOf(options) }
  return (
    <View
      testID="custom-header-container"
      style={[styles.band, { paddingTop: top, backgroundColor }]}
    >
      <StatusBar barStyle="dark-content" />
      <View testID="custom-header-content" style={[styles.row, { height }]}>
        <View style={styles.left}>
          {options.headerLeft ? options.headerLeft(slot) : <SmartHeaderLeft />}
        </View>
        <View style={styles.title}>{titleOf(options, route.name)}</View>
        <View style={styles.right}>{options.headerRight?.(slot)}</View>
      </View>
    </View>
  )
}

/**
 * A function draws the title itself and receives the plain text as children. Otherwise a
 * headerTitle string wins over title, and title over the route's name. Only undefined or null fall
 * through, so an empty string stays an empty title.
 */
function titleOf(options: NativeStackNavigationOptions, name: string) {
  const { headerTitle, title } = options
  if (typeof headerTitle === 'function') {
    return headerTitle({ children: title ?? name, ...tintOf(options) })
  }
  return (
    <AppText role="title" {...heading(1)} numberOfLines={1} style={styles.titleText}>
      {headerTitle ?? title ?? name}
    </AppText>
  )
}

/**
 * Leaves the key out when no tint is set, so that spreading the result adds no undefined
 * tintColor.
 */
function tintOf({ headerTintColor }: NativeStackNavigationOptions) {
  return headerTintColor === undefined ? {} : { tintColor: headerTintColor }
}

/**
 * The right slot keeps its minimum width without any actions. With box-none the title's container
 * lets touches through, while its children still receive them.
 */
const styles = StyleSheet.create({
  band: {
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: Colors.border.light,
  },
  row: { flexDirection: 'row', alignItems: 'center', paddingHorizontal: Spacing.sm },
  // Also without a button the title starts where the cards of the screen do.
  left: {
    minWidth: Spacing.xs,
    alignItems: 'flex-start',
    justifyContent: 'center',
    marginRight: Spacing.xs,
  },
  title: {
    flex: 1,
    alignItems: 'flex-start',
    justifyContent: 'center',
    pointerEvents: 'box-none',
  },
  titleText: { color: Colors.text.primary, fontWeight: '600' },
  right: { minWidth: 40, alignItems: 'flex-end' },
})

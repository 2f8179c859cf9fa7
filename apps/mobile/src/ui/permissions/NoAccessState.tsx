/*
 * Draws a centred lock, a heading and a message, with a button below them if the caller supplies a
 * way back. It checks no permission and doesn't navigate by itself: the caller decides when it
 * appears and what the button does.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { Button } from 'react-native-paper'
import { AppText } from '../AppText'
import { heading } from '../heading'
import { AppIcon } from '../icons/AppIcon'
import { Colors, Radius, Spacing } from '../tokens'

export interface NoAccessStateProps {
  /**
   * `undefined` may be passed outright, so a caller can hand on an optional wording unchecked; the
   * default text then takes its place.
   */
  readonly title?: string | undefined
  readonly message?: string | undefined
  /**
   * Without it no button is drawn.
   */
  readonly onGoBack?: (() => void) | undefined
  /**
   * Comes after the page's own style and wins where both set the same property, such as the
   * background.
   */
  readonly style?: StyleProp<ViewStyle>
}

/** In place of a screen that the user may not open. */
export function NoAccessState({
  title = '无访问权限',
  message = '您没有权限访问此页面，请联系管理员获取相应权限。',
  onGoBack,
  style,
}: NoAccessStateProps) {
  return (
    <View style={[styles.page, style]}>
      <View style={styles.content}>
        <View style={styles.icon}>
          <AppIcon name="lock-outline" size={64} color={Colors.text.disabled} />
        </View>
        <AppText role="title" {...heading(2)} style={styles.title}>
          {title}
        </AppText>
        <AppText role="body" style={styles.message}>
          {message}
        </AppText>
        {onGoBack && (
          <Button
            mode="contained"
            onPress={onGoBack}
            style={styles.button}
            contentStyle={styles.buttonContent}
          >
            <AppText role="action" style={styles.buttonText}>
              返回
            </AppText>
          </Button>
        )}
      </View>
    </View>
  )
}

/**
 * The page fills the room its parent gives it, while the content stops at a width of 300, so that
 * a long message wraps on wide screens. The button keeps a height of at least 44 for the finger,
 * however small its text.
 */
const styles = StyleSheet.create({
  page: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: Spacing.xl,
    backgroundColor: Colors.background.primary,
  },
  content: { maxWidth: 300, alignItems: 'center' },
  icon: { marginBottom: Spacing.lg },
  title: { marginBottom: Spacing.sm, fontWeight: '600', textAlign: 'center' },
  message: { marginBottom: Spacing.xl, color: Colors.text.secondary, textAlign: 'center' },
  button: { minWidth: 120, borderRadius: Radius.item },
  buttonContent: { minHeight: 44 },
  buttonText: { color: Colors.text.onPrimary, fontWeight: '600' },
})

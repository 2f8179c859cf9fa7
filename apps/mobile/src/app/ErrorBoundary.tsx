/*
 * Catches errors thrown while the children are rendered, logs them and shows a page with a retry
 * button in their place. One flag in the state decides which of the two is drawn. As with any
 * React boundary, errors from event handlers and from promises don't arrive here.
 */
import { Component, type ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { createLogger } from '../log/logger'
import { AppText } from '../ui/AppText'
import { ActionButton } from '../ui/business/ActionButton'
import { AppIcon } from '../ui/icons/AppIcon'
import { Colors, Spacing } from '../ui/tokens'

interface ErrorBoundaryProps {
  /** Names for the run log what is inside. */
  readonly name: string
  readonly children: ReactNode
}

interface ErrorBoundaryState {
  readonly hasFailed: boolean
}

const logger = createLogger('GlobalError')

/** What fails while it is drawn takes nothing with it that stands outside. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, ErrorBoundaryState> {
  override state: ErrorBoundaryState = { hasFailed: false }

  /**
   * Must stay free of side effects, as React calls it during rendering; logging therefore waits
   * for `componentDidCatch`.
   */
  static getDerivedStateFromError(): ErrorBoundaryState {
    return { hasFailed: true }
  }

  override componentDidCatch(error: unknown): void {
    logger.error(`${this.props.name} could not be drawn`, error)
  }

  override render(): ReactNode {
    // Retrying clears the flag, and the children are mounted afresh with new state. If they throw
    // again, the flag is set again and this page returns.
    if (!this.state.hasFailed) return this.props.children
    return (
      <View role="alert" style={styles.page}>
        <AppIcon name="Alert" size={64} color={Colors.text.tertiary} />
        <AppText role="title" style={styles.text}>
          这里出错了
        </AppText>
        <AppText role="body" style={[styles.text, styles.advice]}>
          已保存的数据不受影响。请重试；若仍出错，请重启应用。
        </AppText>
        <ActionButton size="medium" onPress={() => this.setState({ hasFailed: false })}>
          重试
        </ActionButton>
      </View>
    )
  }
}

const styles = StyleSheet.create({
  page: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: Spacing.lg,
    padding: Spacing.xl,
    backgroundColor: Colors.background.tertiary,
  },
  text: { maxWidth: 320, textAlign: 'center' },
  advice: { color: Colors.text.secondary },
})

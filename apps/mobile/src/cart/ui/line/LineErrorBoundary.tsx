/*
 * Catches an error thrown while one cart line is drawn and puts a short row in its place, with a
 * button to remove the line. React calls the static method first, render then takes the fallback,
 * and the error is logged once that stands.
 */
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { Component, type ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { createLogger } from '../../../log/logger'
import { AppText } from '../../../ui/AppText'
import { ActionButton } from '../../../ui/business/ActionButton'
import { Colors, Spacing } from '../../../ui/tokens'
import { unifiedStyles } from './styles'

export interface ProductItemErrorBoundaryProps {
  readonly productCode: string
  /**
   * Counts from 0: index 2 is shown as 第3行, while the log keeps the 2.
   */
  readonly index: number
  readonly onRemove: () => void
  readonly children: ReactNode
}

const logger = createLogger('ProductItem')

/** A line that can't be drawn takes no other one with it. Key it by the line: the list reuses its rows. */
export class ProductItemErrorBoundary extends Component<ProductItemErrorBoundaryProps> {
  /**
   * Nothing sets it back, so a failed line stays failed until the boundary is mounted anew, as a
   * new key does.
   */
  override state = { hasFailed: false }

  /**
   * Runs while React renders, so it must have no side effects; logging waits for
   * componentDidCatch.
   */
  static getDerivedStateFromError() {
    return { hasFailed: true }
  }

  override componentDidCatch(error: unknown): void {
    const { productCode, index } = this.props
    logger.error('A cart line could not be drawn', { error, productCode, index })
  }

  override render(): ReactNode {
    const { productCode, index, onRemove, children } = this.props
    if (!this.state.hasFailed) return children
    return (
      <View role="alert" style={[unifiedStyles.container, styles.failure]}>
        <AppText role="body" style={styles.text}>
          {`第${index + 1}行 ${formatIdentifierCodeForDisplay(productCode)} 无法显示`}
        </AppText>
        <ActionButton size="small" variant="danger" onPress={onRemove}>
          移除
        </ActionButton>
      </View>
    )
  }
}

const styles = StyleSheet.create({
  failure: { flexDirection: 'row', alignItems: 'center', gap: Spacing.md, padding: Spacing.md },
  text: { flex: 1, color: Colors.text.secondary },
})

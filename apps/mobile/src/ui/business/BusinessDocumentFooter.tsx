import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, type TextStyle, View } from 'react-native'
import { Surface } from 'react-native-paper'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { AppText } from '../AppText'
import { isLowWindow } from '../density/density'
import { useLayoutDimensions } from '../density/LayoutProvider'
import { useActionButtonChromeStyles, useTypeRoleStyle } from '../density/useDensityTokens'
import { contentColumn } from '../layout/contentColumn'
import { FittingText } from '../text/FittingText'
import { Colors, Spacing } from '../tokens'
import { ActionButton } from './ActionButton'
import { DocumentFooterField, type DocumentFooterFieldProps } from './DocumentFooterField'
import { dockFooterStyles } from './dockFooterStyles'

interface DocumentTotalProps {
  readonly totalLabel: string
  readonly totalValue: string
  readonly totalValueStyle?: StyleProp<TextStyle>
  /** Label and value side by side. */
  readonly statsHorizontal?: boolean | undefined
}

export interface BusinessDocumentFooterProps extends DocumentTotalProps, DocumentFooterFieldProps {
  readonly actionLabel: string
  readonly onAction: () => void
  readonly isActionLoading?: boolean | undefined
  readonly isActionDisabled?: boolean | undefined
  /** Above the footer. */
  readonly children?: ReactNode
  /** In the footer, above its row. */
  readonly topContent?: ReactNode
  readonly beforeActionContent?: ReactNode
  /** Without a shadow of its own, for a footer that continues what lies above it. */
  readonly flatDock?: boolean | undefined
}

/** Docked below the lines of a document that is being written: total, remark and the one main action. */
export function BusinessDocumentFooter({
  actionLabel,
  onAction,
  isActionLoading,
  isActionDisabled,
  children,
  topContent,
  beforeActionContent,
  flatDock = false,
  ...totalAndField
}: BusinessDocumentFooterProps) {
  const { dockPrimary } = useActionButtonChromeStyles()
  return (
    <View>
      {children}
      <Dock isFlat={flatDock}>
        {topContent && (
          <View style={{ marginBottom: flatDock ? Spacing.sm : Spacing.md }}>{topContent}</View>
        )}
        <View style={styles.row}>
          <DocumentTotal {...totalAndField} />
          <DocumentFooterField {...totalAndField} />
          {beforeActionContent}
          <ActionButton
            size="medium"
            loading={isActionLoading}
            disabled={isActionDisabled}
            onPress={onAction}
            style={[
              dockFooterStyles.dockPrimaryButton,
              styles.action,
              {
                minHeight: dockPrimary.minHeight,
                paddingVertical: dockPrimary.paddingVertical,
              },
            ]}
          >
            {actionLabel}
          </ActionButton>
        </View>
      </Dock>
    </View>
  )
}

/** Keeps the button above those of the system: the page leaves the bottom edge to its footer. */
function Dock({ isFlat, children }: { readonly isFlat: boolean; readonly children: ReactNode }) {
  const { bottom } = useSafeAreaInsets()
  const { height } = useLayoutDimensions()
  const leastPadding = isLowWindow(height) ? Spacing.sm : Spacing.xl
  const style = [
    dockFooterStyles.dockSurface,
    { paddingBottom: Math.max(leastPadding, bottom + Spacing.sm) },
  ]
  const column = <View style={[contentColumn, styles.column]}>{children}</View>
  if (isFlat) return <View style={style}>{column}</View>
  return (
    <Surface elevation={4} style={[style, styles.raised]}>
      {column}
    </Surface>
  )
}

/** The label over its amount, which becomes smaller where it finds too little room. */
export function DocumentTotal({
  totalLabel,
  totalValue,
  totalValueStyle,
  statsHorizontal = false,
}: DocumentTotalProps) {
  const { fontSize } = useTypeRoleStyle(statsHorizontal ? 'title' : 'numeric')
  const valueSize = StyleSheet.flatten(totalValueStyle)?.fontSize ?? fontSize
  const valueStyle = [styles.totalValue, statsHorizontal && styles.textInLine, totalValueStyle]
  return (
    <View style={[styles.total, statsHorizontal && styles.totalInLine]}>
      <AppText
        role={statsHorizontal ? 'title' : 'meta'}
        numberOfLines={1}
        style={[styles.totalLabel, statsHorizontal && styles.textInLine]}
      >
        {totalLabel}
      </AppText>
      <FittingText
        hugsText
        adjustsFontSizeToFit
        maxFontSize={valueSize}
        // The tails of commas are cut off in lines that are lower.
        lineHeightOffset={Math.ceil(valueSize / 3)}
        minimumFontScale={SMALLEST_TOTAL_SCALE}
        style={valueStyle}
      >
        {totalValue}
      </FittingText>
    </View>
  )
}

/** A large total rather becomes small than loses its last digits. */
const SMALLEST_TOTAL_SCALE = 0.5

const styles = StyleSheet.create({
  column: { paddingHorizontal: Spacing.lg },
  raised: { paddingTop: Spacing.md },
  row: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  // At the right edge, whatever stands before it.
  action: { marginLeft: 'auto' },
  total: { minWidth: 44, flexShrink: 1 },
  totalInLine: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 6 },
  totalLabel: { flexShrink: 0, marginBottom: Spacing.xxs, color: Colors.text.tertiary },
  totalValue: { color: Colors.danger, fontWeight: '800', fontVariant: ['tabular-nums'] },
  textInLine: { marginBottom: 0, fontWeight: '700' },
})

import { type CancellableHeader, isDocumentTerminalCancelled } from '@corvane/shared/ledger'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { AppText } from '../AppText'
import { useChromeSize } from '../density/useDensityTokens'
import { Colors, Radius, Spacing } from '../tokens'

interface DocumentState extends CancellableHeader {
  readonly status: string
}

export interface OrderStatusBadgeProps extends DocumentState {
  readonly size?: keyof typeof SIZES | undefined
  readonly style?: StyleProp<ViewStyle>
}

/** Tells what is special about a document. Of one that is merely confirmed there is nothing to tell. */
export function OrderStatusBadge({ size = 'medium', style, ...state }: OrderStatusBadgeProps) {
  const { height, role } = SIZES[size]
  const minHeight = useChromeSize(height)
  const { text, color, background } = lookOf(state)
  if (state.status === 'confirmed' && !isDocumentTerminalCancelled(state)) return null
  return (
    <View style={[styles.badge, { minHeight, backgroundColor: background }, style]}>
      <AppText role={role} numberOfLines={1} style={[styles.text, { color }]}>
        {text}
      </AppText>
    </View>
  )
}

function lookOf(state: DocumentState) {
  const status = isDocumentTerminalCancelled(state) ? 'cancelled' : state.status
  const { text = state.status, ...colors } = LOOKS.get(status) ?? PLAIN
  return { text, ...colors }
}

interface Look {
  readonly text?: string
  readonly color: string
  readonly background: string
}

const PLAIN: Look = { color: Colors.text.secondary, background: Colors.background.tertiary }

const LOOKS: ReadonlyMap<string, Look> = new Map([
  ['draft', { ...PLAIN, text: '草稿' }],
  ['confirmed', { ...PLAIN, text: '已确认' }],
  [
    'partial',
    { text: '部分结清', color: Colors.warning.main, background: Colors.status.warningLight },
  ],
  [
    'completed',
    { text: '已结清', color: Colors.success.main, background: Colors.status.successLight },
  ],
  ['cancelled', { ...PLAIN, text: '已作废', color: Colors.text.tertiary }],
])

const SIZES = {
  small: { height: 22, role: 'meta' },
  medium: { height: 28, role: 'label' },
  large: { height: 32, role: 'body' },
} as const

const styles = StyleSheet.create({
  badge: {
    alignSelf: 'flex-start',
    justifyContent: 'center',
    paddingHorizontal: Spacing.sm,
    borderRadius: Radius.medium,
  },
  text: { fontWeight: '600' },
})

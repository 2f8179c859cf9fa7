import { StyleSheet, View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { presentCancellableAlertChoice } from '../../../ui/alerts/presentCancellableAlertChoice'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { thumbSlop } from '../../../ui/containers/thumbSlop'
import { useChromeSize } from '../../../ui/density/useDensityTokens'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { Colors, Radius, Spacing } from '../../../ui/tokens'

interface NamedShop {
  readonly id: string
  readonly name: string
}

export interface TransferShopsProps {
  readonly source: NamedShop | undefined
  readonly target: NamedShop | undefined
  readonly targets: readonly NamedShop[]
  readonly onTargetChange: (shopId: string) => void
}

/** From which shop the goods leave, and to which they go. */
export function TransferShops({ source, target, targets, onTargetChange }: TransferShopsProps) {
  const height = useChromeSize(36)
  const iconSize = useChromeSize(16)
  const hasChoice = targets.length > 1 || !target
  const choose = async () => {
    const chosen = await presentCancellableAlertChoice({
      title: '调入门店',
      ...(targets.length === 0 && {
        message: '没有其他正在营业的门店，可在设置的「门店管理」中添加。',
      }),
      actions: targets.map(({ id: value, name: text }) => ({ value, text })),
      chosen: target?.id,
    })
    if (chosen) onTargetChange(chosen)
  }
  return (
    <View style={styles.row}>
      <Shop role="调出" name={source?.name ?? ''} />
      <AppIcon name="ArrowRight" size={iconSize} color={Colors.text.tertiary} />
      <TouchArea
        accessibilityLabel={`选择调入门店${target ? `，当前：${target.name}` : ''}`}
        disabled={!hasChoice}
        hitSlop={thumbSlop(height)}
        onPress={choose}
        style={[styles.target, { minHeight: height }, !target && styles.missing]}
      >
        <Shop role="调入" name={target?.name ?? '请选择门店'} />
        {hasChoice && <AppIcon name="ChevronDown" size={iconSize} color={Colors.text.secondary} />}
      </TouchArea>
    </View>
  )
}

function Shop({ role, name }: { readonly role: string; readonly name: string }) {
  return (
    <View style={styles.shop}>
      <AppText role="meta" style={styles.role}>
        {role}
      </AppText>
      <AppText role="body" numberOfLines={1} style={styles.name}>
        {name}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.sm,
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.sm,
  },
  shop: { flexShrink: 1, flexDirection: 'row', alignItems: 'center', gap: Spacing.xs },
  role: { color: Colors.text.secondary },
  name: { flexShrink: 1, fontWeight: '600' },
  target: {
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.xs,
    paddingHorizontal: Spacing.md,
    borderRadius: Radius.round,
    backgroundColor: Colors.selection.chipBackground,
  },
  missing: {
    borderWidth: 1,
    borderStyle: 'dashed',
    borderColor: Colors.border.default,
    backgroundColor: Colors.background.primary,
  },
})

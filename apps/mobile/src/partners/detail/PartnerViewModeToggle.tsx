/*
 * Draws the tabs that switch a partner's page between goods, money and profile, with the balance
 * written on the money tab. The chosen view belongs to the caller; a press only reports the new
 * one. The state of the balance query shapes the label of the money tab, and after a failed read
 * that tab is also the way to try again.
 */
import { formatLabeledImpactAmount } from '@corvane/shared/money'
import { Pressable, StyleSheet, View } from 'react-native'
import { useContentDensity } from '../../ui/density/ContentDensityProvider'
import { typeRoleSize } from '../../ui/density/tables'
import { useSettingsChromeMetrics } from '../../ui/density/useDensityTokens'
import { FittingText } from '../../ui/text/FittingText'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import type { PartnerBalanceQuery } from '../data/usePartnerBalanceQuery'
import type { PartnerView } from './usePartnerDetailViewState'

/**
 * Narrows the query to the one field that the label needs.
 */
export type MoneyBalanceQuery = PartnerBalanceQuery<{ readonly balance: number }>

export interface PartnerViewModeToggleProps {
  readonly value: PartnerView
  readonly onChange: (view: PartnerView) => void
  readonly moneyBalanceQuery: MoneyBalanceQuery
}

/** 看货 | 看钱（欠¥980） | 资料 */
export function PartnerViewModeToggle({
  value,
  onChange,
  moneyBalanceQuery,
}: PartnerViewModeToggleProps) {
  const minHeight = useSettingsChromeMetrics().segmentedTabMinHeight
  const fontSize = typeRoleSize(useContentDensity(), 'label')
  const amountLabel = moneyAmountLabel(moneyBalanceQuery)
  // The view changes even when the balance could not be read. Only the money tab starts the read
  // again, and it does so as well when it is already the active tab.
  const press = (view: PartnerView) => {
    onChange(view)
    if (view === 'money' && moneyBalanceQuery.status === 'error') moneyBalanceQuery.retry()
  }
  return (
    <View role="tablist" style={styles.row}>
      {VIEWS.map(({ view, label }) => {
        const isActive = view === value
        // An empty label means that the balance is not there yet, and the tab then says just 看钱.
        // The failure text counts as an amount here, so it is appended in the same way and may
        // shrink as far: at a font size of 16 down to 12, against 13.6 for a plain label.
        const hasAmount = view === 'money' && amountLabel !== ''
        return (
          <Pressable
            key={view}
            accessibilityRole="tab"
            aria-selected={isActive}
            accessibilityLabel={hasAmount ? label + amountLabel : label}
            onPress={() => press(view)}
            style={({ pressed }) => [
              styles.button,
              { minHeight },
              view === 'money' && styles.wide,
              isActive && styles.active,
              pressed && styles.pressed,
            ]}
          >
            <FittingText
              hugsText
              adjustsFontSizeToFit
              maxFontSize={fontSize}
              minFontSize={fontSize * (hasAmount ? 0.75 : 0.85)}
              style={[styles.label, isActive && styles.activeLabel]}
            >
              {hasAmount ? label + amountLabel : label}
            </FittingText>
          </Pressable>
        )
      })}
    </View>
  )
}

/**
 * The order here is the order on the screen. The literal types kept by 'as const' let each view be
 * passed on as a PartnerView.
 */
const VIEWS = [
  { view: 'goods', label: '看货' },
  { view: 'money', label: '看钱' },
  { view: 'profile', label: '资料' },
] as const

/** Empty while the balance is being read. */
function moneyAmountLabel({ status, data: { balance } }: MoneyBalanceQuery): string {
  // Comes before the check for 'ready', which would otherwise turn a failure into an empty label
  // and hide the hint to press again.
  if (status === 'error') return '（读取失败，点击重试）'
  if (status !== 'ready') return ''
  const amount = formatLabeledImpactAmount(balance, { grouping: true })
  // Only a balance below 0 reads 余; 0 falls on the side of 欠, like any amount that is owed.
  return `（${balance < 0 ? '余' : '欠'}${amount}）`
}

/**
 * The money tab takes twice the share of the others because its label carries the amount. A
 * minimum width of 0 lets the tabs get narrower than their text, which then shrinks to fit.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: Spacing.sm },
  button: {
    flex: 1,
    minWidth: 0,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: Spacing.xs,
    borderRadius: Radius.input,
    backgroundColor: Colors.background.secondary,
  },
  wide: { flex: 2 },
  active: { backgroundColor: Colors.primary.main },
  pressed: { opacity: 0.8 },
  label: { color: Colors.text.secondary, fontWeight: '600', textAlign: 'center' },
  activeLabel: { color: Colors.text.onPrimary },
})

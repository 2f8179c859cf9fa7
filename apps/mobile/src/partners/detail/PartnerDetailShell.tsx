/*
 * Lays out the detail page: a card on top with the view switch and the date picker, and below it
 * the chosen view. It holds no state; view, dates and the data of both tabs come in as props, and
 * changes go back through the callbacks. The date picker is left out on the profile view.
 */
import type { ReactNode } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { UnfinishedPullNotice } from '../../screenData/UnfinishedPullNotice'
import { DatePresetPicker } from '../../ui/calendar/DatePresetPicker'
import type { DatePreset, DateRange } from '../../ui/calendar/datePresets'
import { contentColumn } from '../../ui/layout/contentColumn'
import { Colors, Radius, Shadows, Spacing } from '../../ui/tokens'
import { PartnerGoodsTab, type PartnerGoodsTabProps } from './PartnerGoodsTab'
import { PartnerMoneyTab, type PartnerMoneyTabProps } from './PartnerMoneyTab'
import { type MoneyBalanceQuery, PartnerViewModeToggle } from './PartnerViewModeToggle'
import type { PartnerView } from './usePartnerDetailViewState'

export interface PartnerDetailShellProps {
  readonly partnerType: 'customer' | 'supplier'
  readonly activeView: PartnerView
  readonly onViewChange: (view: PartnerView) => void
  readonly moneyBalanceQuery: MoneyBalanceQuery
  readonly datePreset: DatePreset
  readonly customRange: DateRange | undefined
  readonly onDateChange: (preset: DatePreset, customRange?: DateRange) => void
  /**
   * The partner type is left out here and in money because the shell passes its own to both tabs,
   * so the two cannot disagree with it.
   */
  readonly goods: Omit<PartnerGoodsTabProps, 'partnerType'>
  readonly money: Omit<PartnerMoneyTabProps, 'partnerType'>
  /**
   * Built by the screen, since it differs between customers and suppliers. The shell merely places
   * it in a scroll view.
   */
  readonly profileContent: ReactNode
}

/** 看货 | 看钱 | 资料, the same for customers and suppliers. */
export function PartnerDetailShell({
  partnerType,
  activeView,
  onViewChange,
  moneyBalanceQuery,
  datePreset,
  customRange,
  onDateChange,
  goods,
  money,
  profileContent,
}: PartnerDetailShellProps) {
  // The view that is not active is unmounted rather than hidden. State kept inside a tab, such as
  // the products or documents choice in PartnerGoodsTab, therefore starts afresh on return; what
  // must survive belongs to the caller.
  return (
    <>
      <View style={[contentColumn, styles.top]}>
        <View style={styles.card}>
          <PartnerViewModeToggle
            value={activeView}
            onChange={onViewChange}
            moneyBalanceQuery={moneyBalanceQuery}
          />
          {activeView !== 'profile' && (
            <>
              <View style={styles.divider} />
              <DatePresetPicker
                value={datePreset}
                customRange={customRange}
                onChange={onDateChange}
              />
            </>
          )}
        </View>
        <UnfinishedPullNotice />
      </View>
      <View style={styles.body}>
        {activeView === 'goods' && <PartnerGoodsTab {...goods} partnerType={partnerType} />}
        {activeView === 'money' && <PartnerMoneyTab {...money} partnerType={partnerType} />}
        {activeView === 'profile' && (
          <ScrollView contentContainerStyle={[contentColumn, styles.profile]}>
            {profileContent}
          </ScrollView>
        )}
      </View>
    </>
  )
}

/**
 * The body takes the height left below the top card, and its minHeight of 0 lets it shrink to that
 * height, so that the lists scroll inside it.
 */
const styles = StyleSheet.create({
  top: { paddingHorizontal: Spacing.lg, paddingTop: Spacing.md },
  card: {
    gap: Spacing.sm,
    padding: Spacing.sm,
    borderRadius: Radius.large,
    backgroundColor: Colors.background.primary,
    ...Shadows.subtle,
  },
  divider: { height: StyleSheet.hairlineWidth, backgroundColor: Colors.border.light },
  body: { flex: 1, minHeight: 0 },
  profile: { paddingVertical: Spacing.md },
})

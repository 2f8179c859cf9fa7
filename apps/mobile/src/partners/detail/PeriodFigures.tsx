/*
 * Draws the figures of a period as a card of two rows, with the prepaid money below them if there
 * is some. Nothing is added up here: the balances arrive finished and are only turned into text.
 * Opening and closing can lie on either side, so they pass through balanceText, while increase and
 * decrease go straight to amountText. The partner type picks the labels.
 */
import type { StatementBalances } from '@corvane/shared/ledger'
import { formatCurrencyCompact } from '@corvane/shared/money'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { FigureText } from '../../ui/text/FigureText'
import { Colors, Radius, Shadows, Spacing } from '../../ui/tokens'
import { getPrimaryLabels } from './labels'

export interface PeriodFiguresProps {
  /**
   * Picks the set of labels and also whether the prepaid line reads 预收余额 or 预付余额.
   */
  readonly partnerType: 'customer' | 'supplier'
  /** Undefined while they are being added up. */
  readonly period: StatementBalances | undefined
  /** Money that a customer has left with the shop, or the shop with a supplier; it is no part of the account. */
  readonly prepaid?: number | undefined
}

/** What was owed before, what was added and taken off, and what is owed now. */
export function PeriodFigures({ partnerType, period, prepaid = 0 }: PeriodFiguresProps) {
  const labels = getPrimaryLabels(partnerType)
  // While the period is undefined, all its figures show '--' and the card keeps its layout. The
  // prepaid line does not depend on the period; it is missing at 0, which is also what stands in
  // when the caller gives no value.
  return (
    <View style={styles.card}>
      <View style={styles.row}>
        <Figure label={labels.opening} text={balanceText(period?.openingBalance)} />
        <Figure
          label={labels.increase}
          text={amountText(period?.periodAccountIncrease)}
          color={Colors.danger}
        />
      </View>
      <View style={styles.row}>
        <Figure
          label={labels.decrease}
          text={amountText(period?.periodAccountDecrease)}
          color={Colors.secondary.dark}
        />
        <Figure isMain label={labels.closing} text={balanceText(period?.closingBalance)} />
      </View>
      {prepaid !== 0 && (
        <View style={styles.prepaid}>
          <AppText role="label" style={styles.label}>
            {partnerType === 'customer' ? '预收余额' : '预付余额'}
          </AppText>
          <AppText role="body" style={styles.prepaidAmount}>
            {formatCurrencyCompact(prepaid)}
          </AppText>
        </View>
      )}
    </View>
  )
}

interface FigureProps {
  readonly label: string
  readonly text: string
  /**
   * Left out, the primary text color is used, as for the two balances.
   */
  readonly color?: string | undefined
  /**
   * Sets the figure in the 'display' role instead of 'title', which makes the closing balance
   * stand out.
   */
  readonly isMain?: boolean | undefined
}

/**
 * Label and figure form one accessible element, so a screen reader speaks them together instead of
 * stopping at each.
 */
function Figure({ label, text, color = Colors.text.primary, isMain = false }: FigureProps) {
  return (
    <View accessible aria-label={`${label} ${text}`} style={styles.figure}>
      <AppText role="label" numberOfLines={1} style={styles.label}>
        {label}
      </AppText>
      <FigureText role={isMain ? 'display' : 'title'} style={[styles.amount, { color }]}>
        {text}
      </FigureText>
    </View>
  )
}

/**
 * Tests for undefined and not for a falsy value, because 0 is a real amount and must not look like
 * one that is still missing.
 */
function amountText(amount: number | undefined): string {
  return amount === undefined ? '--' : formatCurrencyCompact(amount)
}

/** Below 0 the other side is owed: 余¥35.5, as on the button above. */
function balanceText(balance: number | undefined): string {
  // Undefined has to be caught before the comparison and ends up as '--'. A balance of 0 is shown
  // as a plain amount, without a word in front.
  if (balance === undefined || balance >= 0) return amountText(balance)
  // The sign is turned around first, so the word takes the place of the minus instead of standing
  // beside it.
  return `余${amountText(-balance)}`
}

/**
 * Both figures of a row get the same width, and with a minimum of 0 a long amount cannot push its
 * neighbor aside.
 */
const styles = StyleSheet.create({
  card: {
    gap: Spacing.md,
    margin: Spacing.lg,
    marginTop: Spacing.md,
    marginBottom: Spacing.sm,
    padding: Spacing.lg,
    borderRadius: Radius.large,
    backgroundColor: Colors.background.primary,
    ...Shadows.subtle,
  },
  row: { flexDirection: 'row', gap: Spacing.lg },
  figure: { flex: 1, minWidth: 0, gap: Spacing.xxs },
  label: { color: Colors.text.secondary },
  amount: { fontWeight: '700', fontVariant: ['tabular-nums'] },
  prepaid: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingTop: Spacing.md,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: Colors.border.light,
  },
  prepaidAmount: { fontWeight: '700', fontVariant: ['tabular-nums'] },
})

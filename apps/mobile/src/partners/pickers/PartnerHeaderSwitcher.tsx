/*
 * Draws the chip in a document's header that names the partner and opens the picker. The general
 * chip knows only a kind and a name, and an empty name gives it the dashed look with a prompt. The
 * customer chip builds on it: it fills in the walk-in customer when nobody is chosen, and fetches
 * the picker's data ahead.
 */
import { DEFAULT_CUSTOMER } from '@corvane/shared/records'
import { StyleSheet } from 'react-native'
import { PARTNER_ROLE_NAMES } from '../../bookkeeping/partnerGuards'
import type { PickedCustomer } from '../../services/selectorResults'
import { useSessionShop } from '../../services/session/useSessionShop'
import { AppText } from '../../ui/AppText'
import { TouchArea } from '../../ui/containers/TouchArea'
import { thumbSlop } from '../../ui/containers/thumbSlop'
import { useChromeSize } from '../../ui/density/useDensityTokens'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import type { PartnerKind } from '../lists/PartnerAvatar'
import { usePrefetchCustomerPickerData } from './useCustomerPickerRows'

export interface PartnerHeaderSwitcherProps {
  readonly partnerKind: PartnerKind
  readonly displayName: string | undefined
  /**
   * Called on a tap; the chip itself keeps no choice and changes only when its props do.
   */
  readonly onOpenPicker: () => void
  readonly disabled?: boolean | undefined
  readonly emptyLabel?: string | undefined
}

/** Names whom a document is for, and leads to the others. */
export function PartnerHeaderSwitcher({
  partnerKind,
  displayName = '',
  onOpenPicker,
  disabled = false,
  emptyLabel = '请选择',
}: PartnerHeaderSwitcherProps) {
  // The header is as high on all devices.
  const height = Math.min(useChromeSize(32), 40)
  const role = PARTNER_ROLE_NAMES[partnerKind]
  // A name of spaces counts as none, both for the look and for the prompt.
  const name = displayName.trim()
  // The spoken label names the current partner only if there is one; an empty name adds nothing to
  // it. The touch area is widened according to the height, as the chip is lower than a thumb
  // needs.
  return (
    <TouchArea
      accessibilityLabel={`选择${role}${name && `，当前：${name}`}`}
      disabled={disabled}
      hitSlop={thumbSlop(height)}
      onPress={onOpenPicker}
      style={[
        styles.chip,
        { minHeight: height },
        name === '' ? styles.empty : chosenStyles[partnerKind],
        disabled && styles.disabled,
      ]}
    >
      <AppText role="meta" style={styles.role}>
        {role}
      </AppText>
      <AppText role="body" numberOfLines={1} style={[styles.name, name === '' && styles.emptyName]}>
        {name || emptyLabel}
      </AppText>
      <AppIcon name="ChevronDown" size={useChromeSize(16)} color={Colors.text.secondary} />
    </TouchArea>
  )
}

export interface CustomerHeaderSwitcherProps {
  /**
   * Only the name is needed, so a caller without the full customer can use the chip, too.
   */
  readonly selectedCustomer: Pick<PickedCustomer, 'name'> | null | undefined
  readonly onOpenPicker: () => void
  readonly disabled?: boolean | undefined
  /** The document can't go to the walk-in customer. */
  readonly requiresSelection?: boolean | undefined
}

export function CustomerHeaderSwitcher({
  selectedCustomer,
  requiresSelection = false,
  ...chip
}: CustomerHeaderSwitcherProps) {
  const { tenantId, shopId } = useSessionShop()
  // Starts as soon as the header is drawn, so the rows may be there when the user taps.
  usePrefetchCustomerPickerData(tenantId, shopId)
  // `||` and not `??`: a name that is empty after trimming must also fall back to the walk-in
  // customer.
  const name = selectedCustomer?.name.trim() || DEFAULT_CUSTOMER.NAME
  // With `requiresSelection` the chip gets no name, since the walk-in customer would look like a
  // valid choice. The `undefined` label otherwise lets the general prompt apply.
  return (
    <PartnerHeaderSwitcher
      {...chip}
      partnerKind="customer"
      displayName={requiresSelection ? '' : name}
      emptyLabel={requiresSelection ? '请选择客户' : undefined}
    />
  )
}

/**
 * The keys are the partner kinds, by which the chip picks its background.
 */
const chosenStyles = StyleSheet.create({
  customer: { backgroundColor: Colors.selection.chipBackground },
  supplier: { backgroundColor: Colors.success.light },
})

/**
 * The border is there in all states, transparent for a chosen partner, so the chip doesn't change
 * its size when the dashed one appears. In a narrow header the name gives way, while the role
 * keeps its full width.
 */
const styles = StyleSheet.create({
  chip: {
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.xs,
    paddingHorizontal: Spacing.sm,
    borderWidth: 1,
    borderColor: 'transparent',
    borderRadius: Radius.round,
  },
  empty: { borderStyle: 'dashed', borderColor: Colors.border.default },
  disabled: { opacity: 0.5 },
  role: { flexShrink: 0, color: Colors.text.secondary },
  name: { flexShrink: 1, fontWeight: '600' },
  emptyName: { color: Colors.text.secondary, fontWeight: '400' },
})

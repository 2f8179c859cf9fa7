/*
 * Lets the user correct a partner's opening balance and see earlier corrections. The screen loads
 * the account and mounts the form only once there is data. The form shows the signed balance as
 * two fields, debt and prepayment, and turns them back into one number on saving. Past changes are
 * listed below, and a press on one shows its details in an alert.
 */
import {
  describeOpeningBalance,
  OPENING_BALANCE_PENDING_MESSAGE,
  type PartnerType,
  splitSignedOpeningBalance,
} from '@corvane/shared/ledger'
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { showAlert } from '../../platform/alert'
import { useSubmitGuard } from '../../screenData/form/useSubmitGuard'
import { attempt } from '../../services/errors/attempt'
import { useAppSession } from '../../services/session/useAppSession'
import { AppText } from '../../ui/AppText'
import { formatDateTime } from '../../ui/dates'
import { DetailCard } from '../../ui/detail/DetailCard'
import { DetailFooter } from '../../ui/detail/DetailFooter'
import { AppIcon } from '../../ui/icons/AppIcon'
import { LoadFailedView } from '../../ui/LoadFailedView'
import { LoadingView } from '../../ui/LoadingView'
import { KeyboardSafeFormScreen } from '../../ui/layout/KeyboardSafeFormScreen'
import { useMainNavigation, useRouteParams } from '../../ui/navigation/useMainNavigation'
import { useUnsavedChanges } from '../../ui/navigation/useUnsavedChanges'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import type { OpeningBalanceAccount, OpeningBalanceChange } from '../services/openingBalances'
import { useOpeningBalanceAccount } from '../services/useOpeningBalanceAccount'
import { usePartnerActions } from '../services/usePartnerActions'
import { resolveOpeningBalanceForSubmit } from './formState'
import { OpeningBalanceFields } from './OpeningBalanceFields'

export function OpeningBalanceAdjustmentScreen() {
  const { tenantId, shopId } = useAppSession()
  const partner = useRouteParams('OpeningBalanceAdjustment')
  // The route parameters name the partner, and the session adds tenant and shop.
  const { data, failed, retry } = useOpeningBalanceAccount({ tenantId, shopId, ...partner })
  // Failure is checked before missing data. In the other order, a load that failed without data
  // would show the loading view for ever and offer no retry.
  if (failed) return <LoadFailedView onRetry={retry} />
  if (!data) return <LoadingView />
  return <AdjustmentForm {...partner} account={data} />
}

interface AdjustmentFormProps {
  readonly partnerType: PartnerType
  readonly partnerId: string
  readonly account: OpeningBalanceAccount
}

function AdjustmentForm({ partnerType, partnerId, account }: AdjustmentFormProps) {
  const navigation = useMainNavigation()
  const { adjustOpeningBalance } = usePartnerActions(partnerType)
  const { openingBalance, isPending, changes } = account
  // Undefined until the first keystroke. This one value tells whether there is anything to save or
  // to lose on leaving, and which figures the fields show.
  const [typed, setTyped] = useState<{ readonly debt: string; readonly prepayment: string }>()
  const [error, setError] = useState<string>()
  const { guard, pending: isSaving } = useSubmitGuard('Adjust opening balance')
  const allowLeaving = useUnsavedChanges(typed !== undefined)
  // Until something is typed the fields follow the stored balance, also when it changes meanwhile.
  // From the first keystroke on, the typed texts win.
  const fields = typed ?? splitSignedOpeningBalance(openingBalance)
  // The first change copies both fields, so editing the debt keeps the prepayment as it was shown.
  // An error goes away with the next keystroke, since it was about the old text.
  const type = (change: Partial<typeof fields>) => {
    setTyped({ ...fields, ...change })
    setError(undefined)
  }
  // Checks the input, writes the balance, then leaves. If the writing throws, the two steps after
  // it are skipped, so the page stays open with what was typed.
  const save = async () => {
    const next = resolveOpeningBalanceForSubmit({ ...fields, partnerType, onError: setError })
    // The input was refused. `setError` was handed in to receive the reason, and nothing is
    // written. A balance of 0 is a valid result, which is why the test is for undefined and not
    // for a falsy value.
    if (next === undefined) return
    await attempt('保存失败', async () => {
      // Typing the old amount again counts as an edit but not as a change: 500 turned into 600 and
      // back to 500 writes nothing and still closes the page.
      if (next !== openingBalance) await adjustOpeningBalance(partnerId, next)
      // Must come before `goBack`, because `typed` is still set and the page would count as having
      // unsaved changes.
      allowLeaving()
      navigation.goBack()
    })
  }
  return (
    <KeyboardSafeFormScreen
      contentContainerStyle={styles.content}
      footer={
        <DetailFooter
          primaryAction={{
            label: '保存',
            loading: isSaving,
            disabled: isPending || typed === undefined,
            // The lock is released after success too: `save` also ends normally when the input was
            // refused, and the user must be able to correct it and try again.
            onPress: () => void guard.runExclusiveResult(save, { keepLockedOnSuccess: false }),
          }}
        />
      }
    >
      {isPending && (
        <AppText role="body" accessibilityLiveRegion="polite" style={styles.notice}>
          {OPENING_BALANCE_PENDING_MESSAGE}
        </AppText>
      )}
      <OpeningBalanceFields
        partnerType={partnerType}
        {...fields}
        error={error}
        onChangeDebt={(debt) => type({ debt })}
        onChangePrepayment={(prepayment) => type({ prepayment })}
      />
      {changes.length > 0 && (
        <DetailCard title="调整记录">
          {changes.map((change) => (
            <ChangeRow key={change.id} partnerType={partnerType} change={change} />
          ))}
        </DetailCard>
      )}
    </KeyboardSafeFormScreen>
  )
}

/**
 * The row tells only the balance after the change and its time. The balance before and the person
 * who made it appear on a press.
 */
function ChangeRow({
  partnerType,
  change,
}: {
  readonly partnerType: PartnerType
  readonly change: OpeningBalanceChange
}) {
  return (
    <Pressable
      role="button"
      onPress={() => showOpeningBalanceAdjustment(partnerType, change)}
      style={({ pressed }) => [styles.change, pressed && styles.pressed]}
    >
      <View style={styles.words}>
        <AppText role="body">{describeOpeningBalance(partnerType, change.after)}</AppText>
        <AppText role="label" style={styles.time}>
          {formatDateTime(change.operatedAt)}
        </AppText>
      </View>
      <AppIcon name="ChevronRight" size={18} color={Colors.text.tertiary} />
    </Pressable>
  )
}

/**
 * Both balances are worded for the partner type, so the alert reads like the row that opened it.
 * Nothing waits for it to be closed.
 */
function showOpeningBalanceAdjustment(
  partnerType: PartnerType,
  { before, after, operatorName, operatedAt }: OpeningBalanceChange,
): void {
  void showAlert({
    title: '期初调整',
    message: [
      `调整前：${describeOpeningBalance(partnerType, before)}`,
      `调整后：${describeOpeningBalance(partnerType, after)}`,
      `操作人：${operatorName}`,
      `时间：${formatDateTime(operatedAt)}`,
    ].join('\n'),
  })
}

const styles = StyleSheet.create({
  content: { paddingVertical: Spacing.md },
  notice: {
    marginHorizontal: Spacing.lg,
    marginBottom: Spacing.md,
    padding: Spacing.md,
    borderRadius: Radius.item,
    backgroundColor: Colors.status.warningLight,
    color: Colors.text.secondary,
  },
  change: { flexDirection: 'row', alignItems: 'center', minHeight: 52, gap: Spacing.sm },
  pressed: { opacity: 0.7 },
  words: { flex: 1, minWidth: 0 },
  time: { color: Colors.text.secondary },
})

/*
 * Edits the markup rate and the last digit of retail prices, and saves both as one rule. The form
 * starts from the pricing store and keeps the user's own input apart from it until the save.
 * Saving checks the rule, sends it and writes the result into the store for the current tenant and
 * shop. If the server can't be reached, the rule is applied locally and marked as pending. The
 * screen closes in both of these cases and stays open when the rule is refused.
 */
import { PRICE_DECIMAL } from '@corvane/shared/recognition'
import {
  DEFAULT_PURCHASE_MARKUP_RATE_PERCENT,
  type PurchasePricingConfig,
  updatePurchasePricingSettingsSchema,
} from '@corvane/shared/records'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { showAlert } from '../../platform/alert'
import { isApiClientError } from '../../services/network/apiError'
import { usePermission } from '../../services/rights/rights'
import { useAppSession } from '../../services/session/useAppSession'
import { usePurchasePricingConfigStore } from '../../services/settings/purchasePricing'
import { systemApiClient } from '../../services/settings/systemApi'
import { AppText } from '../../ui/AppText'
import { PillChips } from '../../ui/choices/PillChips'
import { DetailCard } from '../../ui/detail/DetailCard'
import { DetailFooter } from '../../ui/detail/DetailFooter'
import { SmartVoiceInput } from '../../ui/inputs/SmartVoiceInput'
import { KeyboardSafeFormScreen } from '../../ui/layout/KeyboardSafeFormScreen'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { Colors, Spacing } from '../../ui/tokens'
import { acceptMarkupText, readMarkupRate } from './markup'

/**
 * Includes null, which stands for no fixed last digit.
 */
type TailDigit = PurchasePricingConfig['tailDigit']

/**
 * The chips work with string values while the rule holds a number or null, so each choice carries
 * both. The screen looks up digit to value for display and value to digit on a press.
 */
const TAIL_DIGITS: readonly {
  readonly value: string
  readonly label: string
  readonly digit: TailDigit
}[] = [
  { value: 'none', label: '无', digit: null },
  { value: '8', label: '8', digit: 8 },
  { value: '9', label: '9', digit: 9 },
]

/** How this shop makes a retail price out of what the goods cost. */
export function PricingSettingsScreen() {
  const navigation = useMainNavigation()
  // A subscription: until the user changes a field, it shows the store's newest value.
  const { markupRatePercent, tailDigit: savedDigit } = usePurchasePricingConfigStore()
  const mayEdit = usePermission('settings.pricing.edit')
  const { isUpdating, save } = useUpdatePurchasePricingSettings()
  // What the server says meanwhile must not take away what is being typed.
  const [markup = String(markupRatePercent), setMarkup] = useState<string>()
  // Undefined means not touched yet, null means that 无 was chosen. The default steps in for
  // undefined alone, so with a saved 8 a press on 无 gives null and doesn't fall back to 8.
  const [tailDigit = savedDigit, setTailDigit] = useState<TailDigit>()

  // The button is already disabled without the right; this check answers any call that comes in
  // regardless, before anything is sent.
  const submit = async () => {
    if (!mayEdit) {
      const message = '当前账号没有修改售价设置的权限，请联系管理员。'
      void showAlert({ title: '无权限', message })
      return
    }
    // The field holds text, so the rate is read from it here. Save answers true for a rule kept on
    // the device as well, so the screen closes then too; on false it stays open with the input
    // intact.
    if (await save({ markupRatePercent: readMarkupRate(markup), tailDigit })) navigation.goBack()
  }
  // acceptMarkupText is asked about each new text; when it gives null or undefined, the field
  // keeps the text it had. The line that states the rule follows the digit being chosen, not the
  // saved one.
  return (
    <KeyboardSafeFormScreen
      contentContainerStyle={styles.page}
      footer={
        <DetailFooter
          primaryAction={{
            testID: 'pricing-settings-save-btn',
            label: isUpdating ? '保存中…' : '保存设置',
            disabled: isUpdating || !mayEdit,
            onPress: () => void submit(),
          }}
        />
      }
    >
      <DetailCard title="计算规则">
        <AppText role="body" style={styles.rule}>
          {`售价 = 进价 x (1 + 加价率)，${tailDigit === null ? '四舍五入取整' : '尾数按就近取'}`}
        </AppText>
        <View style={styles.row}>
          <AppText role="body" style={styles.label}>
            加价率
          </AppText>
          <SmartVoiceInput
            autoFocus
            dense
            showIcon={false}
            inputId="pricing-settings-rate"
            voicePurposeId={PRICE_DECIMAL}
            voiceFeedbackLabel="加价率"
            keyboardType="decimal-pad"
            placeholder={String(DEFAULT_PURCHASE_MARKUP_RATE_PERCENT)}
            value={markup}
            onChangeText={(text) => setMarkup(acceptMarkupText(text) ?? markup)}
            containerStyle={styles.rate}
          />
          <AppText role="body">%</AppText>
        </View>
        <View style={styles.row}>
          <AppText role="body" style={styles.label}>
            尾数设为
          </AppText>
          <PillChips
            options={TAIL_DIGITS}
            value={TAIL_DIGITS.find(({ digit }) => digit === tailDigit)?.value}
            onChange={(value) =>
              setTailDigit(TAIL_DIGITS.find((choice) => choice.value === value)?.digit ?? null)
            }
          />
        </View>
      </DetailCard>
    </KeyboardSafeFormScreen>
  )
}

/** Without an answer of the server the rule holds on this device and waits there. False: it was refused. */
function useUpdatePurchasePricingSettings() {
  // Save uses the tenant and shop of the render that it was called from, so an answer that comes
  // late is still filed under the shop it was meant for.
  const { tenantId, shopId } = useAppSession()
  const [isUpdating, setUpdating] = useState(false)

  async function save(rule: PurchasePricingConfig): Promise<boolean> {
    // Read once with getState, because save needs the store's actions and not a subscription.
    const store = usePurchasePricingConfigStore.getState()
    // Kept offline, a rule that the server refuses could never be sent.
    const checked = updatePurchasePricingSettingsSchema.safeParse(rule)
    // Returns before isUpdating is set, so a rule that fails the check never reaches the server or
    // the store.
    if (!checked.success) {
      void showAlert({ title: '保存失败', message: '加价率应在 0 到 1000 之间。' })
      return false
    }
    setUpdating(true)
    try {
      // What the server sends back goes into the store, not what was typed.
      const saved = await systemApiClient.purchasePricing.send(checked.data)
      // The server now has a rule for this shop, so the mark left by an earlier save without an
      // answer must go.
      store.clearPendingForScope(tenantId, shopId)
      store.applyConfigForSession(tenantId, shopId, saved)
      return true
    } catch (error) {
      // A status means that the server answered, for example with 400, and refused: the store
      // stays untouched and the form open. An error without a status, or one of another kind, goes
      // on to the local save below.
      if (isApiClientError(error) && error.status !== undefined) {
        const message = error.message || '售价设置保存失败，请稍后重试。'
        void showAlert({ title: '保存失败', message })
        return false
      }
      // The checked rule takes effect on this device at once, and the mark in the next step
      // records that it has not reached the server.
      store.applyConfigForSession(tenantId, shopId, checked.data)
      store.markPendingForScope(tenantId, shopId)
      const message =
        '售价设置已保存到本机并立即生效，但未能同步到云端，请联网后重新保存以同步到其他设备。'
      void showAlert({ title: '已暂存本机', message })
      return true
    } finally {
      // Runs on each way out of the try, the returns in the catch included, so the button can't
      // stay locked after a failure.
      setUpdating(false)
    }
  }
  return { isUpdating, save }
}

const styles = StyleSheet.create({
  page: { paddingVertical: Spacing.lg },
  rule: { color: Colors.text.secondary },
  row: { flexDirection: 'row', alignItems: 'center', gap: Spacing.sm, marginTop: Spacing.lg },
  label: { flex: 1 },
  rate: { width: 120 },
})

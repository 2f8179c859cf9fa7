/*
 * Shows whether a customer is linked to the mini-program, and lets the user withdraw that or pass
 * on an invitation. The outer card decides if there is anything to show; the inner one gets its
 * data and actions from useCustomerWechatBinding. An invitation is drawn as a QR code, and the
 * drawn code is also the source of the picture that is shared.
 */
import { useRef } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import QRCode from 'react-native-qrcode-svg'
import { useErrorHandler } from '../../services/errors/useErrorHandler'
import { usePermission } from '../../services/rights/rights'
import { AppText } from '../../ui/AppText'
import { askIfSure } from '../../ui/alerts/askIfSure'
import { ActionButton } from '../../ui/business/ActionButton'
import { formatDate } from '../../ui/dates'
import { DetailCard } from '../../ui/detail/DetailCard'
import { Colors, Spacing } from '../../ui/tokens'
import { shareImageUriSafe } from './shareImageUri'
import { useCustomerWechatBinding } from './useCustomerWechatBinding'
import { useWechatMpAvailability } from './useWechatMpAvailability'

export interface CustomerWechatCardProps {
  readonly customerId: string
  readonly customerName: string
}

/** Nothing for a business without a mini-program, nor for those who may not let customers in. */
export function CustomerWechatCard(customer: CustomerWechatCardProps) {
  // Both hooks run on every render, before the condition, as React requires. The binding is asked
  // for in a component of its own, so nothing is loaded for a card that isn't shown.
  const { available } = useWechatMpAvailability()
  const canEdit = usePermission('customer.edit')
  return available && canEdit ? <BindingCard {...customer} /> : null
}

/**
 * An error doesn't hide data that was loaded before: both are shown, and the retry button comes
 * only when there is no data at all. Likewise the spinner is for the first load only. The
 * authorised state and the invitation depend on separate fields of the data, so neither excludes
 * the other.
 */
function BindingCard({ customerId, customerName }: CustomerWechatCardProps) {
  const binding = useCustomerWechatBinding(customerId)
  const { data, error, loading, revoking, reopening } = binding
  // What failed is on the card by then.
  const quietly = (change: () => Promise<void>) => change().catch(() => undefined)
  // Asks first, because the customer has to scan a code again afterwards.
  const askAndRevoke = async () => {
    const isSure = await askIfSure({
      title: '取消微信授权？',
      message: `${customerName}需重新扫码才能在小程序里看到自己的单据。`,
      answer: '取消授权',
      refusal: '返回',
    })
    // A refusal changes nothing.
    if (isSure) await quietly(binding.revokeBinding)
  }
  return (
    <DetailCard title="微信小程序">
      <View style={styles.body}>
        {loading && !data && <ActivityIndicator color={Colors.primary.main} />}
        {error && (
          <AppText role="body" accessibilityLiveRegion="polite" style={styles.error}>
            {error}
          </AppText>
        )}
        {error && !data && (
          <ActionButton variant="outline" size="small" onPress={() => void binding.reload()}>
            重试
          </ActionButton>
        )}
        {data?.isAuthorized && (
          <>
            <AppText role="body" style={styles.state}>
              {`${data.isFollowing ? '已关注，' : ''}已授权 ${data.authorizedAt ? formatDate(new Date(data.authorizedAt)) : ''}`}
            </AppText>
            <ActionButton
              variant="outline"
              size="small"
              loading={revoking}
              onPress={() => void askAndRevoke()}
            >
              取消授权
            </ActionButton>
          </>
        )}
        {data?.inviteUrl && (
          <Invitation
            url={data.inviteUrl}
            customerName={customerName}
            isReopening={reopening}
            onReopen={() => void quietly(binding.reopenBinding)}
          />
        )}
      </View>
    </DetailCard>
  )
}

interface InvitationProps {
  readonly url: string
  readonly customerName: string
  readonly isReopening: boolean
  readonly onReopen: () => void
}

/** As much of the drawn code as makes a picture of it. */
interface DrawnCode {
  /**
   * Hands over the picture through a callback, later, and not as a return value.
   */
  readonly toDataURL: (receive: (base64: string) => void) => void
}

function Invitation({ url, customerName, isReopening, onReopen }: InvitationProps) {
  // A ref and not state: the drawn code is needed only when the button is pressed, and storing it
  // should not render again.
  const code = useRef<DrawnCode | null>(null)
  const { handleErrorWithTitle } = useErrorHandler()
  // Does nothing as long as no code is drawn.
  const share = () =>
    code.current?.toDataURL((base64) => {
      const options = { title: '小程序邀请码', filenamePrefix: customerName }
      // toDataURL gives bare base64, so the data prefix is added here. The promise starts inside a
      // callback that nobody awaits, so its failure has to be caught on the spot.
      shareImageUriSafe(`data:image/png;base64,${base64}`, options).catch((error: unknown) =>
        handleErrorWithTitle(error, '分享失败', 'Share invitation'),
      )
    })
  return (
    <>
      <View accessible role="img" aria-label="小程序邀请二维码">
        <QRCode
          value={url}
          size={180}
          quietZone={8}
          getRef={(drawn: DrawnCode | null) => {
            // Null is stored too, so share can't reach a code that is gone.
            code.current = drawn
          }}
        />
      </View>
      <AppText role="label" style={styles.hint}>
        请客户用微信扫码，7 天内有效
      </AppText>
      <View style={styles.buttons}>
        <ActionButton variant="outline" size="small" onPress={share}>
          分享二维码
        </ActionButton>
        <ActionButton variant="outline" size="small" loading={isReopening} onPress={onReopen}>
          重新生成
        </ActionButton>
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  body: { alignItems: 'center', gap: Spacing.md },
  error: { color: Colors.error.main },
  state: { fontWeight: '600' },
  hint: { color: Colors.text.secondary },
  buttons: { flexDirection: 'row', gap: Spacing.sm },
})

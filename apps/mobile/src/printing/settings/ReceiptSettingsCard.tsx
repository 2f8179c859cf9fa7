import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { usePermission } from '../../services/rights/rights'
import { AppText } from '../../ui/AppText'
import { ActionButton } from '../../ui/business/ActionButton'
import { DetailCard } from '../../ui/detail/DetailCard'
import { FormTextField } from '../../ui/dialogs/fields'
import { AppSwitch } from '../../ui/inputs/AppSwitch'
import { Colors, Spacing } from '../../ui/tokens'
import { QrScanCameraSheet } from './QrScanCameraSheet'
import { QrTile } from './QrTile'
import { useReceiptSettings } from './useReceiptSettings'

const MOST_FOOTER = 500

const CODES = [
  { key: 'wechatQrPayload', label: '微信二维码' },
  { key: 'paymentQrPayload', label: '收款二维码' },
] as const

/** Below the goods of every receipt: the same in all shops of the business. */
export function ReceiptSettingsCard() {
  const canEdit = usePermission('settings.merchant.edit')
  const { settings, change, isChanged, isSaving, save } = useReceiptSettings()
  const [scanned, setScanned] = useState<(typeof CODES)[number]>()
  return (
    <DetailCard title="小票内容">
      {!canEdit && (
        <AppText role="label" style={styles.notice}>
          只有能修改商家资料的账号可以更改。
        </AppText>
      )}
      <FormTextField
        multiline
        textAlignVertical="top"
        inputStyle={styles.footer}
        label="小票底部文字"
        placeholder="地址、电话、退换说明…"
        maxLength={MOST_FOOTER}
        editable={canEdit}
        value={settings.salesReceiptFooterContact}
        onChangeText={(text) => change({ salesReceiptFooterContact: text })}
      />
      <View style={styles.switchRow}>
        <AppText role="body" style={styles.switchLabel}>
          打印商品条码
        </AppText>
        {canEdit ? (
          <AppSwitch
            label="打印商品条码"
            value={settings.showProductBarcode}
            onValueChange={(showProductBarcode) => change({ showProductBarcode })}
          />
        ) : (
          <AppText role="body">{settings.showProductBarcode ? '是' : '否'}</AppText>
        )}
      </View>
      <View style={styles.codes}>
        {CODES.map((code) => (
          <QrTile
            key={code.key}
            label={code.label}
            payload={settings[code.key]}
            canEdit={canEdit}
            onChange={(payload) => change({ [code.key]: payload })}
            onScan={() => setScanned(code)}
          />
        ))}
      </View>
      {canEdit && (
        <ActionButton
          size="medium"
          disabled={!isChanged}
          loading={isSaving}
          onPress={() => void save()}
        >
          保存小票内容
        </ActionButton>
      )}
      {scanned && (
        <QrScanCameraSheet
          title={`扫描${scanned.label}`}
          onClose={() => setScanned(undefined)}
          onScanned={(payload) => change({ [scanned.key]: payload })}
        />
      )}
    </DetailCard>
  )
}

const styles = StyleSheet.create({
  footer: { minHeight: 96, paddingTop: Spacing.lg, paddingBottom: Spacing.md },
  notice: { marginBottom: Spacing.md, color: Colors.text.secondary },
  switchRow: { minHeight: 48, flexDirection: 'row', alignItems: 'center', gap: Spacing.md },
  switchLabel: { flex: 1 },
  codes: { flexDirection: 'row', gap: Spacing.md, marginVertical: Spacing.md },
})

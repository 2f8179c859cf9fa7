import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { showAlert } from '../../platform/alert'
import { AppText } from '../../ui/AppText'
import { askIfSure } from '../../ui/alerts/askIfSure'
import { ActionButton } from '../../ui/business/ActionButton'
import { PillChips } from '../../ui/choices/PillChips'
import { DetailCard } from '../../ui/detail/DetailCard'
import { FormTextField } from '../../ui/dialogs/fields'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors, Spacing } from '../../ui/tokens'
import { ensureConnectedNow } from '../link/ensureConnected'
import type { PrintResult } from '../link/failures'
import { printQrSelfTest, printTestReceipt } from '../link/printJob'
import { triggerManualReconnect } from '../link/reconnect'
import type { PaperSize } from '../paper/templates'
import { presentPrinterFailure } from '../presentFailure'
import { getPrinterDisplayName, type SavedPrinter } from '../savedPrinter'
import { type ConnectionStatus, usePrinterStore } from '../store'
import { PaperSizePicker } from './PaperSizePicker'

interface SavedPrinterCardProps {
  readonly printer: SavedPrinter
  readonly onChooseOther: () => void
}

export function SavedPrinterCard({ printer, onChooseOther }: SavedPrinterCardProps) {
  const { settings, connectionStatus, setDefaultPrinter, setPaperSize } = usePrinterStore()
  const { paperSize } = settings
  const [isPrinting, setPrinting] = useState(false)
  const { deviceKind = 'escpos' } = printer
  const isDotMatrix = deviceKind === 'escp2'
  const name = getPrinterDisplayName(printer)

  const print = async (printPage: (paperSize: PaperSize) => Promise<PrintResult>) => {
    setPrinting(true)
    await ensureConnectedNow()
    const result = await printPage(paperSize)
    setPrinting(false)
    if (result.success) void showAlert({ title: '已发送到打印机', message: '请看打出来的纸' })
    else presentPrinterFailure(result.failure, { printerName: name })
  }
  const forget = async () => {
    const isSure = await askIfSure({ title: `不再使用「${name}」？`, answer: '移除' })
    if (isSure) setDefaultPrinter(null)
  }

  return (
    <DetailCard title="打印机">
      <View style={styles.head}>
        <AppIcon name="Printer" size={28} color={Colors.primary.main} />
        <View style={styles.words}>
          <AppText role="body" style={styles.name}>
            {name}
          </AppText>
          <AppText role="label" accessibilityLiveRegion="polite" style={styles.detail}>
            {describeLink(printer, connectionStatus)}
          </AppText>
        </View>
        {printer.connectionType === 'tcp' && connectionStatus !== 'connected' && (
          <ActionButton
            size="small"
            variant="secondary"
            disabled={isPrinting || connectionStatus === 'connecting'}
            onPress={() => void triggerManualReconnect()}
          >
            重新连接
          </ActionButton>
        )}
      </View>
      <FormTextField
        label="名称"
        placeholder={printer.deviceName}
        maxLength={30}
        value={printer.alias ?? ''}
        onChangeText={(alias) => setDefaultPrinter({ ...printer, alias })}
        containerStyle={styles.field}
      />
      <AppText role="label" style={styles.label}>
        类型
      </AppText>
      <PillChips
        options={DEVICE_KINDS}
        value={deviceKind}
        onChange={(value) => setDefaultPrinter({ ...printer, deviceKind: value })}
      />
      {!isDotMatrix && <PaperSizePicker value={paperSize} onChange={setPaperSize} />}
      <View style={styles.actions}>
        <ActionButton
          size="medium"
          loading={isPrinting}
          onPress={() => void print(printTestReceipt)}
          style={styles.action}
        >
          打印测试页
        </ActionButton>
        {!isDotMatrix && (
          <ActionButton
            size="medium"
            variant="secondary"
            disabled={isPrinting}
            onPress={() => void print(printQrSelfTest)}
            style={styles.action}
          >
            二维码自检
          </ActionButton>
        )}
      </View>
      <View style={styles.actions}>
        <ActionButton
          size="medium"
          variant="secondary"
          disabled={isPrinting}
          onPress={onChooseOther}
          style={styles.action}
        >
          更换打印机
        </ActionButton>
        <ActionButton
          size="medium"
          variant="secondary"
          disabled={isPrinting}
          onPress={() => void forget()}
          style={styles.action}
          textStyle={styles.danger}
        >
          移除
        </ActionButton>
      </View>
    </DetailCard>
  )
}

const DEVICE_KINDS = [
  { value: 'escpos', label: '热敏' },
  { value: 'escp2', label: '针式' },
] as const

const STATUS_WORDS: Readonly<Record<ConnectionStatus, string>> = {
  connected: '已连接',
  connecting: '正在连接',
  reconnecting: '正在重新连接',
  disconnected: '未连接',
}

/** Bluetooth printers are connected for each receipt: that they aren't now means nothing. */
function describeLink(printer: SavedPrinter, status: ConnectionStatus): string {
  if (printer.connectionType !== 'tcp') return '蓝牙 · 打印时自动连接'
  return `${printer.ipAddress}:${printer.port} · ${STATUS_WORDS[status]}`
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: Spacing.md },
  words: { flex: 1, minWidth: 0 },
  name: { fontWeight: '600' },
  detail: { color: Colors.text.secondary },
  field: { marginTop: Spacing.lg, marginBottom: 0 },
  label: { marginTop: Spacing.lg, marginBottom: Spacing.sm, color: Colors.text.secondary },
  actions: { flexDirection: 'row', gap: Spacing.sm, marginTop: Spacing.md },
  action: { flex: 1 },
  danger: { color: Colors.danger },
})

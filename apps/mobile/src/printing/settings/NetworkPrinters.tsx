import { IPV4_ADDRESS_FIELD, QUANTITY_INTEGER } from '@corvane/shared/recognition'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { ActionButton } from '../../ui/business/ActionButton'
import { FormTextField } from '../../ui/dialogs/fields'
import { FieldNote } from '../../ui/inputs/FieldNote'
import { Colors, Spacing } from '../../ui/tokens'
import { printerPorts } from '../link/ports'
import { isSamePrinter } from '../savedPrinter'
import { usePrinterStore } from '../store'
import { type PrinterChoiceProps, parseTypedPrinter, toTcpSavedConfig } from './devices'
import { FoundPrinterRow } from './FoundPrinterRow'
import { SearchStatus } from './SearchStatus'
import { useMdnsDiscovery } from './useMdnsDiscovery'

export function NetworkPrinters({ onChoose }: PrinterChoiceProps) {
  const canSearch = printerPorts().device.system !== 'web'
  return (
    <>
      {canSearch ? (
        <FoundNetworkPrinters onChoose={onChoose} />
      ) : (
        <AppText role="label" style={styles.hint}>
          浏览器连不到店里的打印机，请在手机上连接。这里只能使用装在本机的打印服务。
        </AppText>
      )}
      <TypedPrinter onChoose={onChoose} />
    </>
  )
}

function FoundNetworkPrinters({ onChoose }: PrinterChoiceProps) {
  const { printers, scanning, rescan } = useMdnsDiscovery()
  const inUse = usePrinterStore(({ settings }) => settings.defaultPrinter)
  return (
    <>
      {printers.map(toTcpSavedConfig).map((printer) => (
        <FoundPrinterRow
          key={`${printer.ipAddress}:${printer.port}`}
          name={printer.deviceName}
          detail={`${printer.ipAddress}:${printer.port}`}
          selected={isSamePrinter(inUse, printer)}
          onPress={() => onChoose(printer)}
        />
      ))}
      <SearchStatus
        isSearching={scanning}
        nothingFound={printers.length === 0 ? '没有找到。手机和打印机要连同一个 WiFi。' : undefined}
      />
      {!scanning && (
        <ActionButton size="medium" variant="secondary" onPress={rescan}>
          重新查找
        </ActionButton>
      )}
    </>
  )
}

/** By the address that printers print when they are switched on with the feed button held. */
function TypedPrinter({ onChoose }: PrinterChoiceProps) {
  const [address, setAddress] = useState('')
  const [port, setPort] = useState('9100')
  const [error, setError] = useState<string>()
  const use = () => {
    const typed = parseTypedPrinter(address, port)
    if (typed) onChoose(toTcpSavedConfig(typed))
    else setError('请检查地址和端口，例如 192.168.1.100 和 9100')
  }
  return (
    <View>
      <View style={styles.fields}>
        <FormTextField
          label="IP 地址"
          voicePurposeId={IPV4_ADDRESS_FIELD}
          keyboardType="decimal-pad"
          value={address}
          error={error !== undefined}
          onChangeText={setAddress}
          containerStyle={styles.address}
        />
        <FormTextField
          label="端口"
          keyboardType="number-pad"
          voicePurposeId={QUANTITY_INTEGER}
          value={port}
          onChangeText={setPort}
          containerStyle={styles.port}
        />
      </View>
      <FieldNote isError style={styles.error}>
        {error}
      </FieldNote>
      <ActionButton size="medium" disabled={address.trim() === ''} onPress={use}>
        使用这台打印机
      </ActionButton>
    </View>
  )
}

const styles = StyleSheet.create({
  hint: { color: Colors.text.secondary },
  fields: { flexDirection: 'row', gap: Spacing.sm, marginTop: Spacing.sm },
  address: { flex: 2 },
  port: { flex: 1 },
  error: { marginBottom: Spacing.sm },
})

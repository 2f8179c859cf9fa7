import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { SegmentedTabBar, type TabItem } from '../../ui/choices/SegmentedTabBar'
import { DetailCard } from '../../ui/detail/DetailCard'
import { Spacing } from '../../ui/tokens'
import { ensureConnectedNow } from '../link/ensureConnected'
import { printerPorts } from '../link/ports'
import type { ConnectionType, SavedPrinter } from '../savedPrinter'
import { usePrinterStore } from '../store'
import { BlePrinters } from './BlePrinters'
import { NetworkPrinters } from './NetworkPrinters'
import { SppPrinters } from './SppPrinters'

/** Where a printer may be found: browsers know only those that are typed in. */
export function ChoosePrinterCard({ onChosen }: { readonly onChosen: () => void }) {
  const tabs = TABS[printerPorts().device.system]
  const [tab, setTab] = useState<ConnectionType>(tabs[0]?.key ?? 'tcp')
  const choose = (printer: SavedPrinter) => {
    const { settings, setDefaultPrinter } = usePrinterStore.getState()
    // Another printer of the same kind is the likeliest.
    const deviceKind = settings.defaultPrinter?.deviceKind
    setDefaultPrinter({ ...printer, ...(deviceKind && { deviceKind }) })
    void ensureConnectedNow()
    onChosen()
  }
  const Printers = LISTS[tab]
  return (
    <DetailCard title="选择打印机">
      {tabs.length > 1 && (
        <SegmentedTabBar items={tabs} activeKey={tab} onChange={setTab} style={styles.tabs} />
      )}
      <View style={styles.list}>
        <Printers onChoose={choose} />
      </View>
    </DetailCard>
  )
}

const LISTS = { tcp: NetworkPrinters, spp: SppPrinters, ble: BlePrinters } as const

const NETWORK: TabItem<ConnectionType> = { key: 'tcp', label: '网络' }
const LOW_ENERGY: TabItem<ConnectionType> = { key: 'ble', label: '低功耗蓝牙' }

const TABS: Readonly<Record<'android' | 'ios' | 'web', readonly TabItem<ConnectionType>[]>> = {
  android: [{ key: 'spp', label: '蓝牙' }, NETWORK, LOW_ENERGY],
  ios: [{ ...LOW_ENERGY, label: '蓝牙' }, NETWORK],
  web: [NETWORK],
}

const styles = StyleSheet.create({
  tabs: { marginBottom: Spacing.md },
  list: { gap: Spacing.sm },
})

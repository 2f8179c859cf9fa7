import { useEffect } from 'react'
import { ActionButton } from '../../ui/business/ActionButton'
import { beginPrinterPairingSession } from '../link/pairing'
import { openSppBluetoothSettings } from '../link/spp'
import { isSamePrinter } from '../savedPrinter'
import { usePrinterStore } from '../store'
import { type PrinterChoiceProps, toSppSavedConfig } from './devices'
import { FoundPrinterRow } from './FoundPrinterRow'
import { PrinterConnectionTips } from './PrinterConnectionTips'
import { SearchStatus } from './SearchStatus'
import { useSppDiscovery } from './useSppDiscovery'

/** Most receipt printers are paired in the system's settings first. */
export function SppPrinters({ onChoose }: PrinterChoiceProps) {
  const { search, isLoadingBonded, isDiscovering, devices, error } = useSppDiscovery()
  const inUse = usePrinterStore(({ settings }) => settings.defaultPrinter)
  useEffect(() => (isDiscovering ? beginPrinterPairingSession() : undefined), [isDiscovering])
  return (
    <>
      <PrinterConnectionTips />
      {devices.map((device) => {
        const printer = toSppSavedConfig(device)
        return (
          <FoundPrinterRow
            key={device.address}
            name={device.name}
            detail={device.bonded ? '已配对' : '未配对'}
            selected={isSamePrinter(inUse, printer)}
            onPress={() => onChoose(printer)}
          />
        )
      })}
      <SearchStatus
        isSearching={isLoadingBonded || isDiscovering}
        error={error}
        nothingFound={devices.length === 0 ? '还没有配对过的打印机' : undefined}
      />
      <ActionButton size="medium" onPress={() => void openSppBluetoothSettings()}>
        打开系统蓝牙设置
      </ActionButton>
      <ActionButton
        size="medium"
        variant="secondary"
        disabled={isDiscovering}
        onPress={() => void search()}
      >
        搜索附近设备
      </ActionButton>
    </>
  )
}

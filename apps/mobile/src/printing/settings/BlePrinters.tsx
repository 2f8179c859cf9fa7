import { useEffect, useState } from 'react'
import { ActionButton } from '../../ui/business/ActionButton'
import { connectAndDiscoverServices } from '../link/client'
import { createPrinterFailure } from '../link/failures'
import { beginPrinterPairingSession } from '../link/pairing'
import { presentPrinterFailure } from '../presentFailure'
import { usePrinterStore } from '../store'
import { type PrinterChoiceProps, toBleSavedConfig } from './devices'
import { FoundPrinterRow } from './FoundPrinterRow'
import { PrinterConnectionTips } from './PrinterConnectionTips'
import { showIOSBluetoothPairingInstructions } from './pairingInstructions'
import { SearchStatus } from './SearchStatus'
import { type NamedPeripheral, useBleDiscovery } from './useBleDiscovery'

export function BlePrinters({ onChoose }: PrinterChoiceProps) {
  const { start, isDiscovering, peripherals, foundNone, error } = useBleDiscovery()
  const inUse = usePrinterStore(({ settings }) => settings.defaultPrinter)
  const [asked, setAsked] = useState<string>()
  const isBusy = isDiscovering || asked !== undefined
  useEffect(() => (isBusy ? beginPrinterPairingSession() : undefined), [isBusy])
  useEffect(() => {
    if (foundNone) void showIOSBluetoothPairingInstructions()
  }, [foundNone])

  /** Only the printer itself can say where it takes its data. */
  const choose = async (peripheral: NamedPeripheral) => {
    setAsked(peripheral.id)
    const answer = await connectAndDiscoverServices(peripheral.id)
    setAsked(undefined)
    if ('failure' in answer) return presentPrinterFailure(answer.failure)
    const [likeliest] = answer.candidates
    if (likeliest) onChoose(toBleSavedConfig(peripheral, likeliest))
    else presentPrinterFailure(createPrinterFailure('unsupported_characteristic'))
  }

  return (
    <>
      <PrinterConnectionTips />
      {peripherals.map((peripheral) => (
        <FoundPrinterRow
          key={peripheral.id}
          name={peripheral.name}
          detail={asked === peripheral.id ? '正在连接…' : undefined}
          selected={inUse?.connectionType === 'ble' && inUse.peripheralId === peripheral.id}
          disabled={asked !== undefined}
          onPress={() => void choose(peripheral)}
        />
      ))}
      <SearchStatus
        isSearching={isDiscovering}
        error={error}
        nothingFound={foundNone ? '没有找到打印机' : undefined}
      />
      <ActionButton size="medium" disabled={isBusy} onPress={() => void start()}>
        搜索打印机
      </ActionButton>
    </>
  )
}

import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { PageContainer } from '../../ui/containers/PageContainer'
import { KeyboardSafeFormScreen } from '../../ui/layout/KeyboardSafeFormScreen'
import { Spacing } from '../../ui/tokens'
import { usePrinterStore } from '../store'
import { ChoosePrinterCard } from './ChoosePrinterCard'
import { ReceiptSettingsCard } from './ReceiptSettingsCard'
import { SavedPrinterCard } from './SavedPrinterCard'

export function PrinterSettingsScreen() {
  const printer = usePrinterStore(({ settings }) => settings.defaultPrinter)
  const [isChoosing, setChoosing] = useState(false)
  return (
    <PageContainer>
      <KeyboardSafeFormScreen contentContainerStyle={styles.content}>
        {printer && (
          <SavedPrinterCard printer={printer} onChooseOther={() => setChoosing(!isChoosing)} />
        )}
        {(isChoosing || !printer) && <ChoosePrinterCard onChosen={() => setChoosing(false)} />}
        <ReceiptSettingsCard />
      </KeyboardSafeFormScreen>
    </PageContainer>
  )
}

const styles = StyleSheet.create({ content: { paddingVertical: Spacing.md } })

import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { SegmentedTabBar } from '../../../ui/choices/SegmentedTabBar'
import { KeyboardSafeDialog } from '../../../ui/dialogs/KeyboardSafeDialog'
import { Spacing } from '../../../ui/tokens'
import { CustomerRequestList } from './CustomerRequestList'
import { ParkedOrderList } from './ParkedOrderList'

const TABS = [
  { key: 'parked', label: '挂单' },
  { key: 'requests', label: '客户下单' },
] as const

/** Sales that wait to be finished: those that were put aside, and what customers have asked for. */
export function TakeOrderDialog({
  visible,
  onClose,
}: {
  readonly visible: boolean
  readonly onClose: () => void
}) {
  return (
    <KeyboardSafeDialog visible={visible} title="挂单和取单" onDismiss={onClose}>
      <WaitingSales onTaken={onClose} />
    </KeyboardSafeDialog>
  )
}

function WaitingSales({ onTaken }: { readonly onTaken: () => void }) {
  const [tab, setTab] = useState<(typeof TABS)[number]['key']>('parked')
  const List = tab === 'parked' ? ParkedOrderList : CustomerRequestList
  return (
    <View style={styles.body}>
      <SegmentedTabBar items={TABS} activeKey={tab} onChange={setTab} />
      <List onTaken={onTaken} />
    </View>
  )
}

const styles = StyleSheet.create({ body: { gap: Spacing.sm } })

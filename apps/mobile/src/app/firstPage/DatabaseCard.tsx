/*
 * Shows how the opening of the local database went, as a card that follows the state from
 * `useOpenings`: a spinner, a failure with a way to retry, or the recorded openings. Only the open
 * state carries a database, and it is handed down so that the records can be cleared after the
 * user has confirmed.
 */
import type { Database } from '@nozbe/watermelondb'
import { ActivityIndicator, Text, View } from 'react-native'
import { showAlert } from '../../platform/alert'
import { look } from './look'
import { clearOpenings, type Opening } from './openings'
import { Card, TextButton } from './parts'
import { useOpenings } from './useOpenings'

const SHOWN_OPENINGS = 5

export function DatabaseCard() {
  const { state, retry } = useOpenings()
  switch (state.kind) {
    case 'opening':
      return (
        <Card title="正在打开本机数据">
          <ActivityIndicator />
        </Card>
      )
    // Title and advice come from the failure itself, so this card needs no knowledge of what can
    // go wrong.
    case 'failed':
      return (
        <Card title={state.failure.title}>
          <Text style={look.quiet}>{state.failure.advice}</Text>
          <TextButton text="重试" onPress={retry} />
        </Card>
      )
    case 'open':
      return <OpenDatabase database={state.database} openings={state.openings} />
  }
}

interface OpenDatabaseProps {
  readonly database: Database
  readonly openings: readonly Opening[]
}

/**
 * The figure counts all records while the list stops at `SHOWN_OPENINGS`: with 12 openings it says
 * 12 above five rows, the first five in the order received.
 */
function OpenDatabase({ database, openings }: OpenDatabaseProps) {
  return (
    <Card title="本机数据已打开">
      <Text style={look.quiet}>
        <Text style={look.figure}>{openings.length}</Text> 条打开记录，保存在这台设备上
      </Text>
      {openings.slice(0, SHOWN_OPENINGS).map((opening) => (
        <View key={opening.id} style={look.row}>
          <Text style={look.rowText}>{opening.openedAt.toLocaleString('zh-CN')}</Text>
        </View>
      ))}
      <TextButton text="清空记录" onPress={() => askAndClear(database, openings.length)} />
    </Card>
  )
}

async function askAndClear(database: Database, count: number): Promise<void> {
  const answer = await showAlert({
    title: '清空打开记录？',
    message: `这台设备上的 ${count} 条记录会被删除，无法恢复。`,
    buttons: [
      { text: '取消', style: 'cancel' },
      { text: '清空', style: 'destructive' },
    ],
  })
  // The answer is recognised by its style, not its text, so the wording may change but the style
  // must stay unique to the clearing button. No answer at all counts as a refusal.
  if (answer?.style === 'destructive') await clearOpenings(database)
}

import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { LoadFailedView } from '../LoadFailedView'
import { LoadingView } from '../LoadingView'

export interface NoRowsProps {
  readonly isLoading: boolean
  readonly loadingText?: string | undefined
  /** Set when the rows could not be read. */
  readonly onRetry?: (() => void) | undefined
  /** For a list that was read and has none. */
  readonly children: ReactNode
}

/** What a list shows in place of its rows. */
export function NoRows({ isLoading, loadingText, onRetry, children }: NoRowsProps) {
  const others = isLoading ? <LoadingView text={loadingText} /> : children
  return <View style={styles.room}>{onRetry ? <LoadFailedView onRetry={onRetry} /> : others}</View>
}

const styles = StyleSheet.create({
  room: { minHeight: 320 },
})

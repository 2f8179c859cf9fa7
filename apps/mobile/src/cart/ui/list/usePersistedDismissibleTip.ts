/** Tips that somebody on this device has read and closed. */

import { useCallback, useEffect } from 'react'
import { create } from 'zustand'
import { createLogger } from '../../../log/logger'
import { keyValue } from '../../../platform/keyValue'

/** By storage key. Missing until the stored ones have been read. */
const useDismissedTips = create<Readonly<Record<string, readonly string[]>>>(() => ({}))

const readings = new Map<string, Promise<void>>()

/** A tip is hidden until it is known that nobody has closed it: it must not flash up. */
export function usePersistedDismissibleTip(storageKey: string, tipId: string, logLabel: string) {
  const dismissed = useDismissedTips((tips) => tips[storageKey])
  useEffect(() => {
    if (!readings.has(storageKey)) readings.set(storageKey, readDismissed(storageKey, logLabel))
  }, [storageKey, logLabel])
  const dismiss = useCallback(
    () => void keepDismissed(storageKey, tipId, logLabel),
    [storageKey, tipId, logLabel],
  )
  return { visible: dismissed !== undefined && !dismissed.includes(tipId), dismiss }
}

async function readDismissed(storageKey: string, logLabel: string): Promise<void> {
  try {
    const stored: unknown = JSON.parse((await keyValue.get(storageKey)) ?? '[]')
    const tips = Array.isArray(stored) ? stored.filter((tip) => typeof tip === 'string') : []
    useDismissedTips.setState({ [storageKey]: tips })
  } catch (error) {
    createLogger(logLabel).warn('Closed tips could not be read', error)
    useDismissedTips.setState({ [storageKey]: [] })
  }
}

async function keepDismissed(storageKey: string, tipId: string, logLabel: string): Promise<void> {
  const tips = [...(useDismissedTips.getState()[storageKey] ?? []), tipId]
  useDismissedTips.setState({ [storageKey]: tips })
  try {
    await keyValue.set(storageKey, JSON.stringify(tips))
  } catch (error) {
    createLogger(logLabel).warn('A closed tip could not be stored', error)
  }
}

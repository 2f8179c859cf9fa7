import { useCallback, useEffect, useMemo, useState } from 'react'
import { watchAppState } from '../../platform/appState'
import { startOfLocalDay } from '../dates'
import { addDays, type DatePreset, type DateRange, getDateRangeForPreset } from './datePresets'

/** The day's first moment. Changes at midnight, and when the user comes back after it. */
export function useToday(): Date {
  const [today, setToday] = useState(() => startOfLocalDay(new Date()))
  const look = useCallback(() => {
    const present = startOfLocalDay(new Date())
    setToday((known) => (known.getTime() === present.getTime() ? known : present))
  }, [])
  useEffect(() => watchAppState(look), [look])
  useEffect(() => {
    const timeLeft = addDays(today, 1).getTime() - Date.now()
    const timer = setTimeout(look, Math.max(0, timeLeft) + A_MOMENT)
    return () => clearTimeout(timer)
  }, [today, look])
  return today
}

/** The days that a preset means today. */
export function useDateRange(preset: DatePreset, customRange?: DateRange): DateRange {
  const today = useToday()
  return useMemo(
    () => getDateRangeForPreset(preset, customRange, today),
    [preset, customRange, today],
  )
}

/** Timers may come a little early. */
const A_MOMENT = 1000

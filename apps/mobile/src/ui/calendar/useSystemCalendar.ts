import { DateTimePickerAndroid } from '@react-native-community/datetimepicker'
import { useEffect } from 'react'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { startOfLocalDay } from '../dates'
import { Colors } from '../tokens'
import { boundsOf, type DayBounds } from './month'

export interface DayQuestion extends DayBounds {
  /** The day that is shown first. */
  readonly value: Date
  /** Called after `onDismiss`, with the start of the day. */
  readonly onConfirm: (day: Date) => void
  readonly onDismiss: () => void
}

/** Opens Android's own calendar, once: opened anew it would go back to its first day, whatever was touched meanwhile. */
export function useSystemCalendar(question: DayQuestion): void {
  const latest = useLatestRef(question)
  useEffect(() => {
    DateTimePickerAndroid.open({
      ...boundsOf(latest.current),
      value: latest.current.value,
      mode: 'date',
      display: 'calendar',
      positiveButton: { label: '确定', textColor: Colors.primary.main },
      negativeButton: { label: '取消', textColor: Colors.primary.main },
      onDismiss: () => latest.current.onDismiss(),
      onValueChange: (_, day) => {
        latest.current.onDismiss()
        latest.current.onConfirm(startOfLocalDay(day))
      },
    })
    return () => void DateTimePickerAndroid.dismiss('date')
  }, [latest])
}

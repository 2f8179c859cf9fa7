import { useRef } from 'react'
import { startOfLocalDay } from '../dates'
import { type DatePart, type DateTurns, turnDateWheel } from './dateWheel'

export interface DateWheelDay {
  /** The start of a local day, as is `latestDay`. */
  readonly value: Date
  /** Called when the user has turned the wheel to another day, and never otherwise. */
  readonly onChange: (day: Date) => void
  readonly latestDay: Date
}

/** Takes the columns' turns. 确定 stops all that still roll at once, before the first one's day is drawn. */
export function useDateTurns({ value, onChange, latestDay }: DateWheelDay) {
  const sinceDrawn = useRef<DateTurns>({})
  sinceDrawn.current = {}
  return (part: DatePart, picked: number) => {
    const turns = { ...sinceDrawn.current, [part]: picked }
    const day = turnDateWheel(value, turns, latestDay)
    // A column springs back from a day after the latest one, and nothing is drawn.
    if (day.getTime() === startOfLocalDay(value).getTime()) return
    sinceDrawn.current = turns
    onChange(day)
  }
}

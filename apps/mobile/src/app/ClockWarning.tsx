import { useEffect, useRef } from 'react'
import { showAlert } from '../platform/alert'
import { observeClockError } from '../services/network/serverTime'
import { formatDateTime } from '../ui/dates'

/** Nobody minds a few minutes, but hours put the sales of an evening into another day. */
const FAR_OFF = 3_600_000

/** Tells once of a clock that is wrong, and again when it was right in between. */
export function ClockWarning() {
  const wasFarOff = useRef(false)
  useEffect(() => {
    const subscription = observeClockError().subscribe((error) => {
      const isFarOff = Math.abs(error) > FAR_OFF
      if (isFarOff && !wasFarOff.current) void warn(error)
      wasFarOff.current = isFarOff
    })
    return () => subscription.unsubscribe()
  }, [])
  return null
}

function warn(error: number) {
  const now = Date.now()
  return showAlert({
    title: '设备时间不对',
    message: `这台设备的时间是 ${formatDateTime(now)}，实际是 ${formatDateTime(now - error)}。新开的单据会记到错误的时间，请在系统设置里改正。`,
  })
}

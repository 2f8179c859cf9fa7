import { useEffect, useState } from 'react'
import { beginCountdown, countdownLabel, IDLE_COUNTDOWN, tickCountdown } from './smsCountdown'

const SECONDS = 60
const TICK = 1_000

/** For the button that asks for an SMS code. It goes with its screen. */
export function useSmsCountdown(seconds: number = SECONDS) {
  const [countdown, setCountdown] = useState(IDLE_COUNTDOWN)
  /** Each start gets a timer of its own, which begins with a full second. */
  const [starts, setStarts] = useState(0)
  const isCounting = countdown.phase === 'countingDown'

  // biome-ignore lint/correctness/useExhaustiveDependencies: another start replaces the timer
  useEffect(() => {
    if (!isCounting) return
    const timer = setInterval(() => setCountdown(tickCountdown), TICK)
    return () => clearInterval(timer)
  }, [isCounting, starts])

  return {
    ...countdown,
    label: countdownLabel(countdown),
    canSend: !isCounting,
    start: () => {
      setCountdown(beginCountdown(seconds))
      setStarts((count) => count + 1)
    },
  }
}

/** How long a user waits before asking for another SMS code. */

export interface SmsCountdown {
  readonly phase: 'idle' | 'countingDown' | 'cooldown'
  /** Seconds; 0 unless it counts. */
  readonly remaining: number
}

export const IDLE_COUNTDOWN: SmsCountdown = { phase: 'idle', remaining: 0 }

export function beginCountdown(seconds: number): SmsCountdown {
  return { phase: 'countingDown', remaining: seconds }
}

/** A second later. */
export function tickCountdown({ phase, remaining }: SmsCountdown): SmsCountdown {
  if (phase !== 'countingDown') return { phase, remaining }
  return remaining <= 1 ? { phase: 'cooldown', remaining: 0 } : { phase, remaining: remaining - 1 }
}

export function countdownLabel({ phase, remaining }: SmsCountdown): string {
  if (phase === 'countingDown' && remaining > 0) return `${remaining}s`
  return phase === 'cooldown' ? '重新获取' : '获取验证码'
}

import { useEffect, useState } from 'react'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { touches } from '../taps/touches'

/** Calls back when a wheel that the user turns comes to rest, or at once when he goes on: 确定 saves what he sees. */
export function useTurning(onPick: (value: number) => void) {
  const latest = useLatestRef(onPick)
  const [turning] = useState(() => createTurning((value) => latest.current(value)))
  useEffect(() => touches.subscribe(turning.settle), [turning])
  return turning
}

function createTurning(pick: (value: number) => void) {
  // While it settles after its first drawing, the wheel may report a value that nobody chose.
  let isTouched = false
  let passed: number | undefined
  return {
    touch() {
      isTouched = true
    },
    pass({ item }: { readonly item: { readonly value: number } }) {
      if (isTouched) passed = item.value
    },
    settle() {
      const reached = passed
      passed = undefined
      if (reached !== undefined) pick(reached)
    },
  }
}

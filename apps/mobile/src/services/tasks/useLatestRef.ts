import { type RefObject, useRef } from 'react'

/** Lets long-lived listeners read the value of the latest drawing without registering anew. */
export function useLatestRef<Value>(value: Value): Readonly<RefObject<Value>> {
  const latest = useRef(value)
  latest.current = value
  return latest
}

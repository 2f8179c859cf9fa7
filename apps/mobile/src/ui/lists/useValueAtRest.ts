import { createContext, startTransition, useContext, useEffect, useState } from 'react'
import { ListRest } from './listRest'

export const ListRestContext = createContext(new ListRest())

/** The value as it was when the list last rested; undefined in a row that has come into being since. */
export function useValueAtRest<Value>(value: Value): Value | undefined {
  const rest = useContext(ListRestContext)
  const [settled, setSettled] = useState(() => (rest.isMoving ? undefined : value))
  useEffect(() => {
    if (settled === value) return
    return rest.whenAtRest(() => startTransition(() => setSettled(() => value)))
  }, [rest, settled, value])
  return settled
}

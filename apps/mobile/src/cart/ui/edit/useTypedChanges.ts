/**
 * What the fields that are typed into are about to change of the amounts of their lines. A clerk reads the total out
 * before leaving the field.
 */

import { safeAdd } from '@corvane/shared/money'
import { createContext, useContext, useLayoutEffect } from 'react'
import { create } from 'zustand'
import type { CartScene } from '../../scenes'

interface CartLineAt {
  readonly scene: CartScene
  readonly itemId: string
}

interface TypedChange extends CartLineAt {
  readonly yuan: number
}

const useTypedChanges = create<{ readonly byField: ReadonlyMap<string, TypedChange> }>(() => ({
  byField: new Map(),
}))

/** Around the fields of a line; those of a form belong to none. */
export const CartLineContext = createContext<CartLineAt | undefined>(undefined)

/** `yuan`: 0 for a field that holds what counts already. */
export function useTypedChange(field: string, yuan: number): void {
  const line = useContext(CartLineContext)
  useLayoutEffect(() => {
    if (!line || yuan === 0) return
    change((byField) => byField.set(field, { ...line, yuan }))
    return () => change((byField) => byField.delete(field))
  }, [field, line, yuan])
}

/** Of a whole cart. */
export function useTypedAmount(scene: CartScene): number {
  return useSumOfChanges((typed) => typed.scene === scene)
}

/** Of one line, without what its own field says. */
export function useTypedInCells(itemId: string, lineField: string): number {
  return useSumOfChanges((typed, field) => typed.itemId === itemId && field !== lineField)
}

function useSumOfChanges(counts: (typed: TypedChange, field: string) => boolean): number {
  return useTypedChanges(({ byField }) =>
    safeAdd(
      ...[...byField].flatMap(([field, typed]) => (counts(typed, field) ? [typed.yuan] : [])),
    ),
  )
}

function change(edit: (byField: Map<string, TypedChange>) => void): void {
  const byField = new Map(useTypedChanges.getState().byField)
  edit(byField)
  useTypedChanges.setState({ byField })
}

/**
 * What the fields that are typed into are about to change of their lines. A clerk reads the totals out before leaving
 * the field.
 */

import { toBaseQty } from '@corvane/shared/catalog'
import { safeAdd } from '@corvane/shared/money'
import { createContext, useContext, useLayoutEffect, useMemo } from 'react'
import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { toCartSceneItems } from '../../carts'
import type { CartScene } from '../../scenes'
import { type CartStats, calculateCartStats } from '../../stats'
import { useCartStore } from '../stores/cartStore'

interface CartLineAt {
  readonly scene: CartScene
  readonly itemId: string
}

interface Change {
  readonly yuan: number
  readonly pieces: number
  /** In the unit in which the line is shown. */
  readonly quantity: number
}

type TypedChange = CartLineAt & Change

interface TypedChanges {
  readonly byField: ReadonlyMap<string, TypedChange>
}

export const useTypedChanges = create<TypedChanges>(() => ({ byField: new Map() }))

/** Around the fields of a line; those of a form belong to none. */
export const CartLineContext = createContext<
  (CartLineAt & { readonly displayRatio: number | null }) | undefined
>(undefined)

/** Both are 0 for a field that holds what counts already. */
export function useTypedChange(field: string, yuan: number, quantity = 0): void {
  const line = useContext(CartLineContext)
  useLayoutEffect(() => {
    if (!line || (yuan === 0 && quantity === 0)) return
    const { displayRatio, ...at } = line
    const pieces = toBaseQty(quantity, displayRatio)
    change((byField) => byField.set(field, { ...at, yuan, pieces, quantity }))
    return () => change((byField) => byField.delete(field))
  }, [field, line, yuan, quantity])
}

/**
 * Before the line takes what was typed. Otherwise the totals count it twice until its field is drawn anew, and buttons
 * that hang on them go from under the finger.
 */
export function forgetTypedChanges({ scene, itemId }: CartLineAt): void {
  change((byField) => {
    for (const [field, typed] of byField) {
      if (typed.scene === scene && typed.itemId === itemId) byField.delete(field)
    }
  })
}

/** What a cart comes to with what is being typed. */
export function useCartTotals(scene: CartScene): CartStats {
  const cart = useCartStore(({ carts }) => carts[scene])
  const stats = useMemo(() => calculateCartStats(toCartSceneItems(cart), scene), [cart, scene])
  const typed = useSumOfChanges((line) => line.scene === scene)
  return {
    ...stats,
    totalAmount: safeAdd(stats.totalAmount, typed.yuan),
    totalQuantity: stats.totalQuantity + typed.pieces,
    displayQuantity: stats.displayQuantity + typed.quantity,
  }
}

/** Of one line, without what its own field says. */
export function useTypedInCells(itemId: string, lineField: string): Change {
  return useSumOfChanges((line, field) => line.itemId === itemId && field !== lineField)
}

function useSumOfChanges(counts: (typed: TypedChange, field: string) => boolean): Change {
  return useTypedChanges(
    useShallow(({ byField }) => {
      const counted = [...byField].flatMap(([field, typed]) =>
        counts(typed, field) ? [typed] : [],
      )
      return {
        yuan: safeAdd(...counted.map(({ yuan }) => yuan)),
        pieces: counted.reduce((sum, { pieces }) => sum + pieces, 0),
        quantity: counted.reduce((sum, { quantity }) => sum + quantity, 0),
      }
    }),
  )
}

function change(edit: (byField: Map<string, TypedChange>) => void): void {
  const byField = new Map(useTypedChanges.getState().byField)
  edit(byField)
  useTypedChanges.setState({ byField })
}

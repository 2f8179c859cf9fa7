/*
 * Passes one set of product ids to the rows of a cart list through context; without a provider
 * they get an empty set.
 */
import { createContext, type ReactNode, useContext, useMemo } from 'react'

interface CartListSession {
  /** What the chosen customer has bought before. */
  readonly tradedProductIds: ReadonlySet<string>
}

const CartListSessionContext = createContext<CartListSession>({ tradedProductIds: new Set() })

export function CartListSessionProvider({
  tradedProductIds,
  children,
}: CartListSession & { readonly children: ReactNode }) {
  // Needs a new set for each change, since one altered in place wouldn't reach the rows.
  const session = useMemo(() => ({ tradedProductIds }), [tradedProductIds])
  return <CartListSessionContext value={session}>{children}</CartListSessionContext>
}

export function useCartListSession(): CartListSession {
  return useContext(CartListSessionContext)
}

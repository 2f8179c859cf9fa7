import type { ReactNode } from 'react'

/** Devices move their focus by themselves. */
export function FocusLoop({ children }: { readonly children: ReactNode }) {
  return children
}

import type { PropsWithChildren } from 'react'

/** Phones keep the size of a screen that others cover, and with it the place of its lists. */
export function PausedBelow({ children }: PropsWithChildren) {
  return children
}

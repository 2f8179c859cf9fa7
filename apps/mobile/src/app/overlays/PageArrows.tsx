import type { ReactNode } from 'react'

export interface PageArrowsProps {
  readonly index: number
  readonly count: number
  readonly onTurn: (index: number) => void
}

/** A finger turns the pages by itself. */
export function PageArrows(_props: PageArrowsProps): ReactNode {
  return null
}

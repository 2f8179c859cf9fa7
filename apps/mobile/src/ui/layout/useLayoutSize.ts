/*
 * Merges the window's dimensions and wide-layout values into one object, renewed when either
 * changes.
 */
import { useMemo } from 'react'
import { useLayoutDimensions, useLayoutWide } from '../density/LayoutProvider'

export function useLayoutSize() {
  const dimensions = useLayoutDimensions()
  const wide = useLayoutWide()
  return useMemo(() => ({ ...dimensions, ...wide }), [dimensions, wide])
}

/**
 * Tab and screen readers follow the order of the elements, which a list that reuses its rows soon
 * mixes up. Sorts the rows around the focused one, as moving that would take its focus.
 */
export function keepReadingOrder(row: unknown): void {
  const list = row instanceof HTMLElement ? row.parentElement?.parentElement : null
  if (!list) return
  const cells = [...list.children].filter((cell) => cell instanceof HTMLElement).sort(byPlace)
  const focused = cells.findIndex((cell) => cell.contains(document.activeElement))
  const fixed = Math.max(0, focused)
  for (let at = fixed + 1; at < cells.length; at++) {
    const [previous, cell] = cells.slice(at - 1)
    if (cell && previous?.nextElementSibling !== cell) previous?.after(cell)
  }
  for (let at = fixed; at > 0; at--) {
    const [cell, next] = cells.slice(at - 1)
    if (cell && next?.previousElementSibling !== cell) next?.before(cell)
  }
}

function byPlace({ style: a }: HTMLElement, { style: b }: HTMLElement): number {
  return (
    Number.parseFloat(a.top) - Number.parseFloat(b.top) ||
    Number.parseFloat(a.left) - Number.parseFloat(b.left)
  )
}

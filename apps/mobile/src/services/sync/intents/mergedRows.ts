/** Open carts and forms hold ids in memory; they register here to follow a row that became another. */

export interface MergedRow {
  readonly table: string
  readonly localId: string
  readonly serverId: string
}

type MergedRowListener = (merged: MergedRow) => void

const listeners = new Set<MergedRowListener>()

/** The answer takes the listener out again. */
export function onMergedRow(listener: MergedRowListener): () => void {
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
  }
}

export function announceMergedRow(merged: MergedRow): void {
  for (const listener of listeners) listener(merged)
}

/** Open carts and forms hold ids in memory; they register here to follow a row that became another. */

import { createListeners } from '../../../../platform/listeners'

export interface MergedRow {
  readonly table: string
  readonly localId: string
  readonly serverId: string
}

export const { subscribe: onMergedRow, tell: announceMergedRow } =
  createListeners<[merged: MergedRow]>()

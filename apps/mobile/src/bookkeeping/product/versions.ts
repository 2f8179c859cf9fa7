/** Products, SKUs and supplier prices have one row each: their next version takes its place in it. */

import { generateId } from '@corvane/shared/catalog'
import { nextVersion } from '@corvane/shared/sync'
import type { Model } from '@nozbe/watermelondb'

interface Head extends Model {
  readonly sequence: number
  readonly eventId: string
  readonly isDeleted: boolean
}

/** What a new row starts with. */
export function firstVersion() {
  return {
    businessId: generateId(),
    sequence: 1,
    eventType: 'created',
    eventId: generateId(),
    isLatest: true,
    isDeleted: false,
  }
}

export interface VersionChange<Row> {
  readonly eventType: 'updated' | 'deleted' | 'price_updated' | 'archived'
  readonly updates?: Partial<Row> | undefined
  readonly isDeleted?: boolean | undefined
}

/** Once for each row of a batch: several changes of one row are to be merged before. */
export function prepareNextVersion<Row extends Head>(
  head: Row,
  { eventType, updates, isDeleted = head.isDeleted }: VersionChange<Row>,
): Row {
  const version = nextVersion(head)
  return head.prepareUpdate((row) => {
    Object.assign(row, updates, version, { eventType, isDeleted })
  })
}

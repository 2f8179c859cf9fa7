/*
 * Finds the builder for a projection kind; the Record type makes a kind without one a type error.
 */
import { inventoryProjectionBuilder } from '../inventoryBuilder'
import { partnerAccountProjectionBuilder } from '../partnerAccountBuilder'
import type { ProjectionBuilder, ProjectionKind } from './types'

export const PROJECTION_BUILDERS: Readonly<Record<ProjectionKind, ProjectionBuilder>> = {
  inventory: inventoryProjectionBuilder,
  partnerAccount: partnerAccountProjectionBuilder,
}

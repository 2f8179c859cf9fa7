/**
 * What the parts of the projections agree on. The engine (this folder) decides when something is computed
 * and marks it ready; the builders beside it know what the derived tables must hold.
 *
 * The engine imports the builders, so they and all that they import take only this file from here.
 */

import type { PartnerType } from '@corvane/shared/ledger'
import type { Database, Model } from '@nozbe/watermelondb'

export type ProjectionKind = 'inventory' | 'partnerAccount'

export interface ProjectionSpec {
  readonly kind: ProjectionKind
  /** The table that says for each tenant whether the projection may be read. */
  readonly table: 'inventory_projection_meta' | 'partner_account_projection_meta'
  readonly version: number
}

export interface ProjectionReadiness {
  /** False: the figures must be added up from the ledger. */
  readonly useProjectionTable: boolean
}

/** What has to be computed anew. Ids are business ids; only partners have none and go by their record's id. */
export type ProjectionHintScope =
  /** One SKU in one shop, and its product's total there. */
  | { readonly type: 'movement'; readonly shopId: string; readonly id: string }
  /** One SKU in every shop, and the totals of the product that it belongs to or is still counted for. */
  | { readonly type: 'sku'; readonly id: string }
  /** One product and all of its SKUs in every shop: it may be gone, or back again. */
  | { readonly type: 'product'; readonly id: string }
  /** One partner's account in one shop. */
  | {
      readonly type: 'partner'
      readonly shopId: string
      readonly partnerType: PartnerType
      readonly id: string
    }

/** What a changed row means for one tenant's projection of one kind. */
export interface ProjectionInvalidation {
  readonly kind: ProjectionKind
  readonly tenantId: string
  readonly scopes: readonly ProjectionHintScope[]
  readonly fullRebuild?: boolean | undefined
}

/** A row by its column names. */
export type RawRow = Readonly<Record<string, unknown>>

export interface ChangedRow {
  readonly table: string
  /** As it was stored. Missing for a new row. */
  readonly before?: RawRow | undefined
  /** Missing for a removed row. */
  readonly after?: RawRow | undefined
}

/** Computes the derived tables of one kind from its ledger. */
export interface ProjectionBuilder {
  /**
   * Reads what the rows of these scopes must hold, and answers with the operations that bring them there.
   * Called inside a database write, with at most `SCOPES_PER_PLAN` scopes. The answered function prepares
   * records and must not wait for anything: the engine puts its operations and "ready" into one batch.
   * Several scopes may concern one row; a record is prepared once. Screens watch these rows, so they change
   * through records, and a row that already holds the right figures is left alone.
   *
   * `ledgerChanges` are the rows of the ledger that changed since the balances were right. Balances that no
   * scope names are adjusted by the difference: what sells every day has too long a history to be added up
   * at each sale.
   */
  planScopes(
    database: Database,
    tenantId: string,
    scopes: readonly ProjectionHintScope[],
    ledgerChanges?: readonly ChangedRow[],
  ): Promise<PrepareOperations>

  /**
   * Replaces all rows of the tenant, outside of any write: sales go on between its steps, and the engine
   * computes their scopes anew afterwards. It may be broken off anywhere and begins from nothing. Nobody
   * reads the tables meanwhile, so it works in SQL, with new row ids: the object layer keeps old rows by id.
   */
  rebuildTenant(database: Database, tenantId: string): Promise<void>

  /** Compares all rows of the tenant with the ledger. */
  differsFromLedger(database: Database, tenantId: string): Promise<boolean>
}

export const SCOPES_PER_PLAN = 1000

export type PrepareOperations = () => readonly Model[]

/** SKUs and products that a merge of two identities gave other business ids: the old ones and the new. */
export interface SyncMutationWidenHint {
  readonly tenantId: string
  readonly skuBusinessIds?: readonly string[] | undefined
  readonly productBusinessIds?: readonly string[] | undefined
}

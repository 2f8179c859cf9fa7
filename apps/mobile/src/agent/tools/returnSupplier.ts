/** Finds the supplier to whom goods go back. Only a name that is exactly his is taken without a question. */

import type { Database } from '@nozbe/watermelondb'
import { type FoundPartner, searchPartnersByKeyword } from '../../queries/partners/search'
import type { ToolCommandOutcome } from './outcomes'
import { type CommandExecution, refuse, type SupplierSelection } from './results'

export interface ReturnSupplierPort {
  /** The goods were bought from him: they can't go back to another. */
  readonly locked: boolean
  /** At most as many as `MOST_SUPPLIERS`. */
  readonly search: (params: SupplierParams) => Promise<readonly FoundPartner[]>
}

interface SupplierParams {
  readonly name: string
}

/** A search that is full may have left out another of the same name. */
export const MOST_SUPPLIERS = 20

export async function resolvePurchaseReturnSupplier(
  { locked, search }: ReturnSupplierPort,
  params: SupplierParams,
  execution?: CommandExecution<SupplierSelection>,
): Promise<ToolCommandOutcome> {
  const isStale = () => execution?.canCommit() === false
  if (locked) return refuse('supplier_locked')
  if (isStale()) return refuse('stale_snapshot')
  const found = await search(params)
  if (isStale()) return refuse('stale_snapshot')
  const selection = execution?.selection
  if (selection) {
    const chosen = found.find(({ id }) => id === selection.id)
    return chosen ? select(chosen) : refuse('supplier_candidate_stale')
  }
  if (found.length === 0) return refuse('supplier_not_found')
  const wanted = comparable(params.name)
  const same = found.filter(({ name }) => comparable(name) === wanted)
  const [only, another] = same
  if (only && !another && found.length < MOST_SUPPLIERS) return select(only)
  const candidates = only ? same : found
  return { ok: false, decision: { kind: 'supplier', candidates } }
}

export function searchPurchaseReturnSuppliers(
  database: Database,
  tenantId: string,
  { name }: SupplierParams,
): Promise<readonly FoundPartner[]> {
  const limits = { limit: MOST_SUPPLIERS }
  return searchPartnersByKeyword(database, tenantId, 'suppliers', name, limits)
}

function select(supplier: FoundPartner): ToolCommandOutcome {
  return { ok: true, effect: { kind: 'supplierSelected', supplier } }
}

function comparable(name: string): string {
  return name.normalize('NFKC').trim().toLocaleLowerCase()
}

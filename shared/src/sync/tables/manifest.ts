/** What device and server agree on for every table they synchronise. */

import { MONEY_PREFIXES } from '../../ledger/moneyPrefixes'
import type { Permission } from '../../records/people/permissions'
import { ownValue } from '../rows/ownValue'
import { PACK_UNIT_SCHEMA_VERSION, SETTLEMENT_ALLOCATIONS_SCHEMA_VERSION } from './schemaMilestones'

/** LWW: the last writer wins; APPEND_ONLY: rows are only added; documents are chains of versions. */
export type SyncStrategy = 'LWW' | 'APPEND_ONLY' | 'DOCUMENT_EVENT_SOURCED'
/**
 * Finer than the strategy: product tables are LWW as well but have a key of their own.
 */
export type SyncPolicyKey = 'lww' | 'product_lww' | 'append_only' | 'document_event_sourced'
export type SyncConflictMode = 'standard' | 'product_identity' | 'append_only' | 'event_chain'
export type SyncQueryScope = 'tenant' | 'shop' | 'optional_shop'
export type SyncEntityType = 'product' | 'order'
/**
 * Column names in snake case; the record check compares the same keys as businessId and billNo.
 */
export type SyncEntityKeyField = 'business_id' | 'bill_no'
export type SettlementDirection = 'receipt' | 'payment'

/** A permission code, or several of which one is enough. */
export type TerminalEventPermission = Permission | readonly Permission[]

/** Tells a voided document from one in force. */
export type DocumentVoidedRule = { readonly kind: 'cancelledStatus' } | ReversedFlowVoidedRule

/** A money row is voided by a second row whose bill number says which one it takes back. */
export interface ReversedFlowVoidedRule {
  /**
   * Tells this rule apart from cancelledStatus, so the prefixes can be read only after checking
   * the kind.
   */
  readonly kind: 'reversedFlow'
  readonly reversePrefix: string
  /**
   * May be empty, when the money table has no prefix for created rows.
   */
  readonly sourcePrefixes: readonly string[]
}

/**
 * The entries are made by the builder functions further down, which fill in the fields that a kind
 * of table has in common. Optional fields are left out where they don't apply, so a reader must
 * treat absence as "no such rule" and not as an error.
 */
export interface SyncManifestEntry {
  readonly strategy: SyncStrategy
  /**
   * Has the same value as writePolicyKey in each builder below; change both together unless a
   * table is really meant to differ.
   */
  readonly executionKind: SyncPolicyKey
  readonly pullAdapterKey: 'tenant' | 'users_associated'
  readonly writePolicyKey: SyncPolicyKey
  readonly conflictMode: SyncConflictMode
  /** Position in every ordered pass over the tables: what others refer to comes first. */
  readonly syncOrder: number
  /** "shop": a pushed row must belong to the shop that the push is made for. */
  readonly pushGuardScope: 'tenant' | 'shop'
  /**
   * Independent of pushGuardScope: warehouse_locations is queried by shop, yet its pushes are
   * guarded by tenant.
   */
  readonly defaultQueryScope: SyncQueryScope
  /**
   * Either true or absent, so a test for truth is enough.
   */
  readonly pushDenied?: true
  /** When given, devices pull these fields and no others. */
  readonly mobilePullFields?: readonly string[]
  readonly mobileMinSchemaVersion?: number
  /** Rows of the same name merge into one. */
  readonly canonicalNameMerge?: true
  readonly entityType?: SyncEntityType
  /**
   * Given for products and documents only. Tables without it have no key that ties several
   * versions together.
   */
  readonly entityKeyField?: SyncEntityKeyField
  readonly documentRole?: 'header' | 'detail'
  readonly documentVoidedRule?: DocumentVoidedRule
  readonly terminalEventTypes?: readonly string[]
  /**
   * Keyed by event type. The keys should match terminalEventTypes, which is 'cancelled' for all
   * headers here; the compiler doesn't compare the two.
   */
  readonly terminalEventPermission?: Readonly<Record<string, TerminalEventPermission>>
  readonly terminalCancelIdempotent?: true
  /**
   * Set for purchase orders, sales orders and sales exchanges. The other headers, such as
   * purchase_returns, have none.
   */
  readonly linkedSettlementDirection?: SettlementDirection
  /** Rows that a cancel writes elsewhere: table, and the reference types they carry. */
  readonly cancelSideEffectReferenceTypes?: Readonly<Record<string, readonly string[]>>
  /**
   * For line tables: the table of the document and, in fkField, the field of the line that points
   * to it. sales_order_details has sales_orders and orderId.
   */
  readonly headerTable?: string
  readonly fkField?: string
  readonly requiresSortOrder?: true
}

/**
 * Shared by all document headers. Cancelling is the one event listed as ending a document.
 */
const TERMINAL_EVENT_TYPES = ['cancelled'] as const

/**
 * The numbers decide the order, not the place in this object. They leave gaps, so that 175 fits
 * between 170 and 180. A table must get a higher number than those it refers to: lines follow
 * their header, and money and stock rows follow the documents. "satisfies" checks the entries but
 * keeps the table names as literal types, which SyncTableName is made of.
 */
export const SYNC_MANIFEST = {
  tenants: tenantLww(10, {
    pushDenied: true,
    mobilePullFields: ['id', 'name', 'status', 'voiceInputEnabled', 'isDeleted', 'lastModified'],
  }),
  shops: tenantLww(20, { pushDenied: true }),
  users: tenantLww(30, {
    pullAdapterKey: 'users_associated',
    pushDenied: true,
    mobilePullFields: ['id', 'tenantId', 'name', 'status', 'isDeleted', 'lastModified'],
  }),
  roles: tenantLww(40, { pushDenied: true }),
  user_shops: tenantLww(50, { pushDenied: true }),
  warehouse_locations: dictionaryLww(60, 'shop'),
  brands: dictionaryLww(70),
  product_categories: dictionaryLww(80),
  colors: dictionaryLww(90),
  sizes: dictionaryLww(100),
  product_unit_conversions: tenantLww(110, { mobileMinSchemaVersion: PACK_UNIT_SCHEMA_VERSION }),
  member_levels: dictionaryLww(120),
  suppliers: tenantLww(130),
  customers: tenantLww(140),
  products: productLww(150),
  product_skus: productLww(160),
  product_suppliers: productLww(170),
  product_sku_suppliers: productLww(175, { mobileMinSchemaVersion: 7 }),
  purchase_orders: documentHeader(180, {
    terminalEventPermission: { cancelled: 'goods.purchase.void' },
    linkedSettlementDirection: 'payment',
    cancelSideEffectReferenceTypes: {
      stock_movements: ['purchase_cancellation'],
      payments: ['purchase_cancellation'],
      partner_ar_flows: ['purchase_cancellation'],
    },
  }),
  purchase_order_details: documentDetail(190, 'purchase_orders', 'orderId'),
  sales_orders: documentHeader(200, {
    terminalEventPermission: { cancelled: 'sales.void' },
    linkedSettlementDirection: 'receipt',
    cancelSideEffectReferenceTypes: {
      stock_movements: ['sales_cancellation'],
      receipts: ['sales_cancellation'],
      partner_ar_flows: ['sales_cancellation'],
    },
  }),
  sales_order_details: documentDetail(210, 'sales_orders', 'orderId'),
  purchase_returns: documentHeader(220, {
    terminalEventPermission: { cancelled: 'goods.purchase.void' },
    cancelSideEffectReferenceTypes: {
      stock_movements: ['purchase_return_cancellation'],
      partner_ar_flows: ['purchase_return_cancellation'],
    },
  }),
  purchase_return_details: documentDetail(230, 'purchase_returns', 'returnId'),
  sales_exchanges: documentHeader(240, {
    terminalEventPermission: { cancelled: 'sales.return' },
    linkedSettlementDirection: 'receipt',
    cancelSideEffectReferenceTypes: {
      stock_movements: ['sales_exchange_in_cancel', 'sales_exchange_out_cancel'],
      receipts: ['sales_exchange_out_cancel'],
      partner_ar_flows: ['sales_exchange_in_cancel', 'sales_exchange_out_cancel'],
    },
  }),
  sales_exchange_return_details: documentDetail(250, 'sales_exchanges', 'exchangeId'),
  sales_exchange_out_details: documentDetail(260, 'sales_exchanges', 'exchangeId'),
  inventory_checks: documentHeader(270, {
    terminalEventPermission: { cancelled: 'goods.inventory_check.void' },
    cancelSideEffectReferenceTypes: { stock_movements: ['inventory_check_cancellation'] },
  }),
  inventory_check_details: documentDetail(280, 'inventory_checks', 'checkId'),
  inventory_transfers: documentHeader(290, {
    terminalEventPermission: { cancelled: 'goods.inventory_transfer.void' },
    cancelSideEffectReferenceTypes: { stock_movements: ['inventory_transfer_cancellation'] },
  }),
  inventory_transfer_details: documentDetail(300, 'inventory_transfers', 'transferId'),
  stock_movements: shopAppendOnly(310),
  payments: shopAppendOnly(320, {
    documentVoidedRule: reversedFlow(MONEY_PREFIXES.payments),
  }),
  receipts: shopAppendOnly(330, {
    documentVoidedRule: reversedFlow(MONEY_PREFIXES.receipts),
  }),
  expenses: shopAppendOnly(340, {
    documentVoidedRule: reversedFlow(MONEY_PREFIXES.expenses),
  }),
  partner_ar_flows: shopAppendOnly(350),
  settlement_allocations: shopAppendOnly(355, {
    mobileMinSchemaVersion: SETTLEMENT_ALLOCATIONS_SCHEMA_VERSION,
  }),
  partner_wallet_flows: tenantAppendOnly(360, 'optional_shop'),
  stock_alerts: shopAppendOnly(370, { pushDenied: true }),
  operation_logs: tenantAppendOnly(380),
  customer_tags: dictionaryLww(400),
  print_templates: tenantLww(410, { pushDenied: true }),
  sales_drafts: tenantLww(415, {
    mobileMinSchemaVersion: 3,
    pushGuardScope: 'shop',
    defaultQueryScope: 'shop',
  }),
} satisfies Readonly<Record<string, SyncManifestEntry>>

/**
 * Follows from the manifest, so adding an entry there extends this type and whatever is keyed by
 * it.
 */
export type SyncTableName = keyof typeof SYNC_MANIFEST
export type DocumentHeaderTable = TableInRole<'header'>
export type DocumentLineTable = TableInRole<'detail'>

/**
 * Maps each table to its own name or to never, then joins the results: sales_orders stays for
 * 'header', brands drops out. This works only because documentHeader and documentDetail state
 * their role in the return type. A builder that returned a bare SyncManifestEntry would leave
 * documentRole optional, and its tables would vanish from the union.
 */
type TableInRole<Role> = {
  [Table in SyncTableName]: (typeof SYNC_MANIFEST)[Table] extends { readonly documentRole: Role }
    ? Table
    : never
}[SyncTableName]

/** Tables that live on the device alone. The last one is gone, but old devices may still name it. */
export const EXTRA_PUSH_DENY_TABLES: readonly string[] = [
  'sessions',
  'drafts',
  'ai_conversations',
  'ai_messages',
  'sku_inventory_balances',
  'product_inventory_balances',
  'inventory_projection_meta',
  'partner_account_balances',
  'partner_account_projection_meta',
  'customer_order_completions',
]

/**
 * Looks at own keys only, so inherited names such as 'constructor' are not taken for tables.
 */
export function isSyncTable(table: string): table is SyncTableName {
  return Object.hasOwn(SYNC_MANIFEST, table)
}

/** Throws for a table that is not synchronised. */
export function getSyncManifestEntry(table: string): SyncManifestEntry {
  // The type argument widens the entry to the interface, so callers can read optional fields
  // whichever builder made it.
  const entry = ownValue<SyncManifestEntry>(SYNC_MANIFEST, table)
  if (!entry) throw new Error(`[sync] Unknown manifest table: ${table}`)
  return entry
}

export const getSyncTableCapability = getSyncManifestEntry

/**
 * Returns a new array on each call, lowest syncOrder first: tenants (10) leads and sales_drafts
 * (415) ends it.
 */
export function getOrderedSyncManifestTables(): string[] {
  // The filter removes nothing; it narrows the plain strings of Object.keys to table names, so
  // that the sort may index the manifest.
  return Object.keys(SYNC_MANIFEST)
    .filter(isSyncTable)
    .sort((a, b) => SYNC_MANIFEST[a].syncOrder - SYNC_MANIFEST[b].syncOrder)
}

function reversedFlow({ create, cancel }: MoneyPrefixes): ReversedFlowVoidedRule {
  // Without a create prefix the cancel prefix is left out as well, and the list is empty.
  // Otherwise both count as sources, with the cancel prefix first.
  const sourcePrefixes = create ? [cancel, create] : []
  return { kind: 'reversedFlow', reversePrefix: cancel, sourcePrefixes }
}

type MoneyPrefixes = (typeof MONEY_PREFIXES)[keyof typeof MONEY_PREFIXES]

/**
 * Names the fields that a builder lets its caller set. Anything else is a compile error, so a
 * product table can't be given pushDenied by accident.
 */
type Settings<Field extends keyof SyncManifestEntry> = Partial<Pick<SyncManifestEntry, Field>>

/**
 * The base for tables where the last writer wins. The settings are spread last and therefore
 * replace the defaults: sales_drafts turns both scopes from 'tenant' to 'shop' this way.
 */
function tenantLww(
  syncOrder: number,
  settings: Settings<
    | 'pullAdapterKey'
    | 'pushGuardScope'
    | 'defaultQueryScope'
    | 'pushDenied'
    | 'mobilePullFields'
    | 'mobileMinSchemaVersion'
    | 'canonicalNameMerge'
  > = {},
): SyncManifestEntry {
  return {
    strategy: 'LWW',
    executionKind: 'lww',
    pullAdapterKey: 'tenant',
    writePolicyKey: 'lww',
    conflictMode: 'standard',
    syncOrder,
    pushGuardScope: 'tenant',
    defaultQueryScope: 'tenant',
    ...settings,
  }
}

/**
 * For lists of named things such as brands, colours and sizes, where two rows of the same name are
 * to become one.
 */
function dictionaryLww(
  syncOrder: number,
  defaultQueryScope: SyncQueryScope = 'tenant',
): SyncManifestEntry {
  return tenantLww(syncOrder, { canonicalNameMerge: true, defaultQueryScope })
}

/**
 * Still LWW, but with its own write policy and conflict mode, and with business_id as the key that
 * the versions of one product share.
 */
function productLww(
  syncOrder: number,
  settings: Settings<'mobileMinSchemaVersion'> = {},
): SyncManifestEntry {
  return {
    strategy: 'LWW',
    executionKind: 'product_lww',
    pullAdapterKey: 'tenant',
    writePolicyKey: 'product_lww',
    conflictMode: 'product_identity',
    syncOrder,
    pushGuardScope: 'tenant',
    defaultQueryScope: 'tenant',
    entityType: 'product',
    entityKeyField: 'business_id',
    ...settings,
  }
}

function shopAppendOnly(
  syncOrder: number,
  settings: Settings<'documentVoidedRule' | 'mobileMinSchemaVersion' | 'pushDenied'> = {},
): SyncManifestEntry {
  // The order of the spreads matters: the guard must come after the tenant defaults, which would
  // otherwise set it back to 'tenant'.
  return {
    ...tenantAppendOnly(syncOrder, 'shop'),
    pushGuardScope: 'shop',
    ...settings,
  }
}

/**
 * The scope affects queries alone; the push guard stays 'tenant', as for partner_wallet_flows with
 * its 'optional_shop'.
 */
function tenantAppendOnly(
  syncOrder: number,
  defaultQueryScope: SyncQueryScope = 'tenant',
): SyncManifestEntry {
  return {
    strategy: 'APPEND_ONLY',
    executionKind: 'append_only',
    pullAdapterKey: 'tenant',
    writePolicyKey: 'append_only',
    conflictMode: 'append_only',
    syncOrder,
    pushGuardScope: 'tenant',
    defaultQueryScope,
  }
}

/**
 * Required makes the compiler insist on a cancel permission and on the list of side effects, so a
 * new kind of document can't be declared without deciding both. The settlement direction may be
 * left out.
 */
function documentHeader(
  syncOrder: number,
  settings: Required<Settings<'terminalEventPermission' | 'cancelSideEffectReferenceTypes'>> &
    Settings<'linkedSettlementDirection'>,
): SyncManifestEntry & { readonly documentRole: 'header' } {
  return {
    ...documentVersion(syncOrder),
    documentRole: 'header',
    documentVoidedRule: { kind: 'cancelledStatus' },
    terminalEventTypes: TERMINAL_EVENT_TYPES,
    terminalCancelIdempotent: true,
    ...settings,
  }
}

/**
 * Lines get no terminal events or permissions of their own; those are declared on the header. Two
 * line tables may share one header, as the returned and the outgoing lines of sales_exchanges do
 * through exchangeId.
 */
function documentDetail(
  syncOrder: number,
  headerTable: string,
  fkField: string,
): SyncManifestEntry & { readonly documentRole: 'detail' } {
  return {
    ...documentVersion(syncOrder),
    documentRole: 'detail',
    headerTable,
    fkField,
    requiresSortOrder: true,
  }
}

/**
 * What headers and lines have in common. It sets no role, so an entry made with it directly would
 * belong to neither DocumentHeaderTable nor DocumentLineTable.
 */
function documentVersion(syncOrder: number): SyncManifestEntry {
  return {
    strategy: 'DOCUMENT_EVENT_SOURCED',
    executionKind: 'document_event_sourced',
    pullAdapterKey: 'tenant',
    writePolicyKey: 'document_event_sourced',
    conflictMode: 'event_chain',
    syncOrder,
    pushGuardScope: 'shop',
    defaultQueryScope: 'shop',
    entityType: 'order',
    entityKeyField: 'bill_no',
  }
}

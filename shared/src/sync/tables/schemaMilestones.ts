/** Versions of the local database at which synchronised data changed its shape. */

export const MOBILE_DB_SCHEMA_VERSION = 20

/** Catalogue prices may be empty: a stored price of 0 became no price. */
export const NULLABLE_CATALOG_PRICE_SCHEMA_VERSION = 10

/** The last version with the free-text product units; pack units replace them. */
export const LEGACY_UNITS_SCHEMA_VERSION = 10

export const PACK_UNIT_SCHEMA_VERSION = 11

/** Stock movements and document lines carry the total cost. */
export const TOTAL_COST_DETAIL_SCHEMA_VERSION = 12

export const SUPPLIER_PACK_PRICE_SCHEMA_VERSION = 13

export const SETTLEMENT_ALLOCATIONS_SCHEMA_VERSION = 16

/** Catalogue and supplier prices are per piece, whatever the pack. */
export const PIECE_PRICE_SCHEMA_VERSION = 17

/** The product aggregate keeps one head row for each business id. */
export const PRODUCT_LWW_COLLAPSE_SCHEMA_VERSION = 19

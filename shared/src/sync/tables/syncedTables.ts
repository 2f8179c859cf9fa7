/** The tables that devices and server share: the device keeps them under these names, the server too. */

import { CATALOGUE_TABLES } from './catalogue'
import { DOCUMENT_TABLES } from './documentTables'
import { LEDGER_TABLES } from './ledgers'
import { ORGANISATION_TABLES } from './organisation'
import { PARTNER_TABLES } from './partners'

export const SYNCED_TABLES = {
  ...ORGANISATION_TABLES,
  ...CATALOGUE_TABLES,
  ...PARTNER_TABLES,
  ...DOCUMENT_TABLES,
  ...LEDGER_TABLES,
}

export type SyncedTable = keyof typeof SYNCED_TABLES

/** What a partner's page shows, read anew whenever something of it changes. */

import type { Database } from '@nozbe/watermelondb'
import { useState } from 'react'
import { switchMap } from 'rxjs'
import { useDatabase } from '../../database/DatabaseProvider'
import { observeTables } from '../../database/objectLayer/liveQueries'
import type { TableName } from '../../database/schema/tables'
import { useObservable } from '../../queries/useObservable'
import { type PartnerGoods, type PartnerGoodsRequest, readPartnerGoods } from './goods'
import {
  type PartnerStatement,
  type PartnerStatementRequest,
  readPartnerStatement,
} from './statement'

export interface LocalAnswer<Data> {
  /** Undefined until what was asked is there: figures of another time would be taken for those of this one. */
  readonly data: Data | undefined
  readonly failed: boolean
  readonly retry: () => void
}

const QUIET_MS = 300

const DOCUMENT_TABLES = {
  customer: ['sales_orders', 'sales_exchanges'],
  supplier: ['purchase_orders', 'purchase_returns'],
} as const satisfies Record<string, readonly TableName[]>

const MONEY_TABLES: readonly TableName[] = [
  'partner_ar_flows',
  'partner_wallet_flows',
  'receipts',
  'payments',
]

export function usePartnerStatement(
  request: PartnerStatementRequest,
): LocalAnswer<PartnerStatement> {
  const tables = [...DOCUMENT_TABLES[request.partnerType], ...MONEY_TABLES]
  return useLiveRead(readPartnerStatement, request, tables)
}

export function usePartnerGoods(request: PartnerGoodsRequest): LocalAnswer<PartnerGoods> {
  return useLiveRead(readPartnerGoods, request, DOCUMENT_TABLES[request.partnerType])
}

function useLiveRead<Request extends PartnerGoodsRequest, Data>(
  read: (database: Database, request: Request) => Promise<Data>,
  request: Request,
  tables: readonly TableName[],
): LocalAnswer<Data> {
  const database = useDatabase()
  const [attempt, setAttempt] = useState(0)
  const { tenantId, shopId, partnerType, partnerId, range, soldBy } = request
  const { value, loading, error } = useObservable<Data | undefined>(
    () => observeTables(database, tables, QUIET_MS).pipe(switchMap(() => read(database, request))),
    [
      database,
      tenantId,
      shopId,
      partnerType,
      partnerId,
      range.startDate.getTime(),
      range.endDate.getTime(),
      soldBy,
      attempt,
    ],
    undefined,
  )
  return {
    data: loading || error ? undefined : value,
    failed: error !== undefined,
    retry: () => setAttempt(attempt + 1),
  }
}

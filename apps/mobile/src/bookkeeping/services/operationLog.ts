/** Who changed which record of the shop, for its owner to look up. */

import type { Database } from '@nozbe/watermelondb'
import { type OperationLog, recordsOf } from '../../database/models'
import { setFields } from '../../database/recordClass'

export interface OperationLogInput {
  readonly userId: string
  readonly tenantId: string
  readonly operationType: 'create' | 'update' | 'delete'
  readonly module: string
  readonly action: string
  readonly resourceType: string
  readonly resourceId: string
  /** What was different before, where somebody has to be able to check it. */
  readonly changes?: object | undefined
}

export interface OperationLogService {
  prepareLogOp(input: OperationLogInput): OperationLog
}

export function createOperationLogService(database: Database): OperationLogService {
  return {
    prepareLogOp({ changes, ...operation }) {
      return recordsOf(database, 'operation_logs').prepareCreate((row) => {
        const operatedAt = new Date()
        const stored = changes && JSON.stringify(changes)
        setFields(row, operation, { changes: stored, operatedAt, isDeleted: false })
      })
    },
  }
}

import { openNodeSqlite } from '../../platform/sqlite/nodeSqlite'
import { bootstrapDatabase } from '../bootstrap'

/** As the application opens its database, without its services. */
export function openShop(path: string) {
  return bootstrapDatabase({
    openSqlite: () => openNodeSqlite(path),
    keyValue: { removeMany: async () => {} },
    registerServices: () => {},
    log: { info: () => {}, warn: console.warn, error: console.error },
  })
}

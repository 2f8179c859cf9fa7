/**
 * How tables are declared, for devices and server alike. Money is in yuan, prices are per piece. A `time`
 * is stored in milliseconds. An optional column may hold null.
 */
export type Column = `${ColumnKind}${'' | ' optional'}${'' | ' indexed'}`
export type ColumnKind = 'text' | 'number' | 'boolean' | 'time'
export type Columns = Readonly<Record<string, Column>>
export type Tables = Readonly<Record<string, Columns>>

export function isTime(column: Column): boolean {
  return column.startsWith('time')
}

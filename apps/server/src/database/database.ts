export type SqlValue = string | number | boolean | null

/** Takes statements in PostgreSQL's dialect: the database itself, or one transaction on it. */
export interface Sql {
  /** One statement; `values` stand for $1, $2 … JSON and times are given as text. */
  query<Row>(statement: string, values?: readonly SqlValue[]): Promise<readonly Row[]>
  /** One or more statements that take no values. */
  execute(statements: string): Promise<void>
}

export interface Database extends Sql {
  /**
   * Keeps all that `work` writes, or nothing if any of it fails. `work` must use the `Sql` it is
   * given: the embedded database has one connection, and the transaction holds it. If it writes nothing but what the
   * devices of one tenant may, that tenant is named, and the others read meanwhile.
   */
  transaction<Result>(work: (sql: Sql) => Promise<Result>, tenantId?: string): Promise<Result>
  /** For questions about that tenant, or without one about what no device may write. */
  reads(tenantId?: string): Sql
  /** Reaches every server on this database that listens at the moment, this one too. */
  announce(message: string): Promise<void>
  listen(hear: (message: string) => void): void
  /** For how many milliseconds a statement may have to wait for others, where all share one connection. */
  readonly patience?: number
  /** Lets running transactions end first. */
  close(): Promise<void>
}

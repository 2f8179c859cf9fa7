/**
 * What a detail screen shows of a record, as a plain copy. The object layer changes its records in place, so
 * that views which compare by identity would miss a change.
 */

export interface RecordSnapshotDefinition<Row, Field extends keyof Row> {
  /** Other columns may change without the screen being drawn again. */
  readonly observeColumns: readonly string[]
  readonly fromRecord: (record: Row) => Readonly<Pick<Row, Field>>
}

/** Each field with the column that feeds it; undefined for one that never changes. */
type ColumnMap<Field extends PropertyKey> = Readonly<Record<Field, string | undefined>>

/** In two steps, since only the first type is written out: `defineRecordSnapshot<Row>()({ … })`. */
export function defineRecordSnapshot<Row extends object>(): <Field extends keyof Row>(
  columns: ColumnMap<Field>,
) => RecordSnapshotDefinition<Row, Field>
export function defineRecordSnapshot() {
  return (columns: ColumnMap<string>): RecordSnapshotDefinition<object, never> => ({
    observeColumns: Object.values(columns).filter((column) => column !== undefined),
    fromRecord: (record) =>
      Object.fromEntries(Object.keys(columns).map((field) => [field, Reflect.get(record, field)])),
  })
}

/** The earlier one when both say the same. */
export function retainEqualSnapshot<Snapshot extends object>(
  previous: Snapshot | undefined,
  next: Snapshot | undefined,
): Snapshot | undefined {
  return previous && next && saySame(previous, next) ? previous : next
}

function saySame(previous: object, next: object): boolean {
  const fields = Object.entries(next)
  return (
    fields.length === Object.keys(previous).length &&
    fields.every(
      ([field, value]) =>
        Object.hasOwn(previous, field) && isSameValue(Reflect.get(previous, field), value),
    )
  )
}

function isSameValue(a: unknown, b: unknown): boolean {
  return a instanceof Date && b instanceof Date
    ? Object.is(a.getTime(), b.getTime())
    : Object.is(a, b)
}

const INT8 = 20
const DATE = 1082

/**
 * The column types that the two database libraries would read differently, by PostgreSQL's number
 * for each: counts and sums of cents are numbers, a calendar day stays text without a time zone.
 */
export const columnParsers: Readonly<Record<number, (text: string) => unknown>> = {
  [INT8]: readWholeNumber,
  [DATE]: (text) => text,
}

function readWholeNumber(text: string): number {
  const value = Number(text)
  if (!Number.isSafeInteger(value)) throw new RangeError(`${text} is too large to be exact`)
  return value
}

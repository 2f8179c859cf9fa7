/** A report can't be right: a figure is missing. */
export class ReportDataError extends Error {
  override readonly name = 'ReportDataError'
}

/** The catalogue couldn't be asked which products the lines of a paper slip mean. */
export class PurchaseOcrCatalogQueryError extends Error {
  override readonly name = 'PurchaseOcrCatalogQueryError'
}

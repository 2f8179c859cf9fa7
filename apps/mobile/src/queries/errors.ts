/** A report can't be right: a figure is missing, or a document disagrees with its lines. */
export class ReportDataError extends Error {
  override readonly name = 'ReportDataError'
  /** Of the documents to put right. */
  readonly billNos: readonly string[]

  constructor(message: string, billNos: readonly string[] = []) {
    super(message)
    this.billNos = billNos
  }
}

/** The catalogue couldn't be asked which products the lines of a paper slip mean. */
export class PurchaseOcrCatalogQueryError extends Error {
  override readonly name = 'PurchaseOcrCatalogQueryError'
}

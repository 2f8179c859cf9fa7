const STRETCH_BYTES = 32_768
/** SQLite reads several tables and their indexes at once. */
const STRETCHES = 8

/** A part of a file that lies ready. An empty one marks the end of a page that was read by itself. */
interface Stretch {
  fileId: number
  start: number
  end: number
  readonly bytes: Uint8Array
}

/** Answers whether the file had as many bytes. */
type FillFromFile = (fileId: number, bytes: Uint8Array, offset: number) => boolean

/**
 * The pages that SQLite will ask for next. It goes through a database page by page, and to a browser each is a
 * call of its own, which takes nearly as long as SQLite's work on the page. So a read shortly behind another one
 * brings those along that follow it.
 */
export class ReadAhead {
  /** The last used comes first. */
  readonly #stretches: Stretch[] = Array.from({ length: STRETCHES }, () => ({
    fileId: Number.NaN,
    start: 0,
    end: 0,
    bytes: new Uint8Array(STRETCH_BYTES),
  }))
  readonly #fill: FillFromFile

  constructor(fill: FillFromFile) {
    this.#fill = fill
  }

  /** False for a page that has to be read by itself. */
  read(fileId: number, page: Uint8Array, offset: number): boolean {
    const end = offset + page.length
    const near = this.#stretches.findIndex(
      (stretch) =>
        stretch.fileId === fileId &&
        stretch.start <= offset &&
        offset < stretch.end + STRETCH_BYTES,
    )
    // Without one the last is taken, which has not been used for longest.
    const [stretch] = this.#stretches.splice(near, 1)
    if (!stretch) return false
    this.#stretches.unshift(stretch)
    if (near < 0) {
      Object.assign(stretch, { fileId, start: end, end })
      return false
    }
    if (end > stretch.end) {
      const isFilled = this.#fill(fileId, stretch.bytes, offset)
      Object.assign(stretch, { start: offset, end: isFilled ? offset + STRETCH_BYTES : offset })
      if (end > stretch.end) return false
    }
    page.set(stretch.bytes.subarray(offset - stretch.start, end - stretch.start))
    return true
  }

  /** Has to be called before the file changes. */
  forget(fileId: number): void {
    for (const stretch of this.#stretches) {
      if (stretch.fileId === fileId) stretch.fileId = Number.NaN
    }
  }
}

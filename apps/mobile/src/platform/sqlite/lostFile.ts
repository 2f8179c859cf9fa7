/** What becomes of a page whose database has lost its file. */
export interface LostFile {
  /** The user is asked before they close or reload the page. */
  readonly holdPage: () => void
  /** Opens the application anew, with an empty database. */
  readonly openAnew: () => void
}

/** Users can delete a browser's files under the open application, but not a device's. The answer ends the watch. */
export function watchDatabaseFile(_onLost: (file: LostFile) => void): () => void {
  return () => {}
}

import { createContext } from 'react'
import type { DocumentListBrowseEntry } from './pageWindow'

/** Remembers the lists of the document centre while it is open. */
export interface DocumentListBrowseSession {
  /** The same one for the same list, query and keyword. */
  readonly entry: (scope: string, queryKey: string, keyword: string) => DocumentListBrowseEntry
}

/** Lists elsewhere begin at their top each time. */
export const DocumentListBrowseContext = createContext<DocumentListBrowseSession | undefined>(
  undefined,
)

/*
 * Binds the list preferences to the platform's key-value storage, once for all importers.
 */
import { keyValue } from '../../platform/keyValue'
import { createDocumentListPrefsStore } from './listPrefs'

export const useDocumentListPrefsStore = createDocumentListPrefsStore(keyValue)

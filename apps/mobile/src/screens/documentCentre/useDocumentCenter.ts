/*
 * Joins session, permissions, filters, preferences and selection into the one object that the
 * document centre draws from. Permissions decide which tabs exist, and the tab in force decides
 * which order filters are used. A pressed row is offered two ways, into the selection beside the
 * list or to a screen of its own, together with the layout that tells them apart. The memory of
 * places in the lists lasts as long as tenant, shop and user stay the same.
 */
import { useCallback, useMemo, useState } from 'react'
import { createLogger } from '../../log/logger'
import { useOrderFilters } from '../../screenData/filters/useListFilters'
import type { DocumentListBrowseSession } from '../../screenData/lists/browseContext'
import type { DocumentListBrowseEntry } from '../../screenData/lists/pageWindow'
import { useIsDeviceOffline } from '../../services/offline/useIsDeviceOffline'
import { usePermissionCheck } from '../../services/rights/rights'
import { useAppSession } from '../../services/session/useAppSession'
import { useSyncActions } from '../../services/sync/requests/syncStore'
import { waitAtMost } from '../../services/tasks/waitAtMost'
import { showToast } from '../../services/toastStore'
import { openMasterDetailItem, useLayoutWide, useMasterDetailSelection } from '../../ui/layout'
import { navigate } from '../../ui/navigation/navigationRef'
import { useRouteParams } from '../../ui/navigation/useMainNavigation'
import { type DocumentTab, documentTypeLabel, permittedDocumentCategories } from './categories'
import {
  documentCenterSelectionKey,
  documentDetailTarget,
  isDocumentCenterRowSelected,
  type ListedDocument,
  type PressedDocument,
  selectionFromDocumentListItem,
} from './selection'
import { useDocumentListPrefsStore } from './useDocumentListPrefs'

/**
 * Limits how long the refresh indicator waits; the sync request isn't cancelled when this time is
 * over.
 */
const LONGEST_REFRESH_MS = 10_000

const logger = createLogger('DocumentCenter')

/** Which documents the user looks at, and where in them. */
export function useDocumentCenter() {
  // The route's tab only seeds the state below: a later change of the parameter doesn't move a
  // screen that is already mounted.
  const { initialTab = 'all' } = useRouteParams('DocumentCenter') ?? {}
  const { tenantId, shopId, userId } = useAppSession()
  const { permissions } = usePermissionCheck()
  const { isWideLayout } = useLayoutWide()
  const permitted = useMemo(() => permittedDocumentCategories(permissions), [permissions])
  const categories = useMemo(
    () => [
      { id: 'all', label: documentTypeLabel('all') } as const,
      ...permitted.map(({ id, name }) => ({ id, label: name })),
    ],
    [permitted],
  )
  // Keeps what was asked for, not what is shown. Asked for 'purchase' without the right to it, the
  // user gets 'all'; once the permissions include it, the same state gives 'purchase'.
  const [asked, setTab] = useState<DocumentTab>(initialTab)
  // Somebody may count goods and yet not see past counts.
  const tab = categories.some(({ id }) => id === asked) ? asked : 'all'
  const [searchQuery, setSearchQuery] = useState('')
  const [isFilterOpen, setFilterOpen] = useState(false)
  const { hideVoidedDocs, hasHydrated, setHideVoidedDocs } = useDocumentListPrefsStore()
  const { selection, selectionKey, setSelection } = useMasterDetailSelection({
    getKey: documentCenterSelectionKey,
  })
  // One string compares by value, so the session below is made anew when any of the three parts
  // changes and not on other renders.
  const scopeKey = [tenantId, shopId, userId].join('/')
  // biome-ignore lint/correctness/useExhaustiveDependencies: another shop has lists of its own
  const browseSession = useMemo(createBrowseSession, [scopeKey])

  const handleItemPress = useCallback(
    (item: PressedDocument & ListedDocument) => {
      // A row may come without a type of its own; then the tab tells it. On the tab 'all' such a
      // row stays 'all'.
      const documentType = item.documentType ?? tab
      openMasterDetailItem({
        isWideLayout,
        item,
        // Passed as a function, so the selection needn't be built unless it is asked for.
        toSelection: () => selectionFromDocumentListItem(documentType, item),
        setSelection,
        navigate: () => {
          // This is false for 'all', which names no kind of document to open, and nothing is
          // opened then.
          const target = documentType !== 'all' && documentDetailTarget(documentType, item)
          if (target) navigate(...target)
        },
      })
    },
    [tab, isWideLayout, setSelection],
  )
  return {
    tab,
    selectTab: (id: string) => {
      // The id comes as a plain string. Looking it up gives it its narrow type and ignores tabs
      // that the user doesn't have.
      const category = categories.find((other) => other.id === id)
      if (category) setTab(category.id)
    },
    categories,
    hasAnyDocAccess: permitted.length > 0,
    isWideLayout,
    tenantId,
    shopId,
    searchQuery,
    setSearchQuery,
    isFilterOpen,
    toggleFilter: () => setFilterOpen(!isFilterOpen),
    ...useOrderFilters(tab),
    hideVoided: hideVoidedDocs,
    setHideVoided: setHideVoidedDocs,
    arePrefsKnown: hasHydrated,
    selection,
    selectionKey,
    scopeKey,
    browseSession,
    handleItemPress,
    isRowSelected: useCallback(
      (row: ListedDocument) => isDocumentCenterRowSelected(selection, row),
      [selection],
    ),
    ...useRefresh(),
  }
}

/** Lists follow the database by themselves: only what other devices did is asked for. */
function useRefresh() {
  const isOffline = useIsDeviceOffline()
  const { requestSync } = useSyncActions()
  const [refreshing, setRefreshing] = useState(false)
  const handleRefresh = useCallback(async () => {
    if (isOffline) {
      showToast('当前离线')
      return
    }
    setRefreshing(true)
    // The failure is caught before the wait, so a sync that rejects is logged and the indicator is
    // still switched off afterwards.
    const synced = requestSync('document_center_refresh').catch((error) =>
      logger.warn('Not refreshed', error),
    )
    await waitAtMost(LONGEST_REFRESH_MS, synced)
    setRefreshing(false)
  }, [isOffline, requestSync])
  // The wrapper drops the promise, so callers get a handler that returns nothing.
  return { refreshing, handleRefresh: () => void handleRefresh() }
}

function createBrowseSession(): DocumentListBrowseSession {
  const entries = new Map<string, DocumentListBrowseEntry>()
  return {
    entry: (scope, queryKey, keyword) => {
      // As JSON the parts can't run into each other: ['a', 'b/c'] and ['a/b', 'c'] would be the
      // same text if they were joined with a slash.
      const key = JSON.stringify([scope, queryKey, keyword])
      // The same three parts give the same object each time, so what a list writes into its entry,
      // such as its anchor, is there when the list opens again.
      const entry = entries.get(key) ?? { queryKey }
      entries.set(key, entry)
      return entry
    },
  }
}

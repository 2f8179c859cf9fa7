/*
 * Lays out the document centre, from the choice of category to the list, its search and filters,
 * and the detail pane. useDocumentCenter is called once at the top, and its result is handed down
 * as center, so the parts below share one tab, one set of filters and one selection. A wide layout
 * puts the categories in a bar above a split of list and detail; a narrow one puts them in a
 * sidebar next to the list and has no detail pane. The filter form opens in the footer or, on a
 * low window, on a page of its own.
 */
import { DOCUMENT_CENTER_SEARCH } from '@corvane/shared/recognition'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import { DocumentListBrowseContext } from '../../screenData/lists/browseContext'
import { UnfinishedPullNotice } from '../../screenData/UnfinishedPullNotice'
import { CategoryFilterBar } from '../../ui/choices/CategoryFilterBar'
import { CategorySidebar } from '../../ui/choices/CategorySidebar'
import { PageContainer } from '../../ui/containers/PageContainer'
import { EntryFrame } from '../../ui/entry/EntryFrame'
import { FilterTriggerButton } from '../../ui/filters/FilterTriggerButton'
import { SearchFilterToolbar } from '../../ui/filters/SearchFilterToolbar'
import { SearchInput } from '../../ui/inputs/SearchInput'
import { MasterDetailSplit } from '../../ui/layout'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { NoAccessState } from '../../ui/permissions/NoAccessState'
import { Spacing } from '../../ui/tokens'
import { ActiveFilterTags } from './ActiveFilterTags'
import { AllDocuments } from './AllDocuments'
import { DOC_SEARCH_HINTS, documentTypeLabel } from './categories'
import { DocumentCenterDetailPane } from './DocumentCenterDetailPane'
import { DocumentFilterForm } from './DocumentFilterForm'
import { DOCUMENT_TABS } from './tabs'
import { useDocumentCenter } from './useDocumentCenter'

/** Finds and opens any document of the shop. */
export function DocumentCenterScreen() {
  const navigation = useMainNavigation()
  const center = useDocumentCenter()
  const { tab, categories, selectTab, isWideLayout, selection, selectionKey } = center
  // Stands above the access check because hooks must run on each render, so the title is set for a
  // user without access as well.
  useEffect(
    () => navigation.setOptions({ title: `单据中心 - ${documentTypeLabel(tab)}` }),
    [navigation, tab],
  )
  // Checked before either layout is built, so no list is mounted for a user who may not see
  // documents. The back button is offered just where there is a screen to go back to.
  if (!center.hasAnyDocAccess) {
    return (
      <NoAccessState
        message="您没有可查看的单据权限，请联系管理员开通相应权限。"
        onGoBack={navigation.canGoBack() ? navigation.goBack : undefined}
      />
    )
  }
  // Shared by the sidebar and the bar, so both layouts offer the same categories and change the
  // tab in the same way. showAll is off in both.
  const choice = { categories, selectedId: tab, onSelect: selectTab, showAll: false }
  if (!isWideLayout) {
    return (
      <PageContainer testID="document-center-screen-root">
        <Documents
          center={center}
          sidebar={
            <CategorySidebar
              {...choice}
              labelRole="title"
              testIDPrefix="document-center-category"
              scrollTestID="document-center-category-scroll"
            />
          }
        />
      </PageContainer>
    )
  }
  return (
    <PageContainer testID="document-center-screen-root">
      <CategoryFilterBar {...choice} testID="document-center-categories" />
      <MasterDetailSplit
        testID="document-center-split"
        master={<Documents center={center} />}
        detail={<DocumentCenterDetailPane selection={selection} selectionKey={selectionKey} />}
      />
    </PageContainer>
  )
}

/**
 * The type of center follows the hook's return value, so a field added there reaches the list and
 * the footer without another declaration. The sidebar is left out in the wide layout, where the
 * bar above the split does its job.
 */
interface DocumentsProps {
  readonly center: ReturnType<typeof useDocumentCenter>
  readonly sidebar?: ReactNode
}

/** The list, with its search and filters below it: within a thumb's reach. */
function Documents({ center, sidebar }: DocumentsProps) {
  // Held here and not in the footer, because EntryFrame has to know when a field inside its sticky
  // footer has the focus. The same pair of handlers goes to the search box and to the search
  // fields of the filter form.
  const [isTyping, setTyping] = useState(false)
  const focusHandlers = { onFocus: () => setTyping(true), onBlur: () => setTyping(false) }
  const { tab, scopeKey, browseSession, arePrefsKnown } = center
  // The mixed list lives outside DOCUMENT_TABS, so that table is read just for the single kinds.
  const List = tab === 'all' ? AllDocuments : DOCUMENT_TABS[tab]
  // Nothing is listed until the preferences are known, so no query starts with a hideVoided value
  // that is still to be replaced. The two keys do separate work: a new scopeKey remounts the
  // browse context with the list in it, while a new tab remounts the list alone, even if two tabs
  // were to share a component.
  return (
    <EntryFrame
      isStickyFooterFocused={isTyping}
      stickyFooter={<SearchAndFilters center={center} focusHandlers={focusHandlers} />}
    >
      <View style={styles.body}>
        {sidebar}
        <View style={styles.list}>
          <UnfinishedPullNotice />
          {arePrefsKnown && (
            <DocumentListBrowseContext key={scopeKey} value={browseSession}>
              <List
                key={tab}
                tenantId={center.tenantId}
                shopId={center.shopId}
                searchQuery={center.searchQuery}
                filters={center.filters}
                hideVoided={center.hideVoided}
                onItemPress={center.handleItemPress}
                isRowSelected={center.isRowSelected}
                refreshing={center.refreshing}
                onRefresh={center.handleRefresh}
              />
            </DocumentListBrowseContext>
          )}
        </View>
      </View>
    </EntryFrame>
  )
}

/**
 * Takes its center type from DocumentsProps, so the two cannot drift apart.
 */
interface SearchAndFiltersProps {
  readonly center: DocumentsProps['center']
  readonly focusHandlers: { readonly onFocus: () => void; readonly onBlur: () => void }
}

function SearchAndFilters({ center, focusHandlers }: SearchAndFiltersProps) {
  const navigation = useMainNavigation()
  const { height } = useWindowDimensions()
  // Lets a search field in the form scroll itself to the top of the panel when a search begins.
  // The panel is at most 320 high, so results below the field could otherwise lie out of sight.
  // The optional call covers the time when the panel is not mounted.
  const panel = useRef<ScrollView>(null)
  // The count leaves out hideVoided, which the button adds by itself. With two filters and voided
  // documents hidden the button shows 3; with voided documents hidden alone it shows 1, and no row
  // of tags appears.
  const { tab, filters, setFilters, activeFilterCount, hideVoided, isFilterOpen } = center
  // On a phone held sideways the panel would leave no document to see.
  const needsPage = height < LOWEST_WITH_PANEL && !isFilterOpen
  return (
    <View testID="document-center-footer" style={styles.footer}>
      {activeFilterCount > 0 && (
        <ActiveFilterTags
          filters={filters}
          onChange={setFilters}
          onClearAll={center.resetFilters}
        />
      )}
      <SearchFilterToolbar
        search={
          <SearchInput
            inputId={`document-center-search-${tab}`}
            voicePurposeId={DOCUMENT_CENTER_SEARCH}
            voiceFeedbackLabel={`${documentTypeLabel(tab)}搜索`}
            placeholder={DOC_SEARCH_HINTS[tab]}
            value={center.searchQuery}
            onChangeText={center.setSearchQuery}
            {...focusHandlers}
          />
        }
        filter={
          <FilterTriggerButton
            expanded={isFilterOpen}
            showChevron={false}
            activeCount={activeFilterCount + (hideVoided ? 1 : 0)}
            onPress={
              needsPage
                ? () => navigation.navigate('OrderFilter', { listKey: tab })
                : center.toggleFilter
            }
            testID="document-center-filter-toggle"
          />
        }
      />
      {isFilterOpen && (
        <ScrollView ref={panel} keyboardShouldPersistTaps="handled" style={styles.filters}>
          <DocumentFilterForm
            key={tab}
            tab={tab}
            filters={filters}
            onChange={setFilters}
            hideVoided={hideVoided}
            onHideVoidedChange={center.setHideVoided}
            focusHandlers={focusHandlers}
            onSearchBegin={(top) => panel.current?.scrollTo({ y: top })}
          />
        </ScrollView>
      )}
    </View>
  )
}

/**
 * Window height below which the filter button leads to the page. At 390 a closed panel is replaced
 * by the OrderFilter route with the tab as its listKey; at 800 the panel toggles in place. A panel
 * that is already open when the window becomes low can still be closed with the button, since
 * needsPage is false while it is open.
 */
const LOWEST_WITH_PANEL = 560

const styles = StyleSheet.create({
  body: { flex: 1, flexDirection: 'row', minHeight: 0 },
  list: { flex: 1, minWidth: 0 },
  footer: { padding: Spacing.sm },
  filters: { maxHeight: 320, marginTop: Spacing.md },
})

/*
 * Lets a filter form pick a customer, a supplier or a product by searching for it. PartnerChoice
 * and ProductChoice hold a search state of their own and run different queries with it, then hand
 * the state and the rows to SearchedChoice, which draws the field with the matches below. The
 * typed text flows back through that shared state and so sets off the next query. A press reports
 * the id to the caller and clears the search, so nothing here remembers what was chosen.
 */
import {
  formatIdentifierCodeForDisplay,
  PARTNER_SEARCH_FIELD,
  PRODUCT_LIST_SEARCH,
} from '@corvane/shared/recognition'
import { useRef } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useDatabase } from '../../database/DatabaseProvider'
import {
  type SelectionSearch,
  useSelectionSearchState,
} from '../../partners/pickers/useSelectionSearchState'
import { useProductEntitySearch } from '../../queries/search/useProductEntitySearch'
import { useEntityList } from '../../queries/useEntityList'
import {
  CATALOGUE_KEYWORD_DEBOUNCE_MS,
  useKeywordInForce,
} from '../../screenData/lists/useKeywordInForce'
import { useSessionShop } from '../../services/session/useSessionShop'
import { AppText } from '../../ui/AppText'
import { FilterSection } from '../../ui/filters/FilterSection'
import { SearchInput, type SearchInputProps } from '../../ui/inputs/SearchInput'
import { Colors, Spacing } from '../../ui/tokens'

export interface SearchedChoiceProps {
  /**
   * Gets the id alone; the label that was pressed isn't passed on.
   */
  readonly onChoose: (id: string) => void
  readonly focusHandlers?: { readonly onFocus: () => void; readonly onBlur: () => void } | undefined
  /** Of a search, from the top of the form: what it finds stands below it. */
  readonly onSearchBegin?: ((top: number) => void) | undefined
}

export function PartnerChoice({
  entity,
  ...choice
}: SearchedChoiceProps & { readonly entity: 'customers' | 'suppliers' }) {
  const { tenantId } = useSessionShop()
  const search = useSelectionSearchState()
  // Trimmed, so that a field of spaces counts as no search: the query then gets an empty tenantId,
  // and SearchedChoice lists nothing.
  const keyword = search.searchQuery.trim()
  const { data } = useEntityList(entity, {
    tenantId: keyword ? tenantId : '',
    keyword,
    inputSource: search.inputSource,
    limit: MOST_FOUND,
  })
  return (
    <SearchedChoice
      {...choice}
      label={entity === 'customers' ? '客户' : '供应商'}
      voicePurposeId={PARTNER_SEARCH_FIELD}
      search={search}
      found={data.map(({ id, name }) => ({ id, label: name }))}
    />
  )
}

export function ProductChoice(choice: SearchedChoiceProps) {
  const database = useDatabase()
  const search = useSelectionSearchState()
  // The keyword that is queried may lag behind the field by the debounce, while SearchedChoice
  // hides the matches as soon as the field itself is blank.
  const keyword = useKeywordInForce(search.searchQuery.trim(), CATALOGUE_KEYWORD_DEBOUNCE_MS)
  const { inputSource } = search
  const { items } = useProductEntitySearch({
    database,
    ...useSessionShop(),
    keyword,
    inputSource,
  })
  return (
    <SearchedChoice
      {...choice}
      label="商品"
      voicePurposeId={PRODUCT_LIST_SEARCH}
      search={search}
      found={items.map(({ id, code }) => ({ id, label: formatIdentifierCodeForDisplay(code) }))}
    />
  )
}

/**
 * The frame knows nothing of partners or products: its callers reduce their rows to an id and a
 * label first.
 */
interface FrameProps extends SearchedChoiceProps, Pick<SearchInputProps, 'voicePurposeId'> {
  readonly label: string
  readonly search: SelectionSearch
  readonly found: readonly { readonly id: string; readonly label: string }[]
}

/** What was chosen stands among the filters in force, so the field is empty again. */
function SearchedChoice({
  label,
  voicePurposeId,
  search,
  found,
  onChoose,
  focusHandlers,
  onSearchBegin,
}: FrameProps) {
  // A ref, since a new position needs no new drawing. It reads 0 until the first layout.
  const top = useRef(0)
  return (
    <View
      onLayout={({ nativeEvent }) => {
        // This y is relative to the parent view, so it is the distance from the top of the form
        // only while the choice is laid out directly in it.
        top.current = nativeEvent.layout.y
      }}
    >
      <FilterSection label={label}>
        <SearchInput
          value={search.searchQuery}
          onChangeText={search.setSearchQuery}
          onInputSourceChange={search.setInputSource}
          placeholder={`搜索${label}`}
          voicePurposeId={voicePurposeId}
          voiceFeedbackLabel={`搜索${label}`}
          wrapperStyle={styles.search}
          {...focusHandlers}
          onFocus={() => {
            // This onFocus stands after the spread and replaces the one from focusHandlers, which
            // therefore has to be called by hand. onBlur still arrives through the spread.
            focusHandlers?.onFocus()
            onSearchBegin?.(top.current)
          }}
        />
        {search.searchQuery.trim() !== '' &&
          found.map((one) => (
            <Pressable
              key={one.id}
              role="button"
              onPress={() => {
                // Clearing the text also hides the matches at once, through the condition above,
                // without waiting for the query to come back empty.
                onChoose(one.id)
                search.clearSearch()
              }}
              style={({ pressed }) => [styles.found, pressed && styles.pressed]}
            >
              <AppText role="body" numberOfLines={1}>
                {one.label}
              </AppText>
            </Pressable>
          ))}
      </FilterSection>
    </View>
  )
}

/**
 * Caps the partner query; the product query is given no limit here. It may stand below its use
 * because it is read while rendering, when the module has long been evaluated.
 */
const MOST_FOUND = 6

const styles = StyleSheet.create({
  search: { backgroundColor: Colors.background.primary },
  found: { minHeight: 44, justifyContent: 'center', paddingHorizontal: Spacing.sm },
  pressed: { opacity: 0.7 },
})

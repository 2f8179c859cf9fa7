import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { useRef, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import type { OrderFilters } from '../../documents/data/filters/activeFilters'
import { useEntityList } from '../../queries/useEntityList'
import { useAppSession } from '../../services/session/useAppSession'
import { AppText } from '../../ui/AppText'
import { DatePresetPicker } from '../../ui/calendar/DatePresetPicker'
import { DATE_PRESETS, getDateRangeForPreset } from '../../ui/calendar/datePresets'
import { PillChips } from '../../ui/choices/PillChips'
import { FilterSection } from '../../ui/filters/FilterSection'
import { AppSwitch } from '../../ui/inputs/AppSwitch'
import { SearchInput } from '../../ui/inputs/SearchInput'
import { Colors, Spacing } from '../../ui/tokens'
import type { DocumentTab } from './categories'
import { FILTER_FIELDS, STATUS_OPTIONS } from './filterFields'

interface FocusHandlers {
  readonly onFocus: () => void
  readonly onBlur: () => void
}

interface DocumentFilterFormProps {
  readonly tab: DocumentTab
  readonly filters: OrderFilters
  readonly onChange: (filters: OrderFilters) => void
  readonly hideVoided: boolean
  readonly onHideVoidedChange: (hideVoided: boolean) => void
  readonly focusHandlers?: FocusHandlers | undefined
  /** Of a search, from the top of the form: what it finds stands below it. */
  readonly onSearchBegin?: ((top: number) => void) | undefined
}

/** What the documents of one list can be narrowed by. Each choice counts at once. */
export function DocumentFilterForm({
  tab,
  filters,
  onChange,
  hideVoided,
  onHideVoidedChange,
  focusHandlers,
  onSearchBegin,
}: DocumentFilterFormProps) {
  const { partner, hasProduct, hasStatus, choice } = FILTER_FIELDS[tab]
  const { startDate, endDate } = filters
  const customRange = startDate && endDate ? { startDate, endDate } : undefined
  const set = (change: OrderFilters) => onChange({ ...filters, ...change })
  return (
    <View>
      <FilterSection label="日期">
        <DatePresetPicker
          value={presetOf(filters)}
          customRange={customRange}
          onChange={(preset, range) => set(getDateRangeForPreset(preset, range))}
        />
      </FilterSection>
      {partner && (
        <SearchedChoice
          label={partner === 'customers' ? '客户' : '供应商'}
          entity={partner}
          focusHandlers={focusHandlers}
          onSearchBegin={onSearchBegin}
          onChoose={({ id }) =>
            set(partner === 'customers' ? { customerId: id } : { supplierId: id })
          }
        />
      )}
      {hasProduct && (
        <SearchedChoice
          label="商品"
          entity="products"
          focusHandlers={focusHandlers}
          onSearchBegin={onSearchBegin}
          onChoose={({ businessId }) => set({ productBusinessId: businessId })}
        />
      )}
      {hasStatus && (
        <FilterSection label="状态">
          <PillChips
            options={[ALL, ...STATUS_OPTIONS]}
            value={filters.status ?? ''}
            onChange={(status) => set({ status: status || undefined })}
          />
        </FilterSection>
      )}
      {choice && (
        <FilterSection label={choice.label}>
          <PillChips
            options={[ALL, ...choice.options]}
            value={filters[choice.field] ?? ''}
            onChange={(value) => set({ [choice.field]: value || undefined })}
          />
        </FilterSection>
      )}
      <FilterSection row label="隐藏作废单据">
        <AppSwitch label="隐藏作废单据" value={hideVoided} onValueChange={onHideVoidedChange} />
      </FilterSection>
    </View>
  )
}

interface Found {
  readonly id: string
  readonly businessId?: string
}

interface SearchedChoiceProps
  extends Pick<DocumentFilterFormProps, 'focusHandlers' | 'onSearchBegin'> {
  readonly label: string
  readonly entity: 'customers' | 'suppliers' | 'products'
  readonly onChoose: (found: Found) => void
}

/** What was chosen stands among the filters in force, so the field is empty again. */
function SearchedChoice({
  label,
  entity,
  focusHandlers,
  onSearchBegin,
  onChoose,
}: SearchedChoiceProps) {
  const { tenantId } = useAppSession()
  const top = useRef(0)
  const [keyword, setKeyword] = useState('')
  const wanted = keyword.trim()
  const { data } = useEntityList(entity, {
    tenantId: wanted ? tenantId : '',
    keyword: wanted,
    limit: MOST_FOUND,
  })
  return (
    <View
      onLayout={({ nativeEvent }) => {
        top.current = nativeEvent.layout.y
      }}
    >
      <FilterSection label={label}>
        <SearchInput
          value={keyword}
          onChangeText={setKeyword}
          placeholder={`搜索${label}`}
          voiceFeedbackLabel={`搜索${label}`}
          wrapperStyle={styles.search}
          {...focusHandlers}
          onFocus={() => {
            focusHandlers?.onFocus()
            onSearchBegin?.(top.current)
          }}
        />
        {wanted !== '' &&
          data.map((row) => (
            <Pressable
              key={row.id}
              role="button"
              onPress={() => {
                onChoose(row)
                setKeyword('')
              }}
              style={({ pressed }) => [styles.found, pressed && styles.pressed]}
            >
              <AppText role="body" numberOfLines={1}>
                {'code' in row ? formatIdentifierCodeForDisplay(row.code) : row.name}
              </AppText>
            </Pressable>
          ))}
      </FilterSection>
    </View>
  )
}

function presetOf({ startDate, endDate }: OrderFilters) {
  if (!startDate && !endDate) return undefined
  const isChosen = ({ key }: (typeof DATE_PRESETS)[number]) => {
    const range = getDateRangeForPreset(key)
    return (
      range.startDate.getTime() === startDate?.getTime() &&
      range.endDate.getTime() === endDate?.getTime()
    )
  }
  return DATE_PRESETS.find((preset) => preset.key !== 'custom' && isChosen(preset))?.key ?? 'custom'
}

const MOST_FOUND = 6
const ALL = { value: '', label: '全部' }

const styles = StyleSheet.create({
  search: { backgroundColor: Colors.background.primary },
  found: { minHeight: 44, justifyContent: 'center', paddingHorizontal: Spacing.sm },
  pressed: { opacity: 0.7 },
})

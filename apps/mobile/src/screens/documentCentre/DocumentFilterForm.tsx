/*
 * Offers the filters that suit one tab and reports a complete new filter object after a choice.
 * FILTER_FIELDS decides which sections appear for the tab; the date and the switch for voided
 * documents appear on each one. The form keeps no filter state of its own: values come in as props
 * and go back through onChange, so it works the same in the footer panel and on a page.
 */
import { View } from 'react-native'
import type { OrderFilters } from '../../screenData/filters/activeFilters'
import { DatePresetPicker } from '../../ui/calendar/DatePresetPicker'
import { DATE_PRESETS, getDateRangeForPreset } from '../../ui/calendar/datePresets'
import { PillChips } from '../../ui/choices/PillChips'
import { FilterSection } from '../../ui/filters/FilterSection'
import { AppSwitch } from '../../ui/inputs/AppSwitch'
import type { DocumentTab } from './categories'
import { FILTER_FIELDS, STATUS_OPTIONS } from './filterFields'
import { PartnerChoice, ProductChoice, type SearchedChoiceProps } from './SearchedChoices'

/**
 * What is left of the searched-choice props, such as focusHandlers and onSearchBegin, passes
 * straight through to the partner and product fields. OrderFilterScreen gives neither, so they
 * have to stay optional.
 */
interface DocumentFilterFormProps extends Omit<SearchedChoiceProps, 'onChoose'> {
  readonly tab: DocumentTab
  readonly filters: OrderFilters
  readonly onChange: (filters: OrderFilters) => void
  readonly hideVoided: boolean
  readonly onHideVoidedChange: (hideVoided: boolean) => void
}

/** What the documents of one list can be narrowed by. Each choice counts at once. */
export function DocumentFilterForm({
  tab,
  filters,
  onChange,
  hideVoided,
  onHideVoidedChange,
  ...searching
}: DocumentFilterFormProps) {
  const { partner, hasProduct, hasStatus, choice } = FILTER_FIELDS[tab]
  const { startDate, endDate } = filters
  // The picker gets a range just when both ends are set; a lone start or end date is not shown as
  // one.
  const customRange = startDate && endDate ? { startDate, endDate } : undefined
  // Lays the change over the current filters, so the other fields survive. A key given as
  // undefined still overwrites: status undefined laid over a status and a customerId clears the
  // status and keeps the customer.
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
        <PartnerChoice
          {...searching}
          entity={partner}
          onChoose={(id) => set(partner === 'customers' ? { customerId: id } : { supplierId: id })}
        />
      )}
      {hasProduct && (
        <ProductChoice
          {...searching}
          onChoose={(productBusinessId) => set({ productBusinessId })}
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

/**
 * The filters store dates and not the name of a preset, so the preset is worked out backwards from
 * the range. No dates at all give undefined; dates that match no preset, or just one of the two,
 * give custom.
 */
function presetOf({ startDate, endDate }: OrderFilters) {
  if (!startDate && !endDate) return undefined
  // Compares milliseconds, because two Date objects for the same moment are not equal under ===.
  // Both ends have to match, and a missing end matches nothing.
  const isChosen = ({ key }: (typeof DATE_PRESETS)[number]) => {
    const range = getDateRangeForPreset(key)
    return (
      range.startDate.getTime() === startDate?.getTime() &&
      range.endDate.getTime() === endDate?.getTime()
    )
  }
  // Custom is kept out of the search because it has no fixed range to compare with. If two presets
  // cover the same days, the earlier one in DATE_PRESETS wins.
  return DATE_PRESETS.find((preset) => preset.key !== 'custom' && isChosen(preset))?.key ?? 'custom'
}

/**
 * Put in front of the options of both chip rows, and chosen whenever the field has no value.
 */
const ALL = { value: '', label: '全部' }

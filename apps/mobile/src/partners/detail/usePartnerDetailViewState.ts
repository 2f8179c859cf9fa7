/*
 * Holds what the user has chosen on a partner's page: the tab, the period, and the searches and
 * filters. The preset and the custom range are stored apart, and `useDateRange` makes of them the
 * one `dateRange` that the queries use. The state lives in the component that calls the hook, so
 * it starts afresh with each new mount.
 */
import { useState } from 'react'
import type { DatePreset, DateRange } from '../../ui/calendar/datePresets'
import { useDateRange } from '../../ui/calendar/useToday'
import type { InputSource } from '../../ui/inputs/SmartVoiceInput'

export type PartnerView = 'goods' | 'money' | 'profile'

export type PartnerDetailViewState = ReturnType<typeof usePartnerDetailViewState>

/** What is shown of the partner, and of which time. */
export function usePartnerDetailViewState() {
  const [activeView, setActiveView] = useState<PartnerView>('goods')
  const [datePreset, setDatePreset] = useState<DatePreset>('thisMonth')
  const [customDateRange, setCustomDateRange] = useState<DateRange>()
  // Search for goods, separate from `searchText`, which belongs to the money view.
  const [goodsSearchText, setGoodsSearchText] = useState('')
  const [goodsSearchInputSource, setGoodsSearchInputSource] = useState<InputSource>('keyboard')
  const [searchText, setSearchText] = useState('')
  const [showInlineFilters, setShowInlineFilters] = useState(false)
  const dateRange = useDateRange(datePreset, customDateRange)
  return {
    activeView,
    setActiveView,
    datePreset,
    customDateRange,
    dateRange,
    // A range is kept only with the 'custom' preset. Changing to 'thisMonth' clears it, so an old
    // range can't linger behind a preset.
    handleDateChange(preset: DatePreset, customRange?: DateRange) {
      setDatePreset(preset)
      setCustomDateRange(preset === 'custom' ? customRange : undefined)
    },
    goodsSearchText,
    setGoodsSearchText,
    goodsSearchInputSource,
    setGoodsSearchInputSource,
    searchText,
    setSearchText,
    showInlineFilters,
    setShowInlineFilters,
  }
}

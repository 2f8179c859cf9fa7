/*
 * Shows one chip per filter and opens a dialog of choices for the chip that is tapped. The filters
 * belong to the parent; this bar only remembers which dialog is open. A tap never changes a filter
 * by itself: the choice in the dialog builds a new filter object, hands it to the parent and
 * closes the dialog.
 */
import {
  NEW_ARRIVAL_CATEGORIES,
  NEW_ARRIVAL_DATE_OPTIONS,
  NEW_ARRIVAL_MARKETPLACES,
} from '@corvane/shared/records'
import { useState } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { PillChips } from '../../ui/choices/PillChips'
import { contentColumn } from '../../ui/layout/contentColumn'
import { Spacing } from '../../ui/tokens'
import { OptionDialog } from './OptionDialog'
import type { FeedFilters } from './queryKeys'

interface NewArrivalsFilterBarProps {
  readonly filters: FeedFilters
  readonly onChange: (filters: FeedFilters) => void
}

type Filter = 'daysAgo' | 'marketplace' | 'category'

/**
 * Stands first in each dialog and is what clears a filter, so no real option may have this same
 * label.
 */
const ANY = '不限'

/** When, where and what: each chip opens its choices. */
export function NewArrivalsFilterBar({ filters, onChange }: NewArrivalsFilterBarProps) {
  const [open, setOpen] = useState<Filter>()
  // The date filter is stored as a value but shown by its label, so it is looked up here; the
  // other two filters are their own labels.
  const days = NEW_ARRIVAL_DATE_OPTIONS.find(({ value }) => value === filters.daysAgo)?.label
  const chosen = { daysAgo: days, marketplace: filters.marketplace, category: filters.category }
  // The dialog deals in labels, so a date label is turned back into its value. The label for no
  // restriction becomes undefined, finds no date option either, and so clears the filter. The
  // other filters are carried over unchanged.
  const choose = (filter: Filter, label: string) => {
    const name = label === ANY ? undefined : label
    const daysAgo = NEW_ARRIVAL_DATE_OPTIONS.find((option) => option.label === name)?.value
    onChange({ ...filters, [filter]: filter === 'daysAgo' ? daysAgo : name })
    setOpen(undefined)
  }
  // PillChips reports the whole selection after a tap, so the tapped chip is the one whose state
  // differs from the current filters. With only the marketplace set, tapping the category reports
  // both and opens the category; tapping the marketplace reports none and opens the marketplace.
  return (
    <>
      <ScrollView
        horizontal
        showsHorizontalScrollIndicator={false}
        style={styles.bar}
        contentContainerStyle={styles.content}
      >
        <PillChips<Filter>
          multiple
          value={FILTERS.map(({ value }) => value).filter((filter) => chosen[filter])}
          onChange={(values) =>
            setOpen(
              FILTERS.map(({ value }) => value).find(
                (filter) => values.includes(filter) !== (chosen[filter] !== undefined),
              ),
            )
          }
          options={FILTERS.map(({ value, label }) => ({ value, label: chosen[value] ?? label }))}
        />
      </ScrollView>
      {open && (
        <OptionDialog
          title={FILTERS.find(({ value }) => value === open)?.label ?? ''}
          options={[ANY, ...OPTIONS[open]]}
          value={chosen[open] ?? ANY}
          onChoose={(label) => choose(open, label)}
          onDismiss={() => setOpen(undefined)}
        />
      )}
    </>
  )
}

/**
 * The order here is the order of the chips. Each label shows until a choice takes its place, and
 * it also serves as the title of the dialog.
 */
const FILTERS: readonly { readonly value: Filter; readonly label: string }[] = [
  { value: 'daysAgo', label: '发布时间' },
  { value: 'marketplace', label: '商贸城' },
  { value: 'category', label: '商品类型' },
]

/**
 * Typed as a record over Filter, so a new filter without options fails to compile.
 */
const OPTIONS: Readonly<Record<Filter, readonly string[]>> = {
  daysAgo: NEW_ARRIVAL_DATE_OPTIONS.map(({ label }) => label),
  marketplace: NEW_ARRIVAL_MARKETPLACES,
  category: NEW_ARRIVAL_CATEGORIES,
}

const styles = StyleSheet.create({
  bar: { ...contentColumn, flexGrow: 0 },
  content: { paddingHorizontal: Spacing.lg, paddingVertical: Spacing.sm },
})

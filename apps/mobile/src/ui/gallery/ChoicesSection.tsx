/*
 * Shows the controls for choosing among a few options: dates, tabs, pills, filters and categories,
 * with a card of figures between them. Each interactive card is a small component with its own
 * state, so a choice in one doesn't reach the others. Within a card, several controls are often
 * tied to the same state, which shows that they follow one another. The option tables stand
 * outside the components and keep their identity between renders.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { DatePresetPicker } from '../calendar/DatePresetPicker'
import type { DatePreset, DateRange } from '../calendar/datePresets'
import { useDateRange } from '../calendar/useToday'
import { CategoryFilterBar } from '../choices/CategoryFilterBar'
import { CategorySidebar } from '../choices/CategorySidebar'
import { PillChips } from '../choices/PillChips'
import { SegmentedTabBar, segmentedTabBarShellStyles } from '../choices/SegmentedTabBar'
import { formatDateTime } from '../dates'
import { StatCard, StatCardGrid } from '../detail/StatCard'
import { FilterSection } from '../filters/FilterSection'
import { FilterTriggerButton } from '../filters/FilterTriggerButton'
import { SearchFilterToolbar } from '../filters/SearchFilterToolbar'
import { SearchInput } from '../inputs/SearchInput'
import { Colors, Spacing } from '../tokens'
import { GalleryCard } from './GalleryCard'
import { GalleryStage } from './GalleryStage'

export function ChoicesSection() {
  return (
    <>
      <GalleryCard title="日期范围">
        <Dates />
      </GalleryCard>
      <GalleryCard title="标签栏">
        <Tabs />
      </GalleryCard>
      <GalleryCard title="胶囊选项">
        <Chips />
      </GalleryCard>
      <GalleryCard title="筛选">
        <Filters />
      </GalleryCard>
      <GalleryCard title="数字卡片">
        <GalleryStage>
          <StatCardGrid>
            <StatCard label="净销售额" value={12480} />
            <StatCard label="净销售数量" value={86} valueType="number" suffix="件" />
            <StatCard label="毛利率" value={38.5} valueType="percent" color={Colors.success.main} />
            <StatCard label="退货金额" value={12345678.9} color={Colors.warning.main} />
            <StatCard label="进货金额" value={0} displayValue="¥**" />
          </StatCardGrid>
        </GalleryStage>
      </GalleryCard>
      <GalleryCard title="分类">
        <Categories />
      </GalleryCard>
    </>
  )
}

function Dates() {
  const [preset, setPreset] = useState<DatePreset>('today')
  const [customRange, setCustomRange] = useState<DateRange>()
  // Turns preset and custom range into the two dates printed below the picker. `customRange` is
  // undefined until the picker first hands one over, so the hook has to cope with that.
  const { startDate, endDate } = useDateRange(preset, customRange)
  return (
    <>
      <DatePresetPicker
        value={preset}
        customRange={customRange}
        onChange={(next, range) => {
          // Both setters run in one event, so React renders once with preset and range in step.
          setPreset(next)
          // A choice that comes without a range leaves the last custom one in place, and the
          // picker still gets it as `customRange` afterwards.
          if (range) setCustomRange(range)
        }}
      />
      <AppText role="meta">{`${formatDateTime(startDate)} 到 ${formatDateTime(endDate)}`}</AppText>
    </>
  )
}

/**
 * `as const` keeps the keys as literals. The state type in `Tabs` is derived from them, so a
 * misspelt key fails to compile.
 */
const VIEWS = [
  { key: 'sales', label: '销售' },
  { key: 'finance', label: '财务' },
  { key: 'purchase', label: '进货' },
] as const

/**
 * The label doubles as the key, so labels must be unique, and the initial status in `Tabs` must be
 * one of them. Keys are plain strings here, unlike those of `VIEWS`.
 */
const LONG_TABS = ['全部', '未结清', '部分结清', '已结清', '已作废', '退货换货', '期初'].map(
  (label) => ({ key: label, label }),
)

function Tabs() {
  const [view, setView] = useState<(typeof VIEWS)[number]['key']>('sales')
  const [status, setStatus] = useState('全部')
  // Three bars share `view`, so a press on one moves the other two. The scrolling bar has its own
  // `status` and stays apart.
  return (
    <>
      <SegmentedTabBar items={VIEWS} activeKey={view} onChange={setView} />
      <SegmentedTabBar items={VIEWS} activeKey={view} onChange={setView} variant="underline" />
      <GalleryStage>
        <View style={segmentedTabBarShellStyles.shell}>
          <SegmentedTabBar items={VIEWS} activeKey={view} onChange={setView} />
        </View>
      </GalleryStage>
      <SegmentedTabBar scrollable items={LONG_TABS} activeKey={status} onChange={setStatus} />
    </>
  )
}

/**
 * Used by both `Chips` and `Filters`, each with a state of its own. The numbers are part of the
 * label texts and aren't counted from anything.
 */
const STATUSES = [
  { value: '', label: '全部 (20)' },
  { value: 'active', label: '上架中 (12)' },
  { value: 'inactive', label: '已下架 (8)' },
] as const

const RIGHTS = [
  { value: 'view', label: '查看' },
  { value: 'create', label: '新建' },
  { value: 'void', label: '作废' },
  { value: 'price', label: '进货价', disabled: true },
] as const

function Chips() {
  const [status, setStatus] = useState<(typeof STATUSES)[number]['value']>('')
  // With `multiple` the value is an array, and `setRights` replaces it whole. The `readonly` type
  // keeps callers from changing it in place, which React wouldn't notice.
  const [rights, setRights] = useState<readonly (typeof RIGHTS)[number]['value'][]>(['view'])
  return (
    <>
      <PillChips compact options={STATUSES} value={status} onChange={setStatus} />
      <PillChips multiple options={RIGHTS} value={rights} onChange={setRights} />
    </>
  )
}

function Filters() {
  const [isOpen, setOpen] = useState(false)
  const [text, setText] = useState('')
  const [status, setStatus] = useState<(typeof STATUSES)[number]['value']>('')
  // `isOpen` drives the trigger alone: the sections below are drawn whether it is open or closed.
  // The status is shared, so picking `active` in the pills makes the count on the trigger 1, while
  // a falsy status makes it 0.
  return (
    <>
      <SearchFilterToolbar
        search={<SearchInput value={text} onChangeText={setText} placeholder="单号/客户/商品" />}
        filter={
          <FilterTriggerButton
            expanded={isOpen}
            activeCount={status ? 1 : 0}
            onPress={() => setOpen(!isOpen)}
          />
        }
      />
      <FilterSection label="商品状态">
        <PillChips options={STATUSES} value={status} onChange={setStatus} />
      </FilterSection>
      <FilterSection row label="隐藏零库存">
        <AppText role="body">开</AppText>
      </FilterSection>
    </>
  )
}

/**
 * Id and label are the same text, which is why `Categories` can print the selected id as a name.
 */
const CATEGORIES = ['销售', '进货', '退货换货', '盘点', '调拨', '收款'].map((label) => ({
  id: label,
  label,
}))

function Categories() {
  const [category, setCategory] = useState('销售')
  // One object is spread into both pickers, so the bar and the sidebar show the same selection and
  // either can change it.
  const choice = { categories: CATEGORIES, selectedId: category, onSelect: setCategory }
  // The "all" entry is turned off for the bar only; the sidebar keeps its default. The text falls
  // back to "全部" when the selected id is falsy.
  return (
    <>
      <CategoryFilterBar {...choice} showAll={false} />
      <View style={styles.sidebar}>
        <CategorySidebar {...choice} />
        <View style={styles.list}>
          <AppText role="body">{category || '全部'}</AppText>
        </View>
      </View>
    </>
  )
}

/**
 * The fixed height bounds the sidebar and the pane beside it, and the pane takes the width that is
 * left.
 */
const styles = StyleSheet.create({
  sidebar: { flexDirection: 'row', height: 240 },
  list: { flex: 1, padding: Spacing.lg },
})

/*
 * Fills the building blocks of detail pages and lists with sample data, chosen for its extremes:
 * amounts of eight digits, negative, zero, masked and missing values, and a very long name. All of
 * it is constant, so the section has no state. What may still differ is the last card, whose
 * values depend on a permission.
 */
import { StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { BillNoDateMetaRow } from '../detail/BillNoDateMetaRow'
import { DetailCard } from '../detail/DetailCard'
import { DetailInfoRow } from '../detail/DetailInfoRow'
import { DocumentSummaryBar, type DocumentSummaryItem } from '../detail/DocumentSummaryBar'
import { ListItemCard } from '../detail/ListItemCard'
import { SensitiveValue } from '../detail/SensitiveValue'
import { Colors, Spacing } from '../tokens'
import { GalleryCard } from './GalleryCard'
import { GalleryStage } from './GalleryStage'

/**
 * Appears in two detail rows, one that allows two lines and one that leaves the line count at its
 * default, and again as the last of the `FIGURES`.
 */
const LONG_NAME =
  '一个名字特别长的客户以至于在窄列表里放不下它的全称还要加上分店的名字和仓库的编号以及联系人的电话和传真号码再写满六十个字为止'

export function DetailSection() {
  // The summary bars take the first 1, 3, 4 and 7 of `FIGURES`, so the order of that table decides
  // what each one shows. Only the bar of seven reaches the masked cost, the missing margin and the
  // long name. The two longer bars also stand in an inset, which leaves them less width.
  return (
    <>
      <GalleryCard title="关键数字">
        <DocumentSummaryBar items={FIGURES.slice(0, 1)} />
        <DocumentSummaryBar items={FIGURES.slice(0, 3)} />
        {[4, 7].map((count) => (
          <GalleryStage key={count}>
            <View style={styles.inset}>
              <DocumentSummaryBar items={FIGURES.slice(0, count)} />
            </View>
          </GalleryStage>
        ))}
      </GalleryCard>
      <GalleryCard title="详情卡片">
        <GalleryStage>
          <DetailCard title="基本信息">
            <DetailInfoRow label="客户" value="王府井百货" showDivider />
            <DetailInfoRow label="应收" value="¥12345678.90" showDivider />
            <DetailInfoRow
              label="欠款"
              value="¥-12345678.9"
              valueColor={Colors.danger}
              showDivider
            />
            <DetailInfoRow label="数量" value="0" showDivider />
            <DetailInfoRow label="成本" value="¥**" showDivider />
            <DetailInfoRow label="未就绪" value="--" showDivider />
            <DetailInfoRow label="全称" value={LONG_NAME} valueNumberOfLines={2} showDivider />
            <DetailInfoRow label="一行全称" value={LONG_NAME} showDivider />
            <DetailInfoRow label="状态" value={<Badge />} />
          </DetailCard>
          <DetailCard>
            <AppText role="body">没有标题的卡片</AppText>
          </DetailCard>
        </GalleryStage>
      </GalleryCard>
      <GalleryCard title="列表卡片">
        <GalleryStage>
          <ListItemCard onPress={noop} contentPaddingVertical={14}>
            <AppText role="title">王府井百货</AppText>
            <BillNoDateMetaRow billNo="XS20260301-0001" date={DATE} />
          </ListItemCard>
          <ListItemCard
            header={
              <View style={styles.header}>
                <AppText role="label">销售单</AppText>
              </View>
            }
            headerTint={Colors.primary.light}
          >
            <BillNoDateMetaRow
              billNo={'XS20260301-0001-'.repeat(4)}
              date={DATE}
              dateFormat="date"
            />
            <BillNoDateMetaRow billNo="XS20260301-0002" date="没有日期" />
          </ListItemCard>
        </GalleryStage>
      </GalleryCard>
      <GalleryCard title="敏感数值">
        {SENSITIVE.map(([kind, value]) => (
          <SensitiveValue
            key={`${kind} ${value}`}
            permission="sensitive.price.purchase"
            kind={kind}
            value={value}
            maskStyle={{ color: Colors.text.tertiary }}
          />
        ))}
      </GalleryCard>
    </>
  )
}

/**
 * Passed as the value of a detail row, which takes an element as well as a text.
 */
function Badge() {
  return (
    <AppText role="label" style={styles.badge}>
      已结清
    </AppText>
  )
}

/**
 * Gives the first list card a press handler without an effect; the second card has none, so the
 * two can be compared.
 */
const noop = () => undefined
/**
 * Months count from 0, so the 2 means March. The time is 9:07 in the zone of the device, so it
 * reads the same everywhere.
 */
const DATE = new Date(2026, 2, 1, 9, 7)

/**
 * Values are finished texts, already formatted, so nothing here shows how an amount is rounded or
 * grouped. Seven entries are needed: `slice` would quietly return fewer and the longest bar would
 * shrink.
 */
const FIGURES: readonly DocumentSummaryItem[] = [
  { label: '应收', value: '¥1,299.50' },
  { label: '数量', value: '0件' },
  { label: '欠款', value: '¥-12345678.9', color: Colors.danger },
  { label: '已收', value: '¥12345678.90', color: Colors.success.main },
  { label: '成本', value: '¥**' },
  { label: '毛利', value: '--' },
  { label: '客户', value: LONG_NAME },
]

/**
 * `as const` makes each pair a tuple, so `kind` keeps its literal type when taken apart. Kind and
 * value together form the React key, as in "percent 0" or "text undefined", so a pair may not
 * occur twice. The last two give the kind `text` a number and no value at all.
 */
const SENSITIVE = [
  ['currency', 12345678.9],
  ['currency', -1299.5],
  ['percent', 0],
  ['phone', '13800138000'],
  ['text', 320],
  ['text', undefined],
] as const

const styles = StyleSheet.create({
  inset: { marginHorizontal: Spacing.lg },
  header: { paddingHorizontal: Spacing.lg, paddingVertical: Spacing.sm },
  badge: { color: Colors.secondary.dark },
})

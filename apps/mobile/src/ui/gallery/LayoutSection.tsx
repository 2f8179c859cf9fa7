/*
 * Shows the layout building blocks with small working examples: a list beside its details, action
 * cards, press feedback, expanding panels and pages under simulated system insets. The examples
 * are independent, with state kept in the component that uses it. The order browser is the most
 * involved one, since a pressed order goes through a shared opening function that is given both a
 * pane and a page as possible targets.
 */
import { type ComponentProps, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { AppText } from '../AppText'
import { ExpandableSection } from '../containers/ExpandableSection'
import { LargeActionCard } from '../containers/LargeActionCard'
import { PageContainer } from '../containers/PageContainer'
import { PlatformPressable } from '../containers/PlatformPressable'
import { DetailPresentationProvider } from '../layout/DetailPresentationProvider'
import { MasterDetailEmptyPane } from '../layout/MasterDetailEmptyPane'
import { MasterDetailSplit } from '../layout/MasterDetailSplit'
import { openMasterDetailItem } from '../layout/masterDetail'
import { useLayoutSize } from '../layout/useLayoutSize'
import { useMasterDetailSelection } from '../layout/useMasterDetailSelection'
import { Colors, Radius, Spacing } from '../tokens'
import { GalleryCard } from './GalleryCard'

export function LayoutSection() {
  return (
    <>
      <GalleryCard title="列表与详情">
        <OrderBrowser />
      </GalleryCard>
      <GalleryCard title="大操作卡片">
        <View style={styles.row}>
          <LargeActionCard
            title="销售"
            icon="Sales"
            gradientColors={Colors.gradients.sales}
            onPress={noop}
          />
          <LargeActionCard
            title="采购"
            icon="Purchase"
            gradientColors={Colors.gradients.purchase}
            onPress={noop}
          />
        </View>
      </GalleryCard>
      <GalleryCard title="按压">
        <PressCounter />
      </GalleryCard>
      <GalleryCard title="展开面板">
        <Panel label="向下展开" />
        <Panel label="向上展开" direction="up" duration={400} />
      </GalleryCard>
      <GalleryCard title="页面与系统按键（底部 48）">
        <Pages />
      </GalleryCard>
    </>
  )
}

/**
 * The last customer name is deliberately too long for a narrow column and shows how the one-line
 * limit cuts it. Bill numbers act as keys for rows and selection, so they must be unique.
 */
const ORDERS = [
  { billNo: 'XS20260301-0001', customer: '散户' },
  { billNo: 'XS20260301-0002', customer: '王府井百货' },
  { billNo: 'XS20260301-0003', customer: '一个名字特别长的客户以至于在窄列表里放不下它的全称' },
]
type Order = (typeof ORDERS)[number]

const billNoOf = (order: Order) => order.billNo

function OrderBrowser() {
  const { isWideLayout } = useLayoutSize()
  // Takes the place of navigation: the order that would open on its own page is kept here and
  // named in a line under the list.
  const [screen, setScreen] = useState<Order>()
  const { selection, selectionKey, setSelection } = useMasterDetailSelection({ getKey: billNoOf })
  // Passes both setters along with the layout width, so the choice between pane and page is left
  // to openMasterDetailItem instead of being repeated in the rows.
  const open = (item: Order) =>
    openMasterDetailItem({
      isWideLayout,
      item,
      // The selection is the order itself, so the list item needs no conversion.
      toSelection: (order) => order,
      setSelection,
      navigate: setScreen,
    })
  const list = (
    <View>
      {ORDERS.map((order) => (
        <PlatformPressable
          key={order.billNo}
          onPress={() => open(order)}
          style={[styles.order, order.billNo === selectionKey && styles.chosen]}
        >
          <AppText role="title" numberOfLines={1}>
            {order.customer}
          </AppText>
          <AppText role="meta">{order.billNo}</AppText>
        </PlatformPressable>
      ))}
      {screen && !isWideLayout && <AppText role="meta">{`单独页面打开：${screen.billNo}`}</AppText>}
    </View>
  )
  // The narrow layout has no detail pane. This early return must stay below the hooks, since React
  // needs them to run in the same order when the width changes.
  if (!isWideLayout) return list
  // The key is the bill number, so picking another order mounts a fresh pane and no state or
  // scroll position carries over from the previous one.
  const detail = selection ? (
    <DetailPresentationProvider key={selectionKey} presentation="pane">
      <PageContainer withPadding>
        <AppText role="title">{selection.customer}</AppText>
        <AppText role="body">{selection.billNo}</AppText>
      </PageContainer>
    </DetailPresentationProvider>
  ) : (
    <MasterDetailEmptyPane />
  )
  return (
    <View style={styles.browser}>
      <MasterDetailSplit master={list} detail={detail} />
    </View>
  )
}

function PressCounter() {
  const [count, setCount] = useState(0)
  // Both surfaces use this handler, so a press that got through the disabled one would show in the
  // count.
  const press = () => setCount(count + 1)
  return (
    <View style={styles.row}>
      <PlatformPressable onPress={press} style={styles.surface}>
        <AppText role="body">{`按了 ${count} 次`}</AppText>
      </PlatformPressable>
      <PlatformPressable disabled onPress={press} style={styles.surface}>
        <AppText role="body" style={styles.disabled}>
          停用
        </AppText>
      </PlatformPressable>
    </View>
  )
}

const PANEL_TEXT = ['点击增减行数', '第二行', '第三行', '第四行']

/**
 * The remaining props are forwarded as given. The first sample passes neither direction nor
 * duration, so ExpandableSection applies its own defaults there.
 */
function Panel({
  label,
  ...section
}: { readonly label: string } & Pick<
  ComponentProps<typeof ExpandableSection>,
  'direction' | 'duration'
>) {
  const [isOpen, setOpen] = useState(false)
  // Lives in the panel rather than in the expanding content, so the number of lines survives
  // closing and reopening. Each press moves it through 1, 2, 3, 4 and back to 1, as (4 % 4) + 1 is
  // 1, which changes the content's height while it is open. The 4 must match the length of
  // PANEL_TEXT.
  const [lines, setLines] = useState(1)
  return (
    <View>
      <PlatformPressable
        aria-expanded={isOpen}
        onPress={() => setOpen(!isOpen)}
        style={styles.surface}
      >
        <AppText role="body">{label}</AppText>
      </PlatformPressable>
      <ExpandableSection expanded={isOpen} {...section}>
        <PlatformPressable onPress={() => setLines((lines % 4) + 1)} style={styles.panel}>
          <AppText role="body">{PANEL_TEXT.slice(0, lines).join('\n')}</AppText>
        </PlatformPressable>
      </ExpandableSection>
    </View>
  )
}

function Pages() {
  // The content fills its page with colour, so whatever space PageContainer reserves stands out as
  // an uncoloured strip inside the border.
  const content = (text: string) => (
    <View style={styles.pageContent}>
      <AppText role="meta">{text}</AppText>
    </View>
  )
  // Fixed insets replace the device's own for everything below, so the three pages can be compared
  // on hardware without system buttons. With 48 at the bottom, they differ in whether they stand
  // alone, have footer actions or are presented as a pane.
  return (
    <SafeAreaInsetsContext value={{ top: 24, bottom: 48, left: 0, right: 0 }}>
      <View style={styles.row}>
        <View style={styles.page}>
          <PageContainer>{content('独立页面')}</PageContainer>
        </View>
        <View style={styles.page}>
          <PageContainer hasFooterActions>{content('带底部操作')}</PageContainer>
        </View>
        <View style={styles.page}>
          <DetailPresentationProvider presentation="pane">
            <PageContainer withPadding>{content('详情窗格')}</PageContainer>
          </DetailPresentationProvider>
        </View>
      </View>
    </SafeAreaInsetsContext>
  )
}

const noop = () => undefined

/**
 * The browser and the sample pages have fixed heights because their content stretches to fill the
 * parent, and the surrounding scroll view offers no height to fill.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: Spacing.sm },
  browser: { height: 240 },
  order: { justifyContent: 'center', minHeight: 56, padding: Spacing.md },
  chosen: { backgroundColor: Colors.primary.light },
  surface: {
    flexGrow: 1,
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: Radius.item,
    backgroundColor: Colors.background.tertiary,
  },
  disabled: { color: Colors.text.disabled },
  panel: { minHeight: 44, justifyContent: 'center', padding: Spacing.md },
  page: { flex: 1, height: 140, borderWidth: 1, borderColor: Colors.border.light },
  pageContent: { flex: 1, backgroundColor: Colors.primary.light },
})

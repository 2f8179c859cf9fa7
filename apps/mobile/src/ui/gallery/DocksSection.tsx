/*
 * Lines up the bars that sit at the edges of business screens, each in several states, with
 * actions that do nothing. Small wrappers hold the typed text, so the inputs can be edited
 * although no screen stands behind them. Totals are ready-made strings, which lets the samples
 * include a negative amount, a very long one and a bare placeholder without any arithmetic.
 */
import { type ComponentProps, useState } from 'react'
import { AppText } from '../AppText'
import {
  BusinessDocumentFooter,
  type BusinessDocumentFooterProps,
} from '../business/BusinessDocumentFooter'
import { PRODUCT_CAMERA_LABEL_BARCODE } from '../business/cameraLabels'
import { IconButton } from '../business/IconButton'
import { PurchaseActionBar } from '../business/PurchaseActionBar'
import { SearchBar } from '../business/SearchBar'
import { DetailFooter, type DetailFooterIconAction } from '../detail/DetailFooter'
import { GalleryCard } from './GalleryCard'
import { GalleryStage } from './GalleryStage'

export function DocksSection() {
  return (
    <>
      <GalleryCard title="开单底栏">
        <GalleryStage>
          <Footer totalValue="¥0" />
          <Footer totalValue="¥1,299.50" isActionDisabled topContent={<TopContent />} />
          <Footer totalValue="¥-12345678.9" statsHorizontal />
          <Footer totalValue="¥12345678.90" isActionLoading />
          <Footer totalValue="¥320" customInputLabel="实收" />
          <Footer totalValue="--" flatDock topContent={<TopContent />} />
          <BusinessDocumentFooter
            totalLabel="应退总计"
            totalValue="¥96"
            actionLabel="确认退货"
            onAction={noop}
          />
        </GalleryStage>
      </GalleryCard>
      <GalleryCard title="详情底栏">
        <GalleryStage>
          <DetailFooter iconActions={ICON_ACTIONS} primaryAction={PRIMARY} />
          <DetailFooter iconActions={ICON_ACTIONS.slice(0, 2)} />
          <DetailFooter primaryAction={{ ...PRIMARY, disabled: true }} />
          <DetailFooter primaryAction={{ ...PRIMARY, loading: true }} />
        </GalleryStage>
      </GalleryCard>
      <GalleryCard title="商品搜索栏">
        <Search ocrReady onCamera={noop} />
        <Search
          showBorder
          useElevation
          rightAction={<IconButton icon="Filter" accessibilityLabel="筛选" />}
        />
        <Search toolbarShell hideCamera placeholder="工具栏" />
        <Search disabled ocrReady onCamera={noop} placeholder="停用" />
      </GalleryCard>
      <GalleryCard title="进货操作栏">
        <PurchaseActionBar cameraLabel="拍单据" onCamera={noop} onSelect={noop} />
        <PurchaseActionBar
          cameraLabel={PRODUCT_CAMERA_LABEL_BARCODE}
          cameraDisabled
          onCamera={noop}
          onSelect={noop}
        />
        <PurchaseActionBar cameraLabel="拍单据" disabled onCamera={noop} onSelect={noop} />
      </GalleryCard>
    </>
  )
}

/**
 * Must stay above PRIMARY and ICON_ACTIONS, which read it while the module loads. The components
 * may stand before it because they read it only when they render.
 */
const noop = () => undefined

/**
 * Keeps its own text, so typing in one sample leaves the others alone.
 */
function Footer(footer: Partial<BusinessDocumentFooterProps> & { readonly totalValue: string }) {
  const [text, setText] = useState('')
  // The same text drives one of two inputs: with customInputLabel, as in the 实收 sample, it becomes
  // the custom input, otherwise the remark. These props are spread before footer, so whatever a
  // sample passes itself takes precedence.
  const field = footer.customInputLabel
    ? { customInputValue: text, onCustomInputChange: setText }
    : { remark: text, onRemarkChange: setText }
  return (
    <BusinessDocumentFooter
      totalLabel="合计"
      actionLabel="提交"
      onAction={noop}
      {...field}
      {...footer}
    />
  )
}

function TopContent() {
  return <AppText role="body">3 款 · 12 件</AppText>
}

/**
 * The sample's props are spread first here, the reverse of Footer, so the local text and its
 * setter cannot be replaced and the bar stays editable from this state.
 */
function Search(bar: Partial<ComponentProps<typeof SearchBar>>) {
  const [text, setText] = useState('')
  return <SearchBar {...bar} searchText={text} onSearchTextChange={setText} />
}

const PRIMARY = { label: '收款', icon: 'Payment', onPress: noop }
/**
 * The order matters: the second footer takes slice(0, 2), which keeps print and the loading share
 * action but drops the disabled and the danger ones.
 */
const ICON_ACTIONS: readonly DetailFooterIconAction[] = [
  { key: 'print', icon: 'Printer', label: '打印', onPress: noop },
  { key: 'share', icon: 'Copy', label: '复制开单', onPress: noop, loading: true },
  { key: 'edit', icon: 'Pencil', label: '修改', onPress: noop, disabled: true },
  { key: 'void', icon: 'Cancel', label: '作废', onPress: noop, danger: true },
]

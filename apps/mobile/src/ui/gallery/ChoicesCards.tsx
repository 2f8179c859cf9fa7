/*
 * Tries out choices made in dialogs. `Alerts` opens alerts with different numbers of buttons,
 * waits for the promise of each and prints what was chosen. `CustomerList` puts a searchable list
 * of 500 rows into a dialog to show how a long list fits there. The two cards share no state.
 */
import type { ListRenderItem } from '@shopify/flash-list'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { showAlert } from '../../platform/alert'
import type { AlertButton } from '../../platform/alertQueue'
import { AppText } from '../AppText'
import { presentCancellableAlertChoice } from '../alerts/presentCancellableAlertChoice'
import { PlatformPressable } from '../containers/PlatformPressable'
import { KeyboardSafeDialog } from '../dialogs/KeyboardSafeDialog'
import { SearchInput } from '../inputs/SearchInput'
import { AppFlashList } from '../lists/AppFlashList'
import { Colors, Spacing } from '../tokens'
import { GalleryButtons } from './GalleryButtons'
import { GalleryCard } from './GalleryCard'

export function ChoicesCards() {
  return (
    <>
      <GalleryCard title="提醒与选择">
        <Alerts />
      </GalleryCard>
      <GalleryCard title="列表对话框">
        <CustomerList />
      </GalleryCard>
    </>
  )
}

const CANCEL: AlertButton = { text: '取消', style: 'cancel' }
const DELETE: AlertButton = { text: '删除', style: 'destructive' }

function Alerts() {
  const [answer, setAnswer] = useState('')
  // Works in two steps: the outer call runs during render and fixes title, buttons and message,
  // and the function it returns runs on the press.
  const ask =
    (title: string, buttons: readonly AlertButton[], message = '') =>
    async () => {
      // The `message` key is added only when there is text for it. Spreading the falsy result of
      // `&&` adds nothing, so the alert gets no blank message.
      const button = await showAlert({ title, ...(message && { message }), buttons })
      // Covers an alert that ends without a button as well as a button without a text.
      setAnswer(button?.text ?? '没有选择')
    }
  const chooseSupplier = async () => {
    // Values are the index plus one. The check below tests for truthiness, so a first supplier
    // with value 0 would read as no choice; with 1 it reads "第 1 家".
    const supplier = await presentCancellableAlertChoice({
      title: '选择供应商',
      message: '商品“A1024”有多个供应商，请选择：',
      actions: SUPPLIERS.map((text, value) => ({ text, value: value + 1 })),
    })
    setAnswer(supplier ? `第 ${supplier} 家` : '没有选择')
  }
  return (
    <>
      <GalleryButtons
        actions={{
          一个按钮: ask('已保存', []),
          两个按钮: ask('删除商品？', [CANCEL, DELETE], '删除后，这件商品不再出现在销售和进货中。'),
          三个按钮: ask('购物车里还有商品', [CANCEL, { text: '直接替换' }, { text: '先挂单' }]),
          四个按钮: ask(
            '支付方式',
            ['微信', '现金', '支付宝', '其他'].map((text) => ({ text })),
          ),
          很多供应商: chooseSupplier,
          长消息: ask('部分内容未能同步', [], '销售单 XS20260301-0001\n'.repeat(40)),
        }}
      />
      <AppText role="meta">{answer}</AppText>
    </>
  )
}

/**
 * Two names and twelve generated ones, 14 in all, numbered from 1 in the dialog.
 */
const SUPPLIERS = [
  '白马服装城 A 座 1108 (默认)',
  '王府井百货',
  ...Array.from({ length: 12 }, (_, index) => `杭州四季青 ${index + 1} 号档口`),
]

/**
 * The names are their own list keys through `keyExtractor={String}`, so they have to stay unique.
 */
const CUSTOMERS = Array.from({ length: 500 }, (_, index) => `客户 ${index + 1}`)

function CustomerList() {
  const [isOpen, setOpen] = useState(false)
  const [text, setText] = useState('')
  // Only hides the dialog. The search text lives outside it and is still there at the next
  // opening. Pressing a customer does just this too; the choice isn't kept.
  const close = () => setOpen(false)
  const renderItem: ListRenderItem<string> = ({ item }) => (
    <PlatformPressable onPress={close} style={styles.row}>
      <AppText role="body">{item}</AppText>
    </PlatformPressable>
  )
  // The filter runs over all 500 names on each render and matches anywhere in the name: typing 50
  // leaves six, namely 50, 150, 250, 350, 450 and 500.
  return (
    <>
      <GalleryButtons actions={{ '500 位客户': () => setOpen(true) }} />
      <KeyboardSafeDialog ownsScroll visible={isOpen} title="选择客户" onDismiss={close}>
        <View style={styles.search}>
          <SearchInput value={text} onChangeText={setText} placeholder="搜索客户" />
        </View>
        <AppFlashList
          data={CUSTOMERS.filter((name) => name.includes(text))}
          renderItem={renderItem}
          keyExtractor={String}
          estimatedItemSize={48}
          style={styles.list}
        />
      </KeyboardSafeDialog>
    </>
  )
}

/**
 * The list asks for the height of all its rows, 48 times 500 or 24000, and `flexShrink` cuts that
 * down to the room the dialog has. The height doesn't follow the search, so the list keeps its
 * size while rows drop out. The 48 also stands in `minHeight` and `estimatedItemSize`; change them
 * together.
 */
const styles = StyleSheet.create({
  list: { flexShrink: 1, height: 48 * CUSTOMERS.length },
  search: { paddingHorizontal: 20, paddingBottom: Spacing.sm },
  row: {
    justifyContent: 'center',
    minHeight: 48,
    paddingHorizontal: 20,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: Colors.border.light,
  },
})

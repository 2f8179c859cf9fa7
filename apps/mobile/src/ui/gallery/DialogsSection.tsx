/*
 * Puts live dialogs on the gallery page, opened by buttons and fed from local state, next to
 * panels imported from sibling modules. Both dialog groups keep the name of the open dialog in one
 * state value: a button sets it, the visible flags test it, and clearing it closes the dialog. The
 * delete dialog can lead on to a stock notice, while the value dialogs hand their confirmed input
 * back to lines of text on the card.
 */
import { useState } from 'react'
import { AppText } from '../AppText'
import { formatDate } from '../dates'
import { DialogActions } from '../dialogs/DialogActions'
import { InputValueDialog } from '../dialogs/InputValueDialog'
import { KeyboardSafeDialog, type KeyboardSafeDialogProps } from '../dialogs/KeyboardSafeDialog'
import { ChoicesCards } from './ChoicesCards'
import { GalleryButtons } from './GalleryButtons'
import { GalleryCard } from './GalleryCard'
import { SlidingLayer } from './SlidingLayer'

const SHORT = '删除后，这件商品不再出现在销售和进货中。'

/**
 * The keys serve three times: as button captions, as the value of shown and as the lookup for
 * extra props. An entry is spread after the default title, so 长内容 replaces 删除商品, but visible,
 * onDismiss and actions come later and win over it.
 */
const FRAMES: Readonly<Record<string, Partial<KeyboardSafeDialogProps>>> = {
  居中: {},
  靠上: { placement: 'top', headerVariant: 'bar' },
  靠下: { placement: 'bottom', bottomOffset: 24 },
  长内容: { title: '一个写得很长、在手机上一行放不下的标题' },
  固定高度: { fixedHeight: 320 },
}

export function DialogsSection() {
  return (
    <>
      <GalleryCard title="对话框">
        <Dialogs />
      </GalleryCard>
      <GalleryCard title="填一个值">
        <ValueDialogs />
      </GalleryCard>
      <ChoicesCards />
      <GalleryCard title="从下方滑入">
        <SlidingLayer />
      </GalleryCard>
    </>
  )
}

/**
 * Confirming the deletion opens the stock notice without clearing shown, so the first dialog stays
 * open and cancelling the notice returns to it. For 长内容 the 20-character body is repeated 40
 * times, which gives 800 characters to overflow the frame.
 */
function Dialogs() {
  const [shown, setShown] = useState<string>()
  const [isAsking, setAsking] = useState(false)
  const close = () => setShown(undefined)
  const names = Object.keys(FRAMES)
  return (
    <>
      <GalleryButtons
        actions={Object.fromEntries(names.map((name) => [name, () => setShown(name)]))}
      />
      <KeyboardSafeDialog
        title="删除商品"
        {...FRAMES[shown ?? '']}
        visible={shown !== undefined}
        onDismiss={close}
        actions={
          <DialogActions
            confirmLabel="删除"
            isDestructive
            onCancel={close}
            onConfirm={() => setAsking(true)}
          />
        }
      >
        <AppText role="body">{shown === '长内容' ? SHORT.repeat(40) : SHORT}</AppText>
      </KeyboardSafeDialog>
      <KeyboardSafeDialog
        title="还有库存 12 件"
        visible={isAsking}
        onDismiss={() => setAsking(false)}
        actions={<DialogActions isDisabled onCancel={() => setAsking(false)} onConfirm={close} />}
      >
        <AppText role="body">清空库存后才能删除。</AppText>
      </KeyboardSafeDialog>
    </>
  )
}

function ValueDialogs() {
  const [shown, setShown] = useState<'discount' | 'remark'>()
  const [discount, setDiscount] = useState('12.5')
  // Months count from zero, so this is 31 January 2024 in local time. The three values share one
  // state because a confirmation delivers them together.
  const [remark, setRemark] = useState({
    text: '加急',
    day: new Date(2024, 0, 31),
    isChosen: false,
  })
  const close = () => setShown(undefined)
  return (
    <>
      <GalleryButtons
        actions={{ 优惠: () => setShown('discount'), 备注: () => setShown('remark') }}
      />
      <AppText role="meta">{`优惠 ${discount}`}</AppText>
      <AppText role="meta">
        {`备注 ${remark.text} ${formatDate(remark.day)}${remark.isChosen ? ' 已选日期' : ''}`}
      </AppText>
      <InputValueDialog
        type="discount"
        visible={shown === 'discount'}
        value={discount}
        contextInfo="应收 ¥1,299.50"
        onCancel={close}
        onConfirm={(text) => {
          setDiscount(text)
          close()
        }}
      />
      <InputValueDialog
        type="remark"
        visible={shown === 'remark'}
        value={remark.text}
        calendarDay={remark.day}
        onCancel={close}
        onConfirm={(text, { calendarDay, calendarDayConfirmed }) => {
          setRemark({ text, day: calendarDay, isChosen: calendarDayConfirmed })
          close()
        }}
      />
    </>
  )
}

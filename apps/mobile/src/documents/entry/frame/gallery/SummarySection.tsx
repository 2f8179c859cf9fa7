import { safeSubtract } from '@corvane/shared/money'
import { useState } from 'react'
import { AppText } from '../../../../ui/AppText'
import { EntryFrame } from '../../../../ui/entry/EntryFrame'
import { GalleryButtons } from '../../../../ui/gallery/GalleryButtons'
import { useSmartLayout } from '../../../../ui/services/useSmartLayout'
import { EmptyLines } from '../EmptyLines'
import { IN_FULL, settle, USUAL_PAYMENT_METHOD } from '../formFields'
import { OrderSummarySection, type OrderSummarySectionProps } from '../OrderSummarySection'
import { SuccessDialog } from '../SuccessDialog'

/** What all entry screens have below their lines, with the words of each. */
export function SummarySection() {
  const { isFooterFocused, footerFocusProps } = useSmartLayout()
  const [scene, setScene] = useState<keyof typeof SCENES>('销售')
  const [isWritten, setWritten] = useState(false)
  const [remark, setRemark] = useState('')
  const [day, setDay] = useState<Date>()
  const [method, setMethod] = useState(USUAL_PAYMENT_METHOD)
  const [discount, setDiscount] = useState(0)
  const [paid, setPaid] = useState('')
  const { payableLabel, paidLabel, readOnly, ...look } = SCENES[scene]
  const goods = scene === '大额' ? 12_345_678.9 : 590.5
  const amount = safeSubtract(goods, discount)
  const choose = (name: keyof typeof SCENES) => () => setScene(name)
  const settled = settle(amount, readOnly ? IN_FULL : paid)
  return (
    <EntryFrame
      isFooterFocused={isFooterFocused}
      header={
        <GalleryButtons
          actions={{
            散户: choose('散户'),
            销售: choose('销售'),
            进货: choose('进货'),
            大额: choose('大额'),
            退换: choose('退换'),
            采购退货: choose('采购退货'),
          }}
        />
      }
      footer={
        <OrderSummarySection
          {...look}
          payable={{ label: payableLabel, amount, masked: scene === '采购退货' }}
          settlement={
            paidLabel && {
              discount: {
                amount: discount,
                onChange: setDiscount,
                cap: goods,
                inputId: 'discount',
              },
              paid: {
                label: paidLabel,
                text: settled.paidText,
                onChange: setPaid,
                readOnly,
                due: settled.due,
                balance: 0,
                inputId: 'paid',
              },
              method,
              onMethodChange: setMethod,
            }
          }
          remark={remark}
          onRemarkChange={setRemark}
          day={day}
          onDayChange={setDay}
          remarkInputId="remark"
          focusProps={footerFocusProps}
          confirm={{ ...look.confirm, onPress: () => setWritten(true) }}
        />
      }
    >
      <EmptyLines icon="PackageMinus" title="暂无退货商品" hint="扫条码或选款添加商品">
        <AppText role="meta">{scene}</AppText>
      </EmptyLines>
      {isWritten && (
        <SuccessDialog
          title="开单成功"
          billNo="SO202612230001"
          amount={{ label: '实收金额', yuan: settled.paid }}
          onPrint={() => setWritten(false)}
          onNext={() => setWritten(false)}
        />
      )}
    </EntryFrame>
  )
}

interface SceneWords extends Pick<OrderSummarySectionProps, 'stats'> {
  readonly payableLabel: string
  readonly paidLabel?: '实收' | '实付' | '实退'
  readonly readOnly?: boolean
  readonly confirm: { readonly label: string }
}

const PIECES = [{ value: '3款' }, { value: '12件' }]

const SCENES: Readonly<
  Record<'散户' | '销售' | '进货' | '大额' | '退换' | '采购退货', SceneWords>
> = {
  散户: {
    stats: PIECES,
    payableLabel: '应收',
    paidLabel: '实收',
    readOnly: true,
    confirm: { label: '确认开单' },
  },
  销售: { stats: PIECES, payableLabel: '应收', paidLabel: '实收', confirm: { label: '确认开单' } },
  进货: { stats: PIECES, payableLabel: '应付', paidLabel: '实付', confirm: { label: '确认进货' } },
  大额: {
    stats: [{ value: '138款' }, { value: '12890件' }],
    payableLabel: '应付',
    paidLabel: '实付',
    confirm: { label: '确认进货' },
  },
  退换: {
    stats: [
      { label: '退货', value: '¥1280' },
      { label: '换货', value: '¥689.5' },
    ],
    payableLabel: '应退',
    paidLabel: '实退',
    confirm: { label: '确认提交' },
  },
  采购退货: { stats: PIECES, payableLabel: '应退总计', confirm: { label: '确认退货' } },
}

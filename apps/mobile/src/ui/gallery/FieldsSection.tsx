/*
 * Shows text fields, a quantity stepper and an inline date wheel as controlled inputs on local
 * state. The empty samples share one string, so typing in one fills the other, while the filled
 * samples keep a constant value. Number and date have states of their own.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { TouchArea } from '../containers/TouchArea'
import { qtyStepButtonBoxStyle } from '../density/tables'
import { useQtyStepButtonChrome } from '../density/useDensityTokens'
import { DialogField, FormTextField } from '../dialogs/fields'
import { InlineLocalDateWheel } from '../dialogs/InlineLocalDateWheel'
import { AppIcon } from '../icons/AppIcon'
import { Colors, Spacing } from '../tokens'
import { GalleryCard } from './GalleryCard'

export function FieldsSection() {
  const [text, setText] = useState('')
  // This is 31 January 2024, as months count from zero, and the latest day passed to the wheel is
  // 15 March 2024. Starting on the 31st puts a shorter month, February with 29 days, one step
  // away.
  const [day, setDay] = useState(new Date(2024, 0, 31))
  const field = { value: text, onChangeText: setText }
  const filled = { value: '黑色衬衫', onChangeText: setText }
  return (
    <>
      <GalleryCard title="对话框里的字段">
        <DialogField label="加价率" placeholder="例如 1.5" {...field} />
        <DialogField label="颜色名称" {...filled} />
        <DialogField label="有错误" error="这个名称已经用过" {...filled} />
        <DialogField label="不可改" editable={false} {...filled} />
      </GalleryCard>
      <GalleryCard title="表单字段">
        <FormTextField label="供应商名称" {...field} />
        <FormTextField label="商品名称" {...filled} />
      </GalleryCard>
      <GalleryCard title="步进按钮">
        <QuantityStepper />
      </GalleryCard>
      <GalleryCard title="日期">
        <InlineLocalDateWheel
          label="单据日期"
          value={day}
          latestDay={new Date(2024, 2, 15)}
          onChange={setDay}
        />
      </GalleryCard>
    </>
  )
}

function QuantityStepper() {
  // Starts at 1 and cannot fall below 0, because the minus button is disabled at that value. There
  // is no upper limit.
  const [quantity, setQuantity] = useState(1)
  return (
    <View style={styles.stepper}>
      <StepButton
        icon="Remove"
        label="减少"
        disabled={quantity === 0}
        onPress={() => setQuantity(quantity - 1)}
      />
      <AppText role="numeric" style={styles.quantity}>
        {quantity}
      </AppText>
      <StepButton icon="Add" label="增加" onPress={() => setQuantity(quantity + 1)} />
    </View>
  )
}

function StepButton(props: {
  readonly icon: string
  readonly label: string
  readonly disabled?: boolean
  readonly onPress: () => void
}) {
  const { icon, label, disabled = false, onPress } = props
  // Box and icon sizes come from the same hook, so they change together with the density.
  const { size, iconSize } = useQtyStepButtonChrome()
  return (
    <TouchArea
      accessibilityLabel={label}
      disabled={disabled}
      hitSlop={STEP_MARGIN}
      onPress={onPress}
      style={[styles.step, qtyStepButtonBoxStyle(size)]}
    >
      <AppIcon
        name={icon}
        size={iconSize}
        color={disabled ? Colors.text.disabled : Colors.primary.main}
      />
    </TouchArea>
  )
}

/**
 * Widens the touch area by 10 on each side: a box of 24 would respond over 44 by 44. The number
 * between the buttons is at least 32 wide, more than the two facing margins of 10, so the areas do
 * not overlap.
 */
const STEP_MARGIN = { top: 10, bottom: 10, left: 10, right: 10 } as const

/**
 * The minimum width and equal-width digits keep the buttons from shifting when the number goes
 * from 9 to 10.
 */
const styles = StyleSheet.create({
  stepper: { flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  step: {
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.background.tertiary,
  },
  quantity: { minWidth: 32, textAlign: 'center', fontVariant: ['tabular-nums'] },
})

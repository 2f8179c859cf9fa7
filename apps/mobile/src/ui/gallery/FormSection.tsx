/*
 * Frames a customer form in the keyboard-safe screen, with cards for the inputs and a save button
 * in the footer. The fields are independent states, and nothing is validated or sent anywhere.
 */
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { PillChips } from '../choices/PillChips'
import { DetailCard } from '../detail/DetailCard'
import { DetailFooter } from '../detail/DetailFooter'
import { FormTextField, OpsFormLabel } from '../dialogs/fields'
import { inputFieldSharedStyles } from '../inputs/styles'
import { KeyboardSafeFormScreen } from '../layout/KeyboardSafeFormScreen'
import { Spacing } from '../tokens'

/**
 * The literal types kept by as const give the method state its union of four values. Without it,
 * value would widen to string and a misspelt method would compile.
 */
const METHODS = [
  { value: 'wechat', label: '微信' },
  { value: 'cash', label: '现金' },
  { value: 'alipay', label: '支付宝' },
  { value: 'other', label: '其他' },
] as const

/** A form as its screen will frame it. */
export function FormSection() {
  const [name, setName] = useState('王小姐')
  const [phone, setPhone] = useState('')
  // Also serves as the sign that saving worked: the button replaces whatever was typed here with
  // 已保存.
  const [remark, setRemark] = useState('')
  const [method, setMethod] = useState<(typeof METHODS)[number]['value']>('wechat')
  return (
    <KeyboardSafeFormScreen
      contentContainerStyle={styles.content}
      footer={
        <DetailFooter primaryAction={{ label: '保存', onPress: () => setRemark('已保存') }} />
      }
    >
      <DetailCard title="基本信息">
        <FormTextField label="客户名称" value={name} onChangeText={setName} />
        <FormTextField
          label="手机号"
          keyboardType="phone-pad"
          value={phone}
          onChangeText={setPhone}
        />
      </DetailCard>
      <DetailCard title="收款">
        <OpsFormLabel style={inputFieldSharedStyles.dialogLabel}>支付方式</OpsFormLabel>
        <PillChips options={METHODS} value={method} onChange={setMethod} />
      </DetailCard>
      <DetailCard title="备注">
        <FormTextField label="备注" value={remark} onChangeText={setRemark} />
      </DetailCard>
    </KeyboardSafeFormScreen>
  )
}

const styles = StyleSheet.create({ content: { paddingVertical: Spacing.md } })

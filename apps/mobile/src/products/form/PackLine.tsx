import { formatPackUnitSuffix } from '@corvane/shared/catalog'
import { QUANTITY_INTEGER } from '@corvane/shared/recognition'
import type { Ref } from 'react'
import { StyleSheet, View } from 'react-native'
import { useInlineEditContext } from '../../cart/ui/edit/InlineEditContext'
import { AppText } from '../../ui/AppText'
import { PillChips } from '../../ui/choices/PillChips'
import { FieldNote } from '../../ui/inputs/FieldNote'
import {
  SmartVoiceInput,
  type SmartVoiceInputHandle,
  type SmartVoiceInputProps,
} from '../../ui/inputs/SmartVoiceInput'
import { Colors, Spacing } from '../../ui/tokens'
import type { ProductPackForm } from './useProductPackForm'

/** 「1 盒 = 12 个」, and whether the form shows packs or pieces. */
export function PackLine({
  packForm,
  error,
  ratioRef,
}: {
  readonly packForm: ProductPackForm
  readonly error: string | undefined
  readonly ratioRef: Ref<SmartVoiceInputHandle>
}) {
  const { packUnitName, packRatioText, hasConversion, isPackPrice } = packForm
  return (
    <View>
      <View style={styles.line}>
        <AppText role="body">1</AppText>
        <SmallField
          voiceFeedbackLabel="包装单位"
          value={packUnitName}
          onChangeText={packForm.setPackUnitName}
          onBlur={packForm.commitPackUnitName}
        />
        <AppText role="body">=</AppText>
        <SmallField
          ref={ratioRef}
          voiceFeedbackLabel="每包个数"
          placeholder="几"
          keyboardType="number-pad"
          voicePurposeId={QUANTITY_INTEGER}
          maxLength={MOST_DIGITS}
          error={error !== undefined}
          value={packRatioText}
          onChangeText={packForm.setPackRatioText}
          onBlur={() => packForm.commitPackRatio()}
        />
        <AppText role="body">个</AppText>
        {hasConversion && (
          <View style={styles.switch}>
            <PackViewUnitToggle
              packUnitName={packUnitName}
              isPackPrice={isPackPrice}
              onChange={packForm.setViewIsPackUnit}
            />
          </View>
        )}
      </View>
      <FieldNote isError>{error}</FieldNote>
    </View>
  )
}

function PackViewUnitToggle({
  packUnitName,
  isPackPrice,
  onChange,
}: {
  readonly packUnitName: string
  readonly isPackPrice: boolean
  readonly onChange: (isPack: boolean) => void
}) {
  const { runWithFinalizedEdits } = useInlineEditContext()
  return (
    <PillChips
      compact
      options={[
        { value: 'pack', label: `按${formatPackUnitSuffix(packUnitName)}` },
        { value: 'piece', label: '按个' },
      ]}
      value={isPackPrice ? 'pack' : 'piece'}
      onChange={runWithFinalizedEdits((unit: 'pack' | 'piece') => onChange(unit === 'pack'))}
    />
  )
}

function SmallField(props: SmartVoiceInputProps) {
  return (
    <SmartVoiceInput
      dense
      selectTextOnFocus
      showIcon={false}
      {...props}
      containerStyle={styles.field}
      inputStyle={styles.text}
    />
  )
}

const MOST_DIGITS = 4

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  field: { width: 64, borderColor: Colors.border.light },
  text: { textAlign: 'center' },
  switch: { marginLeft: 'auto' },
})

/*
 * Lays out the partner form and leaves its state and saving to usePartnerForm. Edits go from the
 * inputs through setField or dispatch into the reducer, and the new values and errors come back as
 * props. Tags are shown for customers only, and the opening balance only while no partner exists
 * yet. The footer button runs the save and shows that it is under way.
 */
import type { PartnerType } from '@corvane/shared/ledger'
import { StyleSheet } from 'react-native'
import { OfflineNote } from '../../ui/business/OfflineNote'
import { CardField } from '../../ui/detail/CardField'
import { DetailCard } from '../../ui/detail/DetailCard'
import { DetailFooter } from '../../ui/detail/DetailFooter'
import { KeyboardSafeFormScreen } from '../../ui/layout/KeyboardSafeFormScreen'
import { Spacing } from '../../ui/tokens'
import { OpeningBalanceFields } from './OpeningBalanceFields'
import { TagFields } from './TagFields'
import { type PartnerFormTarget, usePartnerForm } from './usePartnerForm'

/** One form for customers and suppliers, new and known ones. */
export function PartnerForm(target: PartnerFormTarget) {
  const { partnerType, existing } = target
  // The whole target is passed on, since the hook also needs the callbacks and initial values that
  // are not used here.
  const { values, errors, isSubmitting, setField, dispatch, save, hidesPhone } =
    usePartnerForm(target)
  // Ties an input to its value, its error and its setter by one name, so the three cannot point to
  // different fields. It is spread first, and the label and keyboard settings are added after it.
  const field = (name: 'name' | 'phone' | 'address' | 'remark') => ({
    value: values[name],
    error: errors[name],
    onChangeText: (text: string) => setField(name, text),
  })
  return (
    <KeyboardSafeFormScreen
      contentContainerStyle={styles.content}
      footer={
        <DetailFooter primaryAction={{ label: '保存', onPress: save, loading: isSubmitting }} />
      }
    >
      <OfflineNote />
      <DetailCard title="基本信息">
        <CardField {...field('name')} label={NAME_LABELS[partnerType]} autoFocus={!existing} />
        {!hidesPhone && (
          <CardField
            {...field('phone')}
            {...(partnerType === 'customer' ? { label: '手机号' } : optional('手机号'))}
            keyboardType="phone-pad"
          />
        )}
        <CardField {...field('address')} {...optional('地址')} />
        <CardField {...field('remark')} {...optional('备注')} isLast />
      </DetailCard>
      {partnerType === 'customer' && (
        <TagFields
          tags={values.tags}
          newTag={values.newTagInput}
          onToggle={(tag) => dispatch({ type: 'ToggleTag', tag })}
          onChangeNewTag={(text) => setField('newTagInput', text)}
          onAddNewTag={() => dispatch({ type: 'AddNewTag' })}
        />
      )}
      {!existing && (
        <OpeningBalanceFields
          partnerType={partnerType}
          debt={values.openingDebt}
          prepayment={values.openingPrepayment}
          error={errors.openingDebt}
          onChangeDebt={(text) => setField('openingDebt', text)}
          onChangePrepayment={(text) => setField('openingPrepayment', text)}
        />
      )}
    </KeyboardSafeFormScreen>
  )
}

/**
 * The Record type makes the compiler ask for a label when a partner type is added.
 */
const NAME_LABELS: Readonly<Record<PartnerType, string>> = {
  customer: '客户名称',
  supplier: '供应商名称',
}

/** Says before the first attempt to save which fields may stay empty. */
const optional = (label: string) => ({ label: `${label}（选填）`, voiceFeedbackLabel: label })

const styles = StyleSheet.create({ content: { paddingVertical: Spacing.md } })

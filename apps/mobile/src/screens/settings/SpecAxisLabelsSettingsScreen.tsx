/*
 * Lets the user rename the two variant axes and saves both names together. Stored labels come from
 * the settings hook, and edits lie over them as a partial object until they are saved. Saving
 * trims the names, has them checked by refuse, and goes back once the request has succeeded.
 */
import {
  DEFAULT_SPEC_AXIS_LABELS,
  SPEC_AXIS_LABEL_MAX_LENGTH,
  type SpecAxisLabels,
} from '@corvane/shared/records'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { showAlert } from '../../platform/alert'
import { attempt } from '../../services/errors/attempt'
import { useSpecAxisLabelsSettingsControls } from '../../services/settings/useSpecAxisLabelsSettingsControls'
import { AppText } from '../../ui/AppText'
import { DetailFooter } from '../../ui/detail/DetailFooter'
import { KeyboardSafeFormScreen } from '../../ui/layout/KeyboardSafeFormScreen'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { Colors } from '../../ui/tokens'
import { FormField } from './FormField'
import { SettingsCard } from './SettingsCard'
import { formPageStyle } from './settingsRowStyles'

/** What the business calls the two things in which a product's variants differ. */
export function SpecAxisLabelsSettingsScreen() {
  const navigation = useMainNavigation()
  const { labels, saveLabels, isUpdating } = useSpecAxisLabelsSettingsControls()
  // What the server says meanwhile must not take away what is being typed.
  const [changes, setChanges] = useState<Partial<SpecAxisLabels>>({})
  // Edited keys win over stored ones. If the stored names are 颜色 and 尺码 and just the second was
  // changed to 码子, the result is 颜色 and 码子, and a later change of the stored first name still
  // shows through.
  const typed = { ...labels, ...changes }

  // Both names are sent even if one was edited, since the untouched one is taken from the stored
  // labels.
  const save = async () => {
    const names = { color: typed.color.trim(), size: typed.size.trim() }
    // The check sees trimmed names, so a field holding just spaces counts as empty and outer
    // spaces do not count towards the length.
    const refusal = refuse(Object.values(names))
    if (refusal) return void showAlert({ title: '提示', message: refusal })
    // When the attempt does not succeed the screen stays open with the typed names still in
    // changes, so the user can try again.
    if (await attempt('保存失败', () => saveLabels(names))) navigation.goBack()
  }
  return (
    <KeyboardSafeFormScreen
      contentContainerStyle={formPageStyle}
      footer={
        <DetailFooter
          primaryAction={{
            label: isUpdating ? '保存中…' : '保存',
            disabled: isUpdating,
            onPress: () => void save(),
          }}
        />
      }
    >
      <AppText role="body" style={styles.description}>
        自定义商品两个规格轴在界面上的展示名称，不影响系统内部数据结构。
      </AppText>
      <SettingsCard>
        <FormField
          maxLength={SPEC_AXIS_LABEL_MAX_LENGTH}
          label="第一规格名称"
          placeholder={DEFAULT_SPEC_AXIS_LABELS.color}
          value={typed.color}
          onChangeText={(color) => setChanges({ ...changes, color })}
        />
        <FormField
          maxLength={SPEC_AXIS_LABEL_MAX_LENGTH}
          label="第二规格名称"
          placeholder={DEFAULT_SPEC_AXIS_LABELS.size}
          value={typed.size}
          onChangeText={(size) => setChanges({ ...changes, size })}
        />
      </SettingsCard>
    </KeyboardSafeFormScreen>
  )
}

/**
 * Returns the message to show, or undefined if the names can be saved.
 */
function refuse(names: readonly string[]): string | undefined {
  // Emptiness is tested before length, so one empty and one overlong name give the message about
  // the empty one.
  if (names.includes('')) return '请填写两个规格名称'
  // A name of exactly the maximum length passes. The form fields carry the same limit, and this
  // covers names that did not come from typing, such as stored labels.
  const isTooLong = names.some((name) => name.length > SPEC_AXIS_LABEL_MAX_LENGTH)
  return isTooLong ? `规格名称最多 ${SPEC_AXIS_LABEL_MAX_LENGTH} 个字符` : undefined
}

const styles = StyleSheet.create({
  description: { color: Colors.text.secondary },
})

/*
 * Lets the user pick customer tags as chips or type a new one. The chosen tags and the typed text
 * belong to the parent; this component only joins them with the tags defined for the tenant and
 * reports single toggles and additions. The submit key and the button both call onAddNewTag.
 */
import { useMemo } from 'react'
import { StyleSheet, View } from 'react-native'
import { uniqueStrings } from '../../database/projections/unique'
import { normalizeCustomerTagName } from '../../queries/partners/customerTags'
import { useAppSession } from '../../services/session/useAppSession'
import { ActionButton } from '../../ui/business/ActionButton'
import { PillChips } from '../../ui/choices/PillChips'
import { DetailCard } from '../../ui/detail/DetailCard'
import { FormTextField } from '../../ui/dialogs/fields'
import { Spacing } from '../../ui/tokens'
import { useCustomerTags } from '../data/useCustomerTags'

interface TagFieldsProps {
  readonly tags: readonly string[]
  /**
   * The text as typed; it becomes a tag only when the parent handles onAddNewTag.
   */
  readonly newTag: string
  readonly onToggle: (tag: string) => void
  readonly onChangeNewTag: (text: string) => void
  readonly onAddNewTag: () => void
}

export function TagFields({ tags, newTag, onToggle, onChangeNewTag, onAddNewTag }: TagFieldsProps) {
  const { tenantId } = useAppSession()
  const { tags: definitions } = useCustomerTags(tenantId)
  // Chosen tags are added to the defined ones, so a tag just typed, or one whose definition is
  // gone, still has a chip and can be taken off. Defined 'VIP' and chosen 'VIP', '批发' give two
  // chips.
  const options = useMemo(() => {
    const known = definitions.map(({ name }) => normalizeCustomerTagName(name))
    return uniqueStrings([...known, ...tags]).map((name) => ({ value: name, label: name }))
  }, [definitions, tags])
  return (
    <DetailCard title="标签">
      {options.length > 0 && (
        <PillChips
          multiple
          options={options}
          value={tags}
          onChange={(chosen) => {
            // The chips report the whole new selection, while the parent wants the one tag that
            // changed. From ['VIP'] to ['VIP', '批发'] the first difference is '批发', which is then
            // toggled.
            const changed = options.find(
              ({ value }) => chosen.includes(value) !== tags.includes(value),
            )
            if (changed) onToggle(changed.value)
          }}
        />
      )}
      <View style={[styles.row, options.length > 0 && styles.below]}>
        <FormTextField
          label="新标签"
          value={newTag}
          onChangeText={onChangeNewTag}
          onSubmitEditing={onAddNewTag}
          containerStyle={styles.input}
        />
        <ActionButton
          size="small"
          variant="outline"
          disabled={newTag.trim() === ''}
          onPress={onAddNewTag}
        >
          添加
        </ActionButton>
      </View>
    </DetailCard>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: Spacing.md },
  below: { marginTop: Spacing.md },
  input: { flex: 1, minWidth: 0, marginBottom: 0 },
})

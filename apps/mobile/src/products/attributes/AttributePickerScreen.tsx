/*
 * Lets the user pick colours or sizes for a product and hands the choice back to whoever opened
 * the session. The typed text is split into names, which both filter the pills and can be added at
 * once; those without a match are created. The reducer holds selection, query and the state of
 * submitting, while the field keeps its own raw text. Pressing done takes what still stands in the
 * field, resolves the session with the items and goes back.
 */
import {
  cleanAttributeName,
  findNamedAttribute,
  isSkipSkuAttributeName,
  specAxisNoun,
} from '@corvane/shared/catalog'
import { ATTRIBUTE_SIZE_FIELD, PLAIN_TEXT_FIELD } from '@corvane/shared/recognition'
import { useEffect, useMemo, useReducer, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { sortAttributes } from '../../cart/attributeFrequency'
import {
  type AttributePickerSession,
  getAttributePickerSession,
  resolveAttributePicker,
} from '../../cart/ui/attributes/pickerSession'
import { useAttributeActions } from '../../cart/ui/attributes/useAttributeActions'
import { attributePickerNewName } from '../../cart/ui/matrix/voiceLabels'
import { type AttributeItem, useAttributeStore } from '../../cart/ui/stores/attributeStore'
import { ErrorHandler } from '../../services/errors/errorHandler'
import { useSpecAxisLabels } from '../../services/settings/specAxisLabels'
import { AppText } from '../../ui/AppText'
import { ActionButton } from '../../ui/business/ActionButton'
import { EmptyState } from '../../ui/business/EmptyState'
import { PillChips } from '../../ui/choices/PillChips'
import { DetailCard } from '../../ui/detail/DetailCard'
import { DetailFooter } from '../../ui/detail/DetailFooter'
import { FormTextField } from '../../ui/dialogs/fields'
import type { SmartVoiceInputHandle } from '../../ui/inputs/SmartVoiceInput'
import { KeyboardSafeFormScreen } from '../../ui/layout/KeyboardSafeFormScreen'
import { goBack } from '../../ui/navigation/navigationRef'
import { Colors, Spacing } from '../../ui/tokens'
import { offeredAttributes } from './offered'
import { initialPickerState, pickerReducer } from './pickerReducer'
import { usePurchaseFrequencies } from './usePurchaseFrequencies'

/** Chooses the colours or the sizes of a product. Those that the shop doesn't have yet are typed here. */
export function AttributePickerScreen() {
  // Taken once, at the first render, so the screen keeps its session even if another is set later.
  const [session] = useState(getAttributePickerSession)
  // Leaving in whatever way answers null. The answer with a choice has to be given before going
  // back, as it is below.
  useEffect(() => () => resolveAttributePicker(null), [])
  return session ? (
    <AttributePicker session={session} />
  ) : (
    <EmptyState icon="Category" title="请从商品重新打开" />
  )
}

function AttributePicker({ session }: { readonly session: AttributePickerSession }) {
  const { type, scope, selected, lockedIds } = session
  const isSize = type === 'size'
  const labels = useSpecAxisLabels()
  const noun = specAxisNoun(labels, type)
  const field = useRef<SmartVoiceInputHandle>(null)
  // Capitals under the hands of an input method would break the characters that it is composing.
  const [typed, setTyped] = useState('')
  const { canCreateAttribute, onCreateAttributes } = useAttributeActions(scope)
  const mayCreate = canCreateAttribute(type)
  const [{ selectedIds, searchQuery, isSubmitting }, dispatch] = useReducer(
    pickerReducer<AttributeItem>,
    initialPickerState<AttributeItem>(selected.map(({ id }) => id)),
  )
  const offered = useOfferedAttributes(session)
  // Locked ids count as valid even when they are no longer offered, so that the pruning below
  // can't drop them.
  const validIds = useMemo(
    () => new Set([...offered.map(({ id }) => id), ...lockedIds]),
    [offered, lockedIds],
  )
  useEffect(() => dispatch({ type: 'pruneToValidIds', validIds }), [validIds])

  const names = namesIn(searchQuery)
  // One fitting name is enough: 红 蓝 shows all that contain either of them. An empty field shows
  // everything.
  const found = offered.filter(
    ({ name }) => names.length === 0 || names.some((part) => isLike(name, part)),
  )
  // Stricter than the filter above: a name is new unless it is found as a whole. For 红 beside a
  // stored 酒红, the pill is shown and 红 is still new.
  const newNames = names.filter((name) => !findNamedAttribute(offered, name))

  /** Beside a real one "not split" says nothing, unless the stored product has it. */
  const leaveUnsplit = () => {
    for (const { id, name } of offered) {
      const isReplaced = isSkipSkuAttributeName(name) && !lockedIds.includes(id)
      // The check matters because toggle would choose a value that isn't chosen yet.
      if (isReplaced && selectedIds.has(id)) dispatch({ type: 'toggle', id })
    }
  }
  /** Chooses all that were typed; what the shop doesn't have yet is created. Nothing, if that failed. */
  const take = async (): Promise<readonly AttributeItem[] | undefined> => {
    // Undefined means that nothing was taken, unlike an empty list; answer stays on the screen for
    // it.
    if (isSubmitting) return undefined
    dispatch({ type: 'createStarted' })
    try {
      const created = await onCreateAttributes(newNames.map((name) => ({ type, name })))
      created.commit()
      // Comes after the awaited creation: if that fails, the old choice hasn't been touched yet.
      leaveUnsplit()
      // Keeps the order of typing. For 红 蓝 with 红 already there, newNames is [蓝], so 红 comes from
      // the offered ones and 蓝 from the first created value. This relies on the values standing in
      // the order in which they were asked for.
      const taken = names.flatMap(
        (name) => findNamedAttribute(offered, name) ?? created.values[newNames.indexOf(name)] ?? [],
      )
      // Used for those that existed too: it adds where toggle would let go of one that is already
      // chosen, and it empties the query.
      for (const item of taken) dispatch({ type: 'createSucceeded', item })
      return taken
    } catch (error) {
      dispatch({ type: 'createFailed' })
      ErrorHandler.handleWithTitle(error, `新建${noun}失败`)
      return undefined
    }
  }
  const takeAndGoOn = async () => {
    if (names.length > 0) await take()
    field.current?.focus()
  }
  const answer = async () => {
    // Choosing one that was found empties the field: what still stands there is meant, like 红 beside a 酒红.
    const isMeant = names.length > 0 && (newNames.length === 0 || mayCreate)
    // New names without the right to create them are passed over, and the selection is answered
    // without them.
    const taken = isMeant ? await take() : []
    if (!taken) return
    const chosen = [...selectedIds].flatMap((id) => offered.filter((item) => item.id === id))
    // What was just taken isn't in selectedIds yet, which is still that of this render, so it is
    // added by hand. The filter keeps out those that were chosen before.
    resolveAttributePicker([...chosen, ...taken.filter(({ id }) => !selectedIds.has(id))])
    goBack()
  }
  return (
    <KeyboardSafeFormScreen
      contentContainerStyle={styles.page}
      footer={
        <DetailFooter
          primaryAction={{
            label: selectedIds.size > 0 ? `完成（已选 ${selectedIds.size}）` : '完成',
            onPress: answer,
          }}
        />
      }
    >
      <DetailCard title={noun}>
        <View style={styles.entry}>
          <FormTextField
            ref={field}
            label={mayCreate ? `搜索或${attributePickerNewName(type, labels)}` : `搜索${noun}`}
            clearable
            autoFocus
            submitBehavior="submit"
            placeholder={mayCreate ? HINTS[type] : undefined}
            voicePurposeId={isSize ? ATTRIBUTE_SIZE_FIELD : PLAIN_TEXT_FIELD}
            voiceFeedbackLabel={attributePickerNewName(type, labels)}
            autoCapitalize={isSize ? 'characters' : 'none'}
            value={searchQuery === '' ? '' : typed}
            onChangeText={(text) => {
              // The query may be turned into capitals, so the raw text is kept beside it for the
              // field. Once the reducer empties the query, the field shows nothing, whatever is
              // left here.
              setTyped(text)
              dispatch({ type: 'setQuery', text, isSize })
            }}
            onSubmitEditing={takeAndGoOn}
            containerStyle={styles.field}
          />
          {names.length > 0 && (mayCreate || newNames.length === 0) && (
            <ActionButton size="medium" disabled={isSubmitting} onPress={takeAndGoOn}>
              添加
            </ActionButton>
          )}
        </View>
        <PillChips
          multiple
          value={[...selectedIds]}
          onChange={(ids) => {
            // The chips report the whole new selection, but the reducer wants the one that
            // changed: the first id that is in just one of the two. From {a, b} to [a], that is b.
            const id = [...ids, ...selectedIds].find(
              (each) => ids.includes(each) !== selectedIds.has(each),
            )
            // Only when one is being added; letting go of a value replaces nothing.
            if (id !== undefined && !selectedIds.has(id)) leaveUnsplit()
            if (id !== undefined) dispatch({ type: 'toggle', id })
            dispatch({ type: 'setQuery', text: '', isSize })
          }}
          options={found.map(({ id, name }) => ({
            value: id,
            label: name,
            disabled: lockedIds.includes(id),
          }))}
        />
        {found.length === 0 && (names.length > 0 || !mayCreate) && (
          <AppText role="body" style={styles.empty}>
            {names.length > 0 && mayCreate ? `新${noun}：${names.join('、')}` : `还没有这个${noun}`}
          </AppText>
        )}
      </DetailCard>
    </KeyboardSafeFormScreen>
  )
}

function useOfferedAttributes({
  type,
  scope = 'default',
  selected,
}: AttributePickerSession): readonly AttributeItem[] {
  // A scope without a list of its own falls back to the global one, whereas an empty list of its
  // own stays empty.
  const ofShop: readonly AttributeItem[] = useAttributeStore((lists) =>
    type === 'size'
      ? (lists.scopedSizesByScope[scope] ?? lists.globalSizes)
      : (lists.scopedColorsByScope[scope] ?? lists.globalColors),
  )
  const frequencies = usePurchaseFrequencies()
  return useMemo(() => {
    const counts = type === 'size' ? frequencies.sizes : frequencies.colors
    // These are the ones chosen when the session was opened, so tapping a pill doesn't change the
    // order of the list.
    const selectedIds = selected.map(({ id }) => id)
    return sortAttributes(offeredAttributes(ofShop, selected), selectedIds, counts)
  }, [ofShop, frequencies, selected, type])
}

const HINTS = { color: '如：红 蓝', size: '如：S M L' } as const

/** Several at once, as they stand on a label. */
function namesIn(text: string): readonly string[] {
  // Cleaned before the set is made, so that names which become equal count once. "S, M;;S " gives
  // S and M: a run of separators splits once, and the empty piece at the end is filtered out.
  return [...new Set(text.split(/[\s,，、;；]+/).map(cleanAttributeName))].filter(Boolean)
}

function isLike(name: string, typed: string): boolean {
  return name.toUpperCase().includes(typed.toUpperCase())
}

const styles = StyleSheet.create({
  page: { paddingVertical: Spacing.md },
  entry: { flexDirection: 'row', alignItems: 'center', gap: Spacing.sm, marginBottom: Spacing.md },
  field: { flex: 1, minWidth: 0, marginBottom: 0 },
  empty: { paddingVertical: Spacing.md, color: Colors.text.secondary, textAlign: 'center' },
})

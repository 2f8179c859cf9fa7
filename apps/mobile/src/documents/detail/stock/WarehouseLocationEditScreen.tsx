/*
 * Lets a user create, change or delete one warehouse place. The outer component waits for the list
 * of places and picks the one the route names; the inner form keeps the typed values in a reducer
 * and hands them to saveLocation or deleteLocation. Both writes run through one helper, which
 * marks the form busy, reports a failure and leaves the screen on success. The whole list is
 * needed even for a new place, because it supplies the choices for the enclosing one.
 */
import { QUANTITY_INTEGER } from '@corvane/shared/recognition'
import { useReducer, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useDatabase } from '../../../database/DatabaseProvider'
import { writeReported } from '../../../screenData/actions/writeReported'
import { useErrorHandler } from '../../../services/errors/useErrorHandler'
import { usePermissionCheck } from '../../../services/rights/rights'
import { useAppSession } from '../../../services/session/useAppSession'
import { AppText } from '../../../ui/AppText'
import { askIfSure } from '../../../ui/alerts/askIfSure'
import { ActionButton } from '../../../ui/business/ActionButton'
import { ChoiceRow } from '../../../ui/choices/ChoiceRow'
import { PillChips } from '../../../ui/choices/PillChips'
import { PageContainer } from '../../../ui/containers/PageContainer'
import { DetailCard } from '../../../ui/detail/DetailCard'
import { DetailFooter } from '../../../ui/detail/DetailFooter'
import { FormTextField } from '../../../ui/dialogs/fields'
import { AppSwitch } from '../../../ui/inputs/AppSwitch'
import { LoadFailedView } from '../../../ui/LoadFailedView'
import { LoadingView } from '../../../ui/LoadingView'
import { KeyboardSafeFormScreen } from '../../../ui/layout/KeyboardSafeFormScreen'
import { useMainNavigation, useRouteParams } from '../../../ui/navigation/useMainNavigation'
import { useUnsavedChanges } from '../../../ui/navigation/useUnsavedChanges'
import { Colors, Spacing } from '../../../ui/tokens'
import { LocationParentDialog } from './LocationParentDialog'
import {
  buildInitialLocationValues,
  initialLocationFormState,
  locationFormReducer,
} from './locationForm'
import { deleteLocation, possibleParents, saveLocation } from './locations'
import { LOCATION_TYPES } from './locationTypes'
import { type ShownLocation, useWarehouseLocations } from './useWarehouseLocations'

export function WarehouseLocationEditScreen() {
  // The add button of the list navigates without params, so they may be missing as a whole; the
  // empty object then leaves locationId undefined.
  const { locationId } = useRouteParams('WarehouseLocationEdit') ?? {}
  const { data: locations, failed, retry } = useWarehouseLocations()
  // Asked before the data: a failed load that has brought no data would otherwise stay on the
  // loading view and offer no retry.
  if (failed) return <LoadFailedView onRetry={retry} />
  if (!locations) return <LoadingView />
  const location = locations.find(({ id }) => id === locationId)
  // The form reads its initial values only when it mounts. The key mounts it anew for another
  // place, while fresh data for the same id leaves the typed values alone.
  return <LocationForm key={location?.id} location={location} locations={locations} />
}

interface LocationFormProps {
  /** Undefined for a new place. */
  readonly location: ShownLocation | undefined
  /**
   * All places of the shop, the edited one included; possibleParents takes that one and its
   * contents out of the choices.
   */
  readonly locations: readonly ShownLocation[]
}

function LocationForm({ location, locations }: LocationFormProps) {
  const navigation = useMainNavigation()
  const database = useDatabase()
  const { tenantId, shopId, userId } = useAppSession()
  const { permissions, checkPermission } = usePermissionCheck()
  // Built once and then kept. If it followed the location, a change arriving during editing would
  // move the baseline against which unsaved changes are measured.
  const [initial] = useState(() => buildInitialLocationValues(location))
  const [{ values, errors, showParentModal, isSaving }, dispatch] = useReducer(
    locationFormReducer,
    initialLocationFormState(initial),
  )
  // Compared as text, since each edit makes a new object. The reducer spreads changes over the
  // existing keys and so keeps their order: typing a letter and deleting it again counts as
  // unchanged.
  const allowLeaving = useUnsavedChanges(JSON.stringify(values) !== JSON.stringify(initial))
  const { handleErrorWithTitle } = useErrorHandler()
  const author = { tenantId, shopId, userId, permissions }
  // Takes the write as a function, so that the form is already busy when it starts. The operation
  // only completes the reported name, as in warehouse_location.save.
  const write = async (operation: string, change: () => Promise<void>) => {
    dispatch({ type: 'BeginSubmit' })
    try {
      // Must be awaited: a rejection then skips the two steps below and lands in the catch, and
      // the form stays open with what was typed.
      await writeReported(`warehouse_location.${operation}`, 'Write warehouse location', change)
      // Comes before goBack, because after a save the values still differ from the initial ones
      // and would count as unsaved.
      allowLeaving()
      navigation.goBack()
    } catch (error) {
      handleErrorWithTitle(error, '库位未保存')
    } finally {
      // Runs after success and failure alike; without it a refused name would leave the save
      // button loading and the delete button disabled.
      dispatch({ type: 'EndSubmit' })
    }
  }
  const save = () => {
    // A name of spaces only counts as empty. It is caught here to show the message at the field,
    // before the form turns busy; saveLocation trims the name again before storing it.
    if (values.name.trim() === '') {
      return dispatch({ type: 'SetError', field: 'name', message: '请输入库位名称' })
    }
    // Without a location the id is undefined, and saveLocation creates a place instead of updating
    // one. The promise can be dropped because write handles its own errors.
    return void write('save', () => saveLocation(database, author, values, location?.id))
  }
  // The question comes before write, so declining it leaves the form as it was, neither busy nor
  // closed.
  const remove = async (id: string) => {
    const isSure = await askIfSure({ title: `删除「${location?.name}」？`, answer: '删除' })
    if (!isSure) return
    await write('delete', () => deleteLocation(database, author, id))
  }
  // Undefined for a place at the top and also when the enclosing place is no longer in the list;
  // the row then gets an empty value.
  const parent = locations.find(({ id }) => id === values.parentId)
  return (
    <PageContainer hasFooterActions>
      <KeyboardSafeFormScreen
        contentContainerStyle={styles.content}
        footer={
          <DetailFooter primaryAction={{ label: '保存', onPress: save, loading: isSaving }} />
        }
      >
        <DetailCard>
          <FormTextField
            label="库位名称"
            value={values.name}
            error={errors.name !== undefined}
            onChangeText={(value) => dispatch({ type: 'SetField', field: 'name', value })}
          />
          {errors.name && (
            <AppText role="label" accessibilityLiveRegion="polite" style={styles.error}>
              {errors.name}
            </AppText>
          )}
          <PillChips
            options={LOCATION_TYPES}
            value={LOCATION_TYPES.find(({ value }) => value === values.type)?.value}
            onChange={(value) => dispatch({ type: 'SetType', value })}
          />
          <ChoiceRow
            label="上级库位"
            value={parent?.name ?? ''}
            placeholder="无"
            onPress={() => dispatch({ type: 'OpenParentModal' })}
          />
          <FormTextField
            label="排序"
            keyboardType="number-pad"
            voicePurposeId={QUANTITY_INTEGER}
            value={values.sortOrder}
            onChangeText={(value) => dispatch({ type: 'SetField', field: 'sortOrder', value })}
          />
          <FormTextField
            label="备注"
            value={values.remark}
            onChangeText={(value) => dispatch({ type: 'SetField', field: 'remark', value })}
          />
        </DetailCard>
        <DetailCard>
          <SwitchRow
            label="默认库位"
            isOn={values.isDefault}
            onToggle={() => dispatch({ type: 'ToggleDefault' })}
          />
          <SwitchRow
            label="启用"
            isOn={values.status === 'active'}
            onToggle={() => dispatch({ type: 'ToggleStatus' })}
          />
        </DetailCard>
        {location && checkPermission('goods.warehouse_location.delete') && (
          <ActionButton
            variant="secondary"
            disabled={isSaving}
            onPress={() => void remove(location.id)}
            style={styles.delete}
            textStyle={styles.deleteLabel}
          >
            删除库位
          </ActionButton>
        )}
      </KeyboardSafeFormScreen>
      <LocationParentDialog
        visible={showParentModal}
        choices={possibleParents(locations, location?.id)}
        chosenId={values.parentId}
        onChoose={(value) => dispatch({ type: 'SetParent', value })}
        onClose={() => dispatch({ type: 'CloseParentModal' })}
      />
    </PageContainer>
  )
}

/**
 * The new value that the switch reports is not used: onToggle makes the reducer flip its own
 * state, and isOn brings the result back.
 */
function SwitchRow({
  label,
  isOn,
  onToggle,
}: {
  readonly label: string
  readonly isOn: boolean
  readonly onToggle: () => void
}) {
  return (
    <View style={styles.switchRow}>
      <AppText role="body">{label}</AppText>
      <AppSwitch label={label} value={isOn} onValueChange={onToggle} />
    </View>
  )
}

const styles = StyleSheet.create({
  content: { paddingVertical: Spacing.md },
  error: { marginBottom: Spacing.sm, color: Colors.error.main },
  switchRow: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
  },
  delete: { marginHorizontal: Spacing.lg, marginBottom: Spacing.lg },
  deleteLabel: { color: Colors.danger },
})

/*
 * Lists one kind of master data for the tenant and lets the user search, add, rename and remove
 * entries. The list comes from a reactive database query, so writes aren't copied into local
 * state; what is held here is the search text and the one row being edited. Permissions decide
 * which controls appear, the online check stands before add, rename and remove, and each write
 * runs through the shared error handling.
 */
import { useMemo, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useDatabase } from '../../database/DatabaseProvider'
import { useReactiveQuery } from '../../screenData/useReactiveQuery'
import { attempt } from '../../services/errors/attempt'
import { usePermissionCheck } from '../../services/rights/rights'
import { getMasterDataRequiredPermissions } from '../../services/rights/writePermissions'
import { useAppSession } from '../../services/session/useAppSession'
import { showToast } from '../../services/toastStore'
import { AppText } from '../../ui/AppText'
import { askIfSure } from '../../ui/alerts/askIfSure'
import { PageContainer } from '../../ui/containers/PageContainer'
import { ToolbarAddButton } from '../../ui/filters/ToolbarAddButton'
import { AppIcon } from '../../ui/icons/AppIcon'
import { SearchInput } from '../../ui/inputs/SearchInput'
import { contentColumn } from '../../ui/layout/contentColumn'
import { AppFlashList, FLASH_LIST_BASELINE } from '../../ui/lists/AppFlashList'
import { useRouteParams } from '../../ui/navigation/useMainNavigation'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import {
  addMasterData,
  isLocked,
  type MasterDataItem,
  masterDataQuery,
  removeMasterData,
  renameMasterData,
} from './masterData'
import { NameRow } from './NameRow'
import { searchStyle } from './settingsRowStyles'
import { useOnlineOnly } from './useOnlineOnly'

/**
 * The row being edited: id and name stay as stored, while typed follows the input.
 */
interface NamedItem extends MasterDataItem {
  readonly typed: string
}

/**
 * Kept outside the component so that useReactiveQuery gets the same array on each render; a
 * literal in the call would be a new reference every time.
 */
const NONE: readonly MasterDataItem[] = []

/** The shop's own words of one kind. What is typed finds them, and adds the ones that are missing. */
export function MasterDataScreen() {
  // The type drives the query, the permissions, the locks and the writes; the title is used only
  // in the wording.
  const { type, title } = useRouteParams('MasterData')
  const database = useDatabase()
  const { tenantId, shopId, userId } = useAppSession()
  const { permissions, checkAnyPermission } = usePermissionCheck()
  const { isOffline, whenOnline } = useOnlineOnly()
  const [keyword, setKeyword] = useState('')
  // Undefined when no row is being edited. There is room for one, so starting on another row drops
  // what was typed in the first. The list receives it as extraData, since its rows need a reason
  // to render again while the data itself is unchanged.
  const [edited, setEdited] = useState<NamedItem>()
  // The last argument repeats what the query closes over; leaving one out would risk a list that
  // still belongs to the former type or tenant.
  const items = useReactiveQuery(
    () => masterDataQuery(database, type, tenantId),
    (rows) => rows.map(({ id, name }) => ({ id, name })),
    NONE,
    [database, type, tenantId],
  )
  const context = { tenantId, shopId, userId, permissions }
  // Without create the add button is gone and submitting the search does nothing. Without update
  // or delete the rows get undefined callbacks and drop those controls.
  const may = (operation: 'create' | 'update' | 'delete') =>
    checkAnyPermission(getMasterDataRequiredPermissions(type, operation))
  // Matches anywhere in the name and ignores case: ' Red ' becomes 'red' and finds 'Dark Red'. An
  // empty search finds every item, because each string includes ''.
  const found = useMemo(() => {
    const wanted = keyword.trim().toLowerCase()
    return items.filter(({ name }) => name.toLowerCase().includes(wanted))
  }, [items, keyword])

  // The search text doubles as the new name and is passed on as typed.
  const add = () =>
    attempt('添加失败', async () => {
      const { name, isNew } = await addMasterData(database, context, type, keyword)
      showToast(isNew ? `已添加「${name}」` : `「${name}」已存在`)
      // After a real addition the search is cleared and the whole list returns. For a name that
      // already exists it is set to the stored spelling, so the list narrows to that entry. If
      // adding fails, this line isn't reached and the text stays.
      setKeyword(isNew ? '' : name)
    })
  // typed is split off, so the item passed on carries just the stored id and name, with the new
  // name as a separate argument.
  const rename = ({ typed, ...item }: NamedItem) =>
    attempt('修改失败', async () => {
      await renameMasterData(database, context, type, item, typed)
      // Runs only after the rename has succeeded; on failure the row stays open with the typed
      // text.
      setEdited(undefined)
    })
  const remove = async (item: MasterDataItem) => {
    const isSure = await askIfSure({ title: `删除${title}「${item.name}」？`, answer: '删除' })
    // Declining ends here, before anything is written.
    if (!isSure) return
    await attempt('删除失败', () => removeMasterData(database, context, type, item))
  }
  return (
    <PageContainer>
      <View style={[contentColumn, styles.page]}>
        <View style={styles.toolbar}>
          <SearchInput
            placeholder={may('create') ? `搜索或添加${title}` : `搜索${title}`}
            value={keyword}
            onChangeText={setKeyword}
            onSubmitEditing={() => keyword.trim() && may('create') && whenOnline(add)}
            wrapperStyle={[searchStyle, styles.search]}
          />
          {may('create') && keyword.trim() !== '' && (
            <ToolbarAddButton
              label={`添加${title}`}
              isBlocked={isOffline}
              onPress={() => whenOnline(add)}
            />
          )}
        </View>
        <AppFlashList
          data={found}
          extraData={edited}
          keyExtractor={({ id }) => id}
          estimatedItemSize={FLASH_LIST_BASELINE.estimatedSizes.standard}
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={styles.list}
          ListEmptyComponent={
            <AppText role="body" style={styles.empty}>
              {keyword.trim() ? `没有「${keyword.trim()}」` : `还没有${title}`}
            </AppText>
          }
          renderItem={({ item }) => (
            <View style={styles.row}>
              {edited?.id === item.id ? (
                <NameRow
                  placeholder={title}
                  value={edited.typed}
                  isSaving={false}
                  onChange={(typed) => setEdited({ ...edited, typed })}
                  onSave={() => void rename(edited)}
                  onCancel={() => setEdited(undefined)}
                />
              ) : (
                <ItemRow
                  name={item.name}
                  isLocked={isLocked(type, item.name)}
                  onRename={
                    may('update')
                      ? () => whenOnline(() => setEdited({ ...item, typed: item.name }))
                      : undefined
                  }
                  onRemove={may('delete') ? () => whenOnline(() => remove(item)) : undefined}
                />
              )}
            </View>
          )}
        />
      </View>
    </PageContainer>
  )
}

interface ItemRowProps {
  readonly name: string
  /** The system relies on it. */
  readonly isLocked: boolean
  /**
   * Undefined without the update permission; the name is then plain text that can't be pressed.
   */
  readonly onRename: (() => void) | undefined
  /**
   * Undefined without the delete permission, which leaves the end of the row empty.
   */
  readonly onRemove: (() => void) | undefined
}

/**
 * The prop is renamed to locked because isLocked is also the imported function, which it would
 * otherwise shadow.
 */
function ItemRow({ name, isLocked: locked, onRename, onRemove }: ItemRowProps) {
  // A lock outranks the permissions: even with both callbacks present, a locked row can't be
  // pressed and shows the lock icon where the delete button would be.
  return (
    <View style={styles.item}>
      <Pressable
        role={locked || !onRename ? undefined : 'button'}
        disabled={locked || !onRename}
        onPress={onRename}
        style={styles.name}
      >
        <AppText role="body" numberOfLines={1}>
          {name}
        </AppText>
      </Pressable>
      {locked ? (
        <View style={styles.end}>
          <AppIcon name="lock" size={18} color={Colors.text.tertiary} />
        </View>
      ) : (
        onRemove && (
          <Pressable role="button" aria-label={`删除${name}`} onPress={onRemove} style={styles.end}>
            <AppIcon name="Delete" size={18} color={Colors.text.tertiary} />
          </Pressable>
        )
      )}
    </View>
  )
}

/**
 * The lock and the delete button share the `end` style, so names get the same width in either
 * case.
 */
const styles = StyleSheet.create({
  page: { flex: 1 },
  toolbar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.sm,
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.md,
  },
  search: { flex: 1 },
  list: { paddingHorizontal: Spacing.lg, paddingBottom: Spacing.xl },
  row: {
    marginBottom: Spacing.xs,
    borderRadius: Radius.item,
    backgroundColor: Colors.background.primary,
  },
  item: { minHeight: 52, flexDirection: 'row', alignItems: 'center', paddingRight: Spacing.xs },
  name: { flex: 1, minHeight: 52, justifyContent: 'center', paddingLeft: Spacing.lg },
  end: { width: 44, minHeight: 44, alignItems: 'center', justifyContent: 'center' },
  empty: { padding: Spacing.xl, color: Colors.text.secondary, textAlign: 'center' },
})

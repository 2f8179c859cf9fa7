/*
 * Shows the warehouse places of the shop as an indented list, each place below the one that holds
 * it. The loaded places are put in tree order once per change of data, and every row draws its
 * depth as a left margin. Two permissions steer the screen separately: one offers adding a place,
 * the other lets a row open the edit screen. Loading, failure and an empty warehouse each have
 * their own view.
 */
import { useLayoutEffect, useMemo } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { usePermission } from '../../../services/rights/rights'
import { AppText } from '../../../ui/AppText'
import { EmptyState } from '../../../ui/business/EmptyState'
import { PageContainer } from '../../../ui/containers/PageContainer'
import { HeaderActionTextButton } from '../../../ui/header/HeaderActionTextButton'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { LoadFailedView } from '../../../ui/LoadFailedView'
import { LoadingView } from '../../../ui/LoadingView'
import { contentColumn } from '../../../ui/layout/contentColumn'
import { AppFlashList, FLASH_LIST_BASELINE } from '../../../ui/lists/AppFlashList'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { Colors, Radius, Spacing } from '../../../ui/tokens'
import { orderAsTree, type PlacedLocation } from './locations'
import { formatLocationType } from './locationTypes'
import { type ShownLocation, useWarehouseLocations } from './useWarehouseLocations'

/** Where in the shop goods lie: places, and places inside them. */
export function WarehouseLocationListScreen() {
  const navigation = useMainNavigation()
  const { data: locations, failed, retry } = useWarehouseLocations()
  const canCreate = usePermission('goods.warehouse_location.create')
  const canEdit = usePermission('goods.warehouse_location.edit')
  // Before the data is there this orders an empty list, because the hook has to run on every
  // render, ahead of the early returns below.
  const tree = useMemo(() => orderAsTree(locations ?? []), [locations])
  // A layout effect sets the button before the screen is painted. It runs again when the
  // permission changes; without the permission headerRight gives false, which React draws as
  // nothing.
  useLayoutEffect(() => {
    navigation.setOptions({
      headerRight: () =>
        canCreate && (
          <HeaderActionTextButton
            label="添加"
            onPress={() => navigation.navigate('WarehouseLocationEdit')}
          />
        ),
    })
  }, [navigation, canCreate])
  if (failed) return <LoadFailedView onRetry={retry} />
  // Keeps data that has not arrived apart from a warehouse without places; otherwise the empty
  // state would show while loading.
  if (!locations) return <LoadingView />
  return (
    <PageContainer>
      {tree.length === 0 ? (
        <EmptyState
          icon="Warehouse"
          title="还没有库位"
          description="按区域、货架和货位找货"
          actions={
            canCreate
              ? [
                  {
                    label: '添加库位',
                    primary: true,
                    // No locationId is passed, which makes the edit screen open an empty form.
                    onPress: () => navigation.navigate('WarehouseLocationEdit'),
                  },
                ]
              : []
          }
        />
      ) : (
        <View style={[contentColumn, styles.page]}>
          <AppFlashList
            data={tree}
            keyExtractor={({ location }) => location.id}
            estimatedItemSize={FLASH_LIST_BASELINE.estimatedSizes.standard}
            contentContainerStyle={styles.list}
            renderItem={({ item }) => (
              <LocationRow
                {...item}
                onPress={
                  canEdit
                    ? () =>
                        navigation.navigate('WarehouseLocationEdit', {
                          locationId: item.location.id,
                        })
                    : undefined
                }
              />
            )}
          />
        </View>
      )}
    </PageContainer>
  )
}

/**
 * A missing onPress both disables the row and hides its chevron, so a user who may not edit still
 * reads the list. Each level adds one Spacing.xl to the margin: depth 2 starts at Spacing.lg plus
 * twice Spacing.xl.
 */
function LocationRow({
  location: { name, type, isDefault, status, remark },
  depth,
  onPress,
}: PlacedLocation<ShownLocation> & { readonly onPress: (() => void) | undefined }) {
  // Any status but 'active' counts as inactive, the same reading as the switch in the form.
  const isInactive = status !== 'active'
  // The filter drops false, null and empty text, so no separator is left over: an active bin
  // without a remark reads 货位, an inactive one with the remark A reads 货位 · 已停用 · A.
  const details = [formatLocationType(type), isInactive && '已停用', remark].filter(Boolean)
  return (
    <Pressable
      role="button"
      disabled={!onPress}
      onPress={onPress}
      style={({ pressed }) => [
        styles.row,
        { marginLeft: Spacing.lg + depth * Spacing.xl },
        pressed && styles.pressed,
      ]}
    >
      <View style={styles.words}>
        <AppText role="title" numberOfLines={1} style={[styles.name, isInactive && styles.muted]}>
          {name}
        </AppText>
        <AppText role="label" numberOfLines={1} style={styles.muted}>
          {details.join(' · ')}
        </AppText>
      </View>
      {isDefault && (
        <AppText role="label" style={styles.default}>
          默认
        </AppText>
      )}
      {onPress && <AppIcon name="ChevronRight" size={18} color={Colors.text.tertiary} />}
    </Pressable>
  )
}

/**
 * The words take the width that badge and chevron leave, so a long name is cut instead of pushing
 * them out. The hidden overflow clips the badge's background to its rounded corners.
 */
const styles = StyleSheet.create({
  page: { flex: 1 },
  list: { paddingVertical: Spacing.md },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.sm,
    marginRight: Spacing.lg,
    marginBottom: Spacing.sm,
    padding: Spacing.lg,
    borderRadius: Radius.large,
    backgroundColor: Colors.background.primary,
  },
  pressed: { opacity: 0.7 },
  words: { flex: 1, minWidth: 0, gap: Spacing.xxs },
  name: { fontWeight: '600' },
  muted: { color: Colors.text.secondary },
  default: {
    paddingHorizontal: Spacing.sm,
    borderRadius: Radius.small,
    backgroundColor: Colors.primary.light,
    color: Colors.primary.main,
    overflow: 'hidden',
  },
})

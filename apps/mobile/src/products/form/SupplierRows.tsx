import { resolveSupplierDisplayName } from '@corvane/shared/ledger'
import { useFocusEffect } from '@react-navigation/native'
import { useCallback } from 'react'
import { StyleSheet, View } from 'react-native'
import { from, of } from 'rxjs'
import { useDatabase } from '../../database/DatabaseProvider'
import { fetchNames } from '../../queries/products/names'
import { useObservable } from '../../queries/useObservable'
import { usePermission } from '../../services/rights/rights'
import { consumeSelectorResults } from '../../services/selectorResults'
import { useSessionShop } from '../../services/session/useSessionShop'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { AppText } from '../../ui/AppText'
import { IconButton } from '../../ui/business/IconButton'
import { ChoiceRow } from '../../ui/choices/ChoiceRow'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { Spacing } from '../../ui/tokens'
import type { ProductSupplierInput } from './defaults'

const NO_NAMES: ReadonlyMap<string, string> = new Map()

/** Who supplies the product. */
export function SupplierRows({
  suppliers,
  onChange,
}: {
  readonly suppliers: readonly ProductSupplierInput[]
  readonly onChange: (suppliers: readonly ProductSupplierInput[]) => void
}) {
  const navigation = useMainNavigation()
  const names = useSupplierNames(suppliers.map(({ supplierId }) => supplierId))
  const latest = useLatestRef({ suppliers, onChange })
  useFocusEffect(
    useCallback(() => {
      const picked = consumeSelectorResults('ProductCreateEdit').flatMap((result) =>
        'supplier' in result && result.supplier ? [result.supplier.id] : [],
      )
      const { suppliers: before, onChange: change } = latest.current
      const isNew = (id: string) => !before.some(({ supplierId }) => supplierId === id)
      const added = [...new Set(picked)].filter(isNew)
      if (added.length === 0) return
      change([...before, ...added.map((supplierId) => ({ supplierId, isDefault: false }))])
    }, [latest]),
  )
  if (!usePermission('goods.purchase.view_supplier')) return null
  return (
    <View style={styles.rows}>
      <ChoiceRow
        label="供应商"
        value=""
        placeholder={suppliers.length > 0 ? '再加一个' : '未选择'}
        onPress={() =>
          navigation.navigate('SupplierSelect', {
            returnTo: 'ProductCreateEdit',
            allowCreate: true,
          })
        }
      />
      {suppliers.map((supplier) => {
        const name = resolveSupplierDisplayName('', names.get(supplier.supplierId))
        return (
          <View key={supplier.supplierId} style={styles.supplier}>
            <AppText role="body" numberOfLines={1} style={styles.name}>
              {name}
            </AppText>
            <IconButton
              icon="Close"
              size="small"
              accessibilityLabel={`移除${name}`}
              onPress={() => onChange(suppliers.filter((other) => other !== supplier))}
            />
          </View>
        )
      })}
    </View>
  )
}

function useSupplierNames(ids: readonly string[]): ReadonlyMap<string, string> {
  const database = useDatabase()
  const { tenantId } = useSessionShop()
  const { value } = useObservable(
    () => (ids.length > 0 ? from(fetchNames(database, 'suppliers', tenantId, ids)) : of(NO_NAMES)),
    [database, tenantId, ids.join()],
    NO_NAMES,
  )
  return value
}

const styles = StyleSheet.create({
  rows: { marginBottom: Spacing.sm },
  supplier: { flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  name: { flex: 1 },
})

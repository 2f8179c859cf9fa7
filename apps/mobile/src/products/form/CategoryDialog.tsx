import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { createProductCategory } from '../../bookkeeping/product/category'
import { useDatabase } from '../../database/DatabaseProvider'
import type { ShownCategory } from '../../screenData/products/useProductCategories'
import { attempt } from '../../services/errors/attempt'
import { usePermission, usePermissionCheck } from '../../services/rights/rights'
import { useAuthStore } from '../../services/session/authState'
import { AppText } from '../../ui/AppText'
import { ActionButton } from '../../ui/business/ActionButton'
import { PlatformPressable } from '../../ui/containers/PlatformPressable'
import { FormTextField } from '../../ui/dialogs/fields'
import { KeyboardSafeDialog } from '../../ui/dialogs/KeyboardSafeDialog'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors, Spacing } from '../../ui/tokens'

export interface CategoryDialogProps {
  readonly categories: readonly ShownCategory[]
  readonly selectedId: string | undefined
  readonly onChoose: (categoryId: string) => void
  readonly onDismiss: () => void
}

export function CategoryDialog({
  categories,
  selectedId,
  onChoose,
  onDismiss,
}: CategoryDialogProps) {
  const mayCreate = usePermission('goods.product.create')
  return (
    <KeyboardSafeDialog visible title="选择分类" placement="bottom" onDismiss={onDismiss}>
      {mayCreate && <NewCategory onCreated={onChoose} />}
      <View role="radiogroup">
        {categories.map(({ id, name }) => (
          <PlatformPressable
            key={id}
            accessibilityRole="radio"
            aria-checked={id === selectedId}
            onPress={() => onChoose(id)}
            style={styles.row}
          >
            <AppText role="body" style={[styles.name, id === selectedId && styles.chosen]}>
              {name}
            </AppText>
            {id === selectedId && <AppIcon name="CheckSingle" size={18} color={CHOSEN} />}
          </PlatformPressable>
        ))}
      </View>
    </KeyboardSafeDialog>
  )
}

function NewCategory({ onCreated }: { readonly onCreated: (categoryId: string) => void }) {
  const database = useDatabase()
  const { permissions } = usePermissionCheck()
  const user = useAuthStore((state) => state.user)
  const [name, setName] = useState('')
  const [isCreating, setCreating] = useState(false)
  const create = async () => {
    if (!name.trim() || isCreating || !user) return
    setCreating(true)
    const { id: userId, tenantId, shopId } = user
    const author = { userId, tenantId, shopId, permissions }
    const isCreated = await attempt('新建分类失败', async () =>
      onCreated(await createProductCategory(database, author, name)),
    )
    if (!isCreated) setCreating(false)
  }
  return (
    <View style={styles.creation}>
      <FormTextField
        label="新建分类"
        value={name}
        onChangeText={setName}
        onSubmitEditing={create}
        containerStyle={styles.field}
      />
      <ActionButton size="small" onPress={create} disabled={!name.trim()} loading={isCreating}>
        添加
      </ActionButton>
    </View>
  )
}

const CHOSEN = Colors.primary.main

const styles = StyleSheet.create({
  creation: {
    flexDirection: 'row',
    gap: Spacing.sm,
    paddingBottom: Spacing.sm,
  },
  field: { flex: 1, minWidth: 0, marginBottom: 0 },
  row: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: Colors.border.light,
  },
  name: { flex: 1 },
  chosen: { color: CHOSEN, fontWeight: '600' },
})

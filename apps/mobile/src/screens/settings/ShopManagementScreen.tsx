/*
 * Lists the shops of the tenant and lets the user add or rename one in place. A single edit state
 * says whether a row is open, for which shop, and what has been typed, so opening another row
 * replaces the first along with its text. Saving sends the trimmed name and closes the row
 * afterwards.
 */
import { useState } from 'react'
import { useAppSession } from '../../services/session/useAppSession'
import { useShops } from '../../services/shops/useShops'
import { useHeaderAction } from '../../ui/header/useHeaderAction'
import { NameRow } from './NameRow'
import { SettingsCard } from './SettingsCard'
import { SettingsLinkRow } from './SettingsLinkRow'
import { SettingsPage } from './SettingsPage'
import {
  isCreating,
  isEditing,
  rowName,
  shopRowIdle,
  startCreating,
  startEditing,
  updateName,
} from './shopRowEdit'
import { useOnlineOnly } from './useOnlineOnly'
import { useShopManagement } from './useShopManagement'

export function ShopManagementScreen() {
  const { tenantId, shopId } = useAppSession()
  const { shops } = useShops(tenantId)
  const { createShopInTenant, renameShop, loading } = useShopManagement()
  const { whenOnline } = useOnlineOnly()
  // Passed as a function, which React calls once for the first state.
  const [edit, setEdit] = useState(shopRowIdle)
  useHeaderAction('添加', () => whenOnline(() => setEdit(startCreating())))

  const save = async () => {
    const name = rowName(edit).trim()
    // Repeats the test of the save button, since submitting from the keyboard gets here without
    // it. Being trimmed, " A " is saved as "A".
    if (name === '' || loading) return
    try {
      // Here edit is the state at the time of the press. It is compared by identity after the
      // wait, so a row opened in the meantime stays open.
      if (edit.kind === 'creating') await createShopInTenant(name)
      else if (edit.kind === 'editing') await renameShop(edit.id, name)
      // Another row may have been opened while the server was slow.
      setEdit((open) => (open === edit ? shopRowIdle() : open))
    } catch {
      // The user has read why; the row stays open with what was typed.
    }
  }
  // One element for both uses: above the list for a new shop, or in place of the shop being
  // renamed.
  const nameRow = (
    <NameRow
      key="edit"
      placeholder="门店名称"
      value={rowName(edit)}
      isSaving={loading}
      onChange={(name) => setEdit(updateName(edit, name))}
      onSave={() => void save()}
      onCancel={() => setEdit(shopRowIdle())}
    />
  )
  return (
    <SettingsPage>
      <SettingsCard>
        {isCreating(edit) && nameRow}
        {shops.map(({ id, name, isDefault }) =>
          isEditing(edit, id) ? (
            nameRow
          ) : (
            <SettingsLinkRow
              key={id}
              label={name}
              icon="Shop"
              description={isDefault ? '默认门店' : undefined}
              value={id === shopId ? '当前' : undefined}
              onPress={() => whenOnline(() => setEdit(startEditing(id, name)))}
            />
          ),
        )}
      </SettingsCard>
    </SettingsPage>
  )
}

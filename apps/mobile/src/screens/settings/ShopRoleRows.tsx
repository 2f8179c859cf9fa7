/*
 * Draws one card with a row per shop, in which a person is assigned to shops, given a role in each
 * and a default shop. It keeps no state of its own: ticks, default and roles are read from the
 * assignments map in the state prop, and a press sends an action to dispatch, so the change shows
 * once the parent passes new state back. The signed-in user's own permissions narrow which roles
 * are offered.
 */
import { permissionsDominate, type SystemRole } from '@corvane/shared/records'
import { Pressable, StyleSheet, View } from 'react-native'
import { usePermissionCheck } from '../../services/rights/rights'
import { AppText } from '../../ui/AppText'
import { PillChips } from '../../ui/choices/PillChips'
import { DetailCard } from '../../ui/detail/DetailCard'
import { AppIcon } from '../../ui/icons/AppIcon'
import { FieldNote } from '../../ui/inputs/FieldNote'
import { Colors, Spacing } from '../../ui/tokens'
import { formCardStyle } from './settingsRowStyles'
import { type ShopAssignments, type ShopAssignmentsAction, usualRoleId } from './shopAssignments'

/**
 * State and dispatch belong together: the parent holds the reducer and passes both down, so that
 * it can compare and save the result itself.
 */
export interface ShopRoleRowsProps {
  readonly shops: readonly { readonly id: string; readonly name: string }[]
  readonly roles: readonly SystemRole[]
  readonly state: ShopAssignments
  readonly dispatch: (action: ShopAssignmentsAction) => void
  readonly isReadOnly?: boolean
  readonly error?: string | undefined
}

/** In which shops somebody works, in which role, and where they begin. */
export function ShopRoleRows({
  shops,
  roles,
  state: { assignments },
  dispatch,
  isReadOnly = false,
  error,
}: ShopRoleRowsProps) {
  // These are the permissions of the person who edits, not of the one being edited. If they hold A
  // and B, a role with A is offered, while a role with A and C appears just where it is already
  // assigned. That exception keeps the current role visible in its chips, also when the card is
  // read-only.
  const { permissions: own } = usePermissionCheck()
  // A newly ticked shop needs a role to start with. If there is none to fall back on, the
  // checkboxes are disabled and onPress sends nothing.
  const fallbackRoleId = usualRoleId(roles)
  // Nobody gives more than they have.
  const mayGive = ({ permissions }: SystemRole) => permissionsDominate(own, permissions)
  return (
    <DetailCard title="门店与角色" style={formCardStyle}>
      {shops.map(({ id: shopId, name }) => {
        // Undefined means that the person does not work in this shop. The checkbox stays, but the
        // default control and the role chips are left out, as there is no entry for them to read.
        const work = assignments.get(shopId)
        return (
          <View key={shopId}>
            <View style={styles.head}>
              <Pressable
                role="checkbox"
                aria-label={name}
                aria-checked={work !== undefined}
                disabled={isReadOnly || fallbackRoleId === undefined}
                onPress={() =>
                  fallbackRoleId && dispatch({ type: 'toggleShop', shopId, fallbackRoleId })
                }
                style={styles.tick}
              >
                <AppIcon
                  name={work ? 'checkbox-marked' : 'checkbox-blank-outline'}
                  size={22}
                  color={work ? Colors.primary.main : Colors.text.tertiary}
                />
                <AppText role="body" numberOfLines={1} style={styles.name}>
                  {name}
                </AppText>
              </Pressable>
              {work && (
                <Pressable
                  role="radio"
                  aria-label={`${name}为默认门店`}
                  aria-checked={work.isDefault}
                  disabled={isReadOnly}
                  onPress={() => dispatch({ type: 'setDefault', shopId })}
                  style={styles.default}
                >
                  <AppText role="label" style={work.isDefault ? styles.isDefault : styles.other}>
                    {work.isDefault ? '默认' : '设为默认'}
                  </AppText>
                </Pressable>
              )}
            </View>
            {work && (
              <View style={styles.roles}>
                <PillChips
                  compact
                  value={work.roleId}
                  onChange={(roleId) => dispatch({ type: 'setRole', shopId, roleId })}
                  options={roles
                    .filter((role) => role.id === work.roleId || (!isReadOnly && mayGive(role)))
                    .map(({ id, name: label }) => ({ value: id, label }))}
                />
              </View>
            )}
          </View>
        )
      })}
      {error && <FieldNote isError>{error}</FieldNote>}
    </DetailCard>
  )
}

/**
 * The head row and both of its pressables share a minimum height of 44, so ticking a shop, which
 * brings in the default control, does not make the row jump.
 */
const styles = StyleSheet.create({
  head: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: Spacing.md },
  tick: {
    flex: 1,
    minWidth: 0,
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.md,
  },
  name: { flexShrink: 1 },
  default: { minHeight: 44, justifyContent: 'center' },
  isDefault: { color: Colors.primary.main, fontWeight: '600' },
  other: { color: Colors.text.secondary },
  roles: { paddingLeft: 34, paddingBottom: Spacing.md },
})

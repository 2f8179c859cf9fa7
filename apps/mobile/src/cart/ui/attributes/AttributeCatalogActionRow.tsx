/*
 * Draws one row for colours or sizes: the axis name, then round buttons to add, remove and rename.
 * It keeps no state: the caller says what may be removed or renamed and gets the presses back. The
 * buttons share one component, which takes its size from the density setting and widens its touch
 * area into the gaps beside it.
 */
import { View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { thumbSlop } from '../../../ui/containers/thumbSlop'
import { useSettingsChromeMetrics } from '../../../ui/density/useDensityTokens'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { Colors } from '../../../ui/tokens'
import { CATALOG_ACTIONS_GAP, unifiedStyles } from '../line/styles'

export interface AttributeCatalogActionRowProps {
  /** What is added: colours, or sizes, in the shop's word. */
  readonly axisLabel: string
  readonly onAdd: () => void
  readonly onRemove: () => void
  readonly onEdit: () => void
  readonly canRemove: boolean
  readonly canEdit: boolean
}

/** Adds colours or sizes, and removes or renames the chosen one. */
export function AttributeCatalogActionRow({
  axisLabel,
  onAdd,
  onRemove,
  onEdit,
  canRemove,
  canEdit,
}: AttributeCatalogActionRowProps) {
  return (
    <View style={unifiedStyles.catalogActionsRow}>
      <AppText role="meta" style={[unifiedStyles.catalogActionsAxisLabel, LABEL]}>
        {axisLabel}
      </AppText>
      <AttributeActionButton icon="Add" label={`添加${axisLabel}`} onPress={onAdd} />
      <AttributeActionButton
        icon="Remove"
        label={`删除${axisLabel}`}
        onPress={onRemove}
        disabled={!canRemove}
      />
      <AttributeActionButton
        icon="Pencil"
        label={`重命名${axisLabel}`}
        onPress={onEdit}
        disabled={!canEdit}
      />
    </View>
  )
}

interface AttributeActionButtonProps {
  readonly label: string
  readonly icon: string
  readonly onPress: () => void
  readonly disabled?: boolean | undefined
}

function AttributeActionButton({
  label,
  icon,
  onPress,
  disabled = false,
}: AttributeActionButtonProps) {
  // The size is both width and height, and half of it the radius, which makes the button a circle
  // at every density.
  const { attributeActionBtnSize: size, attributeActionIconSize } = useSettingsChromeMetrics()
  return (
    <TouchArea
      accessibilityLabel={label}
      disabled={disabled}
      hitSlop={{ ...thumbSlop(size), left: HALF_GAP, right: HALF_GAP }}
      onPress={onPress}
      style={[
        unifiedStyles.attributeActionBtn,
        { width: size, height: size, borderRadius: size / 2 },
        disabled && unifiedStyles.attributeActionBtnDisabled,
      ]}
    >
      <AppIcon
        name={icon}
        size={attributeActionIconSize}
        color={disabled ? Colors.text.disabled : Colors.primary.main}
      />
    </TouchArea>
  )
}

/**
 * Two neighbours each reach half a gap sideways, so their touch areas meet in the middle without
 * overlapping. This replaces what thumbSlop gives for left and right.
 */
const HALF_GAP = CATALOG_ACTIONS_GAP / 2
/**
 * The negative margin draws the first button half a gap closer to the label. It must stand after
 * HALF_GAP, which is read here as soon as the module loads.
 */
const LABEL = { marginRight: -HALF_GAP, fontWeight: '500' } as const

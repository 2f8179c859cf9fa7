import { TouchArea } from '../../../ui/containers/TouchArea'
import { HeaderActionRow } from '../../../ui/header/HeaderActionRow'
import { HeaderAddProductButton } from '../../../ui/header/HeaderAddProductButton'
import {
  HEADER_ACTION_BUTTON_HIT_SLOP,
  headerActionButtonStyle,
} from '../../../ui/header/headerActionStyle'
import { QuickJumpButton } from '../../../ui/header/QuickJumpButton'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { Colors } from '../../../ui/tokens'

export interface PurchaseHeaderRightProps {
  readonly onPhotographSlip: () => void
  /** Missing for users who may not create products. */
  readonly onAddNewProduct?: (() => void) | undefined
  /** Grey, and a press says why. */
  readonly blocked?: boolean | undefined
}

export function PurchaseHeaderRight({
  onPhotographSlip,
  onAddNewProduct,
  blocked,
}: PurchaseHeaderRightProps) {
  return (
    <HeaderActionRow style={{ gap: 6 }}>
      <TouchArea
        accessibilityLabel="拍进货单"
        hitSlop={HEADER_ACTION_BUTTON_HIT_SLOP}
        onPress={onPhotographSlip}
        style={headerActionButtonStyle}
      >
        <AppIcon name="Camera" color={Colors.error.main} />
      </TouchArea>
      {onAddNewProduct && (
        <HeaderAddProductButton onPress={onAddNewProduct} blocked={blocked ?? false} />
      )}
      <QuickJumpButton targetRoute="DocumentCenter" params={{ initialTab: 'purchase' }} />
    </HeaderActionRow>
  )
}

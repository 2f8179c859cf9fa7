import { AppOverlayModal } from '../services/AppOverlayModal'
import { DialogFrame, type DialogFrameProps } from './DialogFrame'

export interface KeyboardSafeDialogProps extends Omit<DialogFrameProps, 'hasCloseButton' | 'role'> {
  readonly visible: boolean
  readonly onDidHide?: (() => void) | undefined
}

/** Every small dialog of the application. */
export function KeyboardSafeDialog({ visible, onDidHide, ...frame }: KeyboardSafeDialogProps) {
  return (
    <AppOverlayModal
      visible={visible}
      onRequestClose={frame.onDismiss}
      givesWay={frame.givesWay}
      onDidHide={onDidHide}
    >
      <DialogFrame {...frame} />
    </AppOverlayModal>
  )
}

import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { DialogActions } from '../../../ui/dialogs/DialogActions'
import { FormTextField } from '../../../ui/dialogs/fields'
import { KeyboardSafeDialog } from '../../../ui/dialogs/KeyboardSafeDialog'
import { cutRemark } from '../../../ui/dialogs/remarkText'
import { Colors, Spacing } from '../../../ui/tokens'
import { NoteOfVoid } from './NoteOfVoid'
import { describeReopening, type VoidedMoney } from './texts'
import type { DocumentVoidDialogState } from './useDocumentVoidDialog'

export interface DocumentVoidDialogProps {
  readonly dialog: DocumentVoidDialogState
  readonly isVoiding: boolean
  readonly confirmVoid: (reason: string) => Promise<void>
  /** What the document is called. */
  readonly documentName: string
  /** Of a document that can be written anew. A stocktake can't, and has a note of its own about other counts. */
  readonly billNo?: string | undefined
  /** Missing for users who may not see it. */
  readonly money?: VoidedMoney | undefined
  /** Whom the new document can't be for any more. */
  readonly deletedPartner?: string | false | undefined
  /** What else will happen, or has to be known first. */
  readonly children?: ReactNode
  readonly isDisabled?: boolean | undefined
}

export function DocumentVoidDialog(props: DocumentVoidDialogProps) {
  // Each showing begins with an empty reason.
  return props.dialog.showVoidDialog ? <OpenDialog {...props} /> : null
}

function OpenDialog({
  dialog,
  isVoiding,
  confirmVoid,
  documentName,
  billNo = '',
  money,
  deletedPartner,
  children,
  isDisabled = false,
}: DocumentVoidDialogProps) {
  const [reason, setReason] = useState('')
  const isReopening = dialog.voidIntent === 'voidAndReopen'
  const effect = `作废后不可恢复，${documentName}仍保留在记录里。`
  return (
    <KeyboardSafeDialog
      visible
      title={isReopening ? '作废重开' : `作废${documentName}`}
      onDismiss={dialog.dismissVoidDialog}
      testID="document-void-dialog"
      actions={
        <DialogActions
          isDestructive
          confirmLabel={isVoiding ? '正在作废…' : '确认作废'}
          confirmTestID="document-void-confirm"
          isDisabled={isDisabled || isVoiding}
          onCancel={dialog.dismissVoidDialog}
          onConfirm={() => void confirmVoid(reason.trim())}
        />
      }
    >
      <View style={styles.content}>
        <AppText role="body" style={styles.effect}>
          {isReopening ? `${effect}${describeReopening(money)}` : effect}
        </AppText>
        {isReopening && deletedPartner && (
          <AppText role="body">{`${deletedPartner}已删除，需要重新选择。`}</AppText>
        )}
        {isReopening && <NoteOfVoid about="unknown" billNo={billNo} />}
        <NoteOfVoid about="counted" billNo={billNo} />
        {children}
        <FormTextField
          inputId="document-void-reason"
          testID="document-void-reason"
          voiceFeedbackLabel="作废原因"
          label="作废原因（选填）"
          value={reason}
          onChangeText={(text) => setReason(cutRemark(text))}
        />
      </View>
    </KeyboardSafeDialog>
  )
}

const styles = StyleSheet.create({
  content: { gap: Spacing.lg },
  effect: { color: Colors.text.secondary },
})

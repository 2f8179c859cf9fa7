import { DOCUMENT_NAMES, isDocumentTerminalCancelled } from '@corvane/shared/ledger'
import type { DocumentHeaderTable } from '@corvane/shared/sync'
import type { DocumentListTable } from '../../../queries/documents/listQuery'
import { usePermissionCheck } from '../../../services/rights/rights'
import { hasSyncWritePermission } from '../../../services/rights/writeOptions'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { useHeaderDangerAction } from '../../../ui/header/useHeaderDangerAction'
import type { DocumentCopy } from '../copy/useCopyDocument'
import {
  type StandardFooterActions,
  useDocumentDetailStandardFooterActions,
} from '../page/useDocumentDetailStandardFooterActions'
import { type DocumentVoidOptions, useDocumentVoid } from '../void/useDocumentVoid'

export interface DocumentRights {
  readonly canCreate: boolean
  readonly canVoid: boolean
}

interface ShownHeader {
  readonly shopId: string
  readonly status: string
  readonly cancelledAt: Date | null
}

/** What the user may do with a document: by the rules that decide later whether the server takes it. */
export function useDocumentRights(
  table: DocumentHeaderTable,
  document: ShownHeader | undefined,
): DocumentRights {
  const { permissions } = usePermissionCheck()
  const { shopId } = useSessionShop()
  const isInForceHere = document?.shopId === shopId && !isDocumentTerminalCancelled(document)
  return {
    canCreate: hasSyncWritePermission(permissions, { table }),
    canVoid:
      isInForceHere &&
      hasSyncWritePermission(permissions, { table, record: { status: 'cancelled' } }),
  }
}

export interface DocumentActionsOptions
  extends Pick<DocumentVoidOptions, 'dialog' | 'mayVoid'>,
    Pick<StandardFooterActions, 'print' | 'share' | 'more'> {
  readonly table: DocumentListTable
  /** May answer what happened, if that is more than that the document is void. */
  readonly voidDocument: (reason: string) => Promise<unknown>
  readonly rights: DocumentRights
  /** Of a document that can be written anew. */
  readonly billNo?: string | undefined
  readonly copy?: DocumentCopy | undefined
  /** False where a copy doesn't take over what was entered. */
  readonly isCopyWhole?: boolean | undefined
}

/** The buttons of a detail page, and what its dialog for voiding needs. */
export function useDocumentActions({
  dialog,
  mayVoid,
  voidDocument,
  table,
  rights: { canCreate, canVoid },
  billNo = '',
  copy,
  isCopyWhole = true,
  ...others
}: DocumentActionsOptions) {
  const documentName = DOCUMENT_NAMES[table]
  const voiding = useDocumentVoid({
    dialog,
    mayVoid,
    voidDocument: async (reason) => {
      const outcome = await voidDocument(reason)
      return typeof outcome === 'string' ? outcome : `${documentName}已作废`
    },
    reopen: copy && ((makeVoid) => copy.copyAndNavigate({ table, billNo, makeVoid })),
  })
  const headerAction = useHeaderDangerAction({
    visible: canVoid,
    onPress: dialog.openVoidOnly,
    testID: 'document-void',
  })
  const canReopen = copy && isCopyWhole && canCreate && canVoid
  const actions = useDocumentDetailStandardFooterActions({
    ...others,
    copy: copy && canCreate ? { run: copy.copy, isRunning: copy.isCopying } : undefined,
    voidAndReopen: canReopen
      ? { run: dialog.openVoidAndReopen, isRunning: voiding.isVoiding }
      : undefined,
  })
  return { headerAction, actions, voidDialog: { ...voiding, dialog, documentName, billNo } }
}

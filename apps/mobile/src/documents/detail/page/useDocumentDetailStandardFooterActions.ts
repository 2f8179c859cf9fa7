/*
 * Puts together the icon actions of a detail page's footer in a fixed order. An action that wasn't
 * passed leaves no gap, because the helper turns each into a list of one or none, which is then
 * spread.
 */
import { usePermission } from '../../../services/rights/rights'
import type { DetailFooterIconAction } from '../../../ui/detail/DetailFooter'

export interface RunningAction {
  readonly run: () => void
  readonly isRunning: boolean
}

export interface StandardFooterActions {
  /** Each as far as the document and the user allow it. */
  readonly print?: RunningAction | undefined
  readonly share?: RunningAction | undefined
  /** Stand between sharing and copying. */
  readonly more?: readonly DetailFooterIconAction[] | undefined
  readonly copy?: RunningAction | undefined
  readonly voidAndReopen?: RunningAction | undefined
}

export function useDocumentDetailStandardFooterActions({
  print,
  share,
  more = [],
  copy,
  voidAndReopen,
}: StandardFooterActions): readonly DetailFooterIconAction[] {
  // Printing alone is checked against a right here; for the others the caller must leave out what
  // isn't allowed.
  const canPrint = usePermission('settings.print.view')
  return [
    ...action(canPrint ? print : undefined, { key: 'print', icon: 'Printer', label: '打印' }),
    ...action(share, { key: 'share', icon: 'Share2', label: '分享' }),
    ...more,
    ...action(copy, { key: 'copy', icon: 'Copy', label: '复制开单' }),
    ...action(voidAndReopen, {
      key: 'voidAndReopen',
      icon: 'Redo2',
      label: '作废重开',
      danger: true,
    }),
  ]
}

/**
 * Carries isRunning over as loading, so the button can show that its action is under way.
 */
function action(
  running: RunningAction | undefined,
  look: Pick<DetailFooterIconAction, 'key' | 'icon' | 'label' | 'danger'>,
): readonly DetailFooterIconAction[] {
  return running ? [{ ...look, onPress: running.run, loading: running.isRunning }] : []
}

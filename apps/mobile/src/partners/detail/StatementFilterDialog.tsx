/*
 * Lets the user change the filters of a statement in a panel and hands them over when they are
 * applied. The form works on a draft, so the list behind the panel does not change with each tap.
 */
import { useState } from 'react'
import { FilterPanel } from '../../ui/filters/FilterPanel'
import { StatementFilterForm, type StatementFilterFormProps } from './StatementFilterForm'

export interface StatementFilterDialogProps extends StatementFilterFormProps {
  readonly visible: boolean
  readonly onClose: () => void
}

/** The filters of a statement over its list. They hold once they are confirmed. */
export function StatementFilterDialog({ visible, ...dialog }: StatementFilterDialogProps) {
  // Closing unmounts the dialog and its draft with it, so the next opening starts from the filters
  // that hold then.
  return visible ? <OpenDialog {...dialog} /> : null
}

function OpenDialog({
  partnerType,
  filters,
  onChange,
  onClose,
}: Omit<StatementFilterDialogProps, 'visible'>) {
  const [draft, setDraft] = useState(filters)
  // Apply and reset both end here. Reset hands over an empty set of filters at once, without a
  // further confirmation; closing the panel any other way never calls onChange.
  const answer = (chosen: typeof filters) => {
    onChange(chosen)
    onClose()
  }
  return (
    <FilterPanel
      visible
      title="筛选往来"
      onClose={onClose}
      onReset={() => answer({})}
      onApply={() => answer(draft)}
    >
      <StatementFilterForm partnerType={partnerType} filters={draft} onChange={setDraft} />
    </FilterPanel>
  )
}

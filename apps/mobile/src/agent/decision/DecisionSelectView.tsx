import type { DecisionOption } from '@corvane/shared/ai'
import { DecisionListScroll, type OptionListProps, OptionRow } from './OptionContent'
import { NO_MATCH_OPTION } from './replies'

interface DecisionSelectViewProps extends OptionListProps {
  readonly items: readonly DecisionOption[]
  readonly handleSelectOption: (option: DecisionOption) => void
}

/** One of a list. */
export function DecisionSelectView({
  items,
  handleSelectOption,
  showNoMatchOption,
  ...row
}: DecisionSelectViewProps) {
  const options = showNoMatchOption ? [...items, NO_MATCH_OPTION] : items
  return (
    <DecisionListScroll testID="decision-card-options">
      {options.map((option) => (
        <OptionRow
          key={option.id}
          {...row}
          option={option}
          onPress={() => handleSelectOption(option)}
        />
      ))}
    </DecisionListScroll>
  )
}

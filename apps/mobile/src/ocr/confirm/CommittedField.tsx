import { useRef, useState } from 'react'
import { StyleSheet } from 'react-native'
import { FormTextField, type FormTextFieldProps } from '../../ui/dialogs/fields'

interface CommittedFieldProps extends Omit<FormTextFieldProps, 'value' | 'onChangeText'> {
  readonly shown: string
  readonly onCommit: (text: string) => void
}

/** Keeps what is typed to itself until the user goes on: half a price is no price. Speech is complete at once. */
export function CommittedField({ shown, onCommit, ...field }: CommittedFieldProps) {
  const [typed, setTyped] = useState<string>()
  const latest = useRef<string>(undefined)
  const take = (text: string | undefined) => {
    latest.current = text
    setTyped(text)
  }
  const commit = () => {
    const text = latest.current
    if (text !== undefined && text.trim() !== shown) onCommit(text)
    take(undefined)
  }
  return (
    <FormTextField
      {...field}
      value={typed ?? shown}
      onChangeText={take}
      onInputSourceChange={(source) => {
        if (source === 'voice') commit()
      }}
      onBlur={commit}
      containerStyle={styles.field}
    />
  )
}

const styles = StyleSheet.create({
  field: { flexGrow: 1, flexShrink: 1, flexBasis: 0, marginBottom: 0 },
})

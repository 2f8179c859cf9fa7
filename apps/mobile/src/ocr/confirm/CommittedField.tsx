import { useRef, useState } from 'react'
import { StyleSheet } from 'react-native'
import { FormTextField, type FormTextFieldProps } from '../../ui/dialogs/fields'

interface CommittedFieldProps extends Omit<FormTextFieldProps, 'value' | 'onChangeText'> {
  readonly shown: string
  readonly onCommit: (text: string) => void
  /** It shares its line evenly. */
  readonly isBesideOthers?: boolean
}

/** Keeps what is typed to itself until the user goes on: half a price is no price. Speech is complete at once. */
export function CommittedField({
  shown,
  onCommit,
  isBesideOthers = false,
  ...field
}: CommittedFieldProps) {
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
      containerStyle={[styles.field, isBesideOthers && styles.share]}
    />
  )
}

const styles = StyleSheet.create({
  field: { marginBottom: 0 },
  share: { flex: 1 },
})

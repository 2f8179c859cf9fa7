import { showAlert } from '../../platform/alert'

export interface AlertChoice<Value> {
  readonly title: string
  readonly message?: string | undefined
  readonly actions: readonly { readonly text: string; readonly value: Value }[]
  /** What holds now. */
  readonly chosen?: Value | undefined
}

/** Answers with the value that was chosen, or undefined when the user chose none. */
export async function presentCancellableAlertChoice<Value>({
  title,
  message,
  actions,
  chosen,
}: AlertChoice<Value>): Promise<Value | undefined> {
  const choices = actions.map(({ text, value }) => ({
    text,
    value,
    isChosen: value === chosen,
  }))
  const answer = await showAlert({
    title,
    ...(message !== undefined && { message }),
    buttons: [...choices, { text: '取消', style: 'cancel' }],
  })
  return choices.find((choice) => choice === answer)?.value
}

import { showAlert } from '../../platform/alert'

export interface RiskyStep {
  readonly title: string
  readonly message?: string | undefined
  /** On the red button, which goes on. */
  readonly answer: string
  readonly refusal?: string | undefined
}

/** Before something that can't be taken back. */
export async function askIfSure({
  title,
  message,
  answer,
  refusal = '取消',
}: RiskyStep): Promise<boolean> {
  const chosen = await showAlert({
    title,
    ...(message !== undefined && { message }),
    buttons: [
      { text: refusal, style: 'cancel' },
      { text: answer, style: 'destructive' },
    ],
  })
  return chosen?.style === 'destructive'
}

import { Refusal } from '../accounts/refusal'

interface Named {
  readonly id: string
  readonly name: string
}

/** Nobody could tell two of the same name apart. */
export function refuseTakenName(
  others: readonly Named[],
  { id, name }: Partial<Named>,
  message: string,
): Refusal | undefined {
  const isTaken = others.some((other) => other.name === name && other.id !== id)
  return isTaken ? new Refusal(409, 'ALREADY_EXISTS', { message }) : undefined
}

import { isMobileSchemaVersionSupported } from '@corvane/shared/sync'
import { Refusal } from '../accounts/refusal'

export function refuseOldDevice<Input extends { readonly schemaVersion: number }>(
  input: Input | Refusal,
): Input | Refusal {
  if (input instanceof Refusal || isMobileSchemaVersionSupported(input.schemaVersion)) return input
  return new Refusal(426, 'CLIENT_VERSION_TOO_OLD')
}

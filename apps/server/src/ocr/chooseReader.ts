/*
 * Picks the reader of slips from environment variables: the built-in one, a model behind an
 * address, or none. Any other kind, or an incomplete http setting, throws instead of falling back
 * to the built-in reader.
 */
import { StartFailure } from '../startFailure'
import { createSlipReader, type SlipReader } from './slipReader'
import { createVisionReader } from './visionModel'

/** Without a setting the server reads by itself. Undefined when it is not to read at all. */
export function chooseSlipReader(environment: NodeJS.ProcessEnv): SlipReader | undefined {
  // The default holds only while the variable is unset; one set to empty text is refused below.
  const {
    CORVANE_SLIP_READER: kind = 'own',
    CORVANE_SLIP_READER_URL: url,
    CORVANE_SLIP_READER_NAME: model,
    CORVANE_SLIP_READER_KEY: key = '',
  } = environment
  if (kind === 'own') return createSlipReader()
  if (kind === 'off') return undefined
  if (kind !== 'http') {
    throw new StartFailure(
      'setting_wrong',
      `CORVANE_SLIP_READER is "${kind}", not own, http or off.`,
    )
  }
  if (url && URL.canParse(url) && model) return createVisionReader({ url, model, key })
  throw new StartFailure(
    'setting_wrong',
    'With CORVANE_SLIP_READER=http, CORVANE_SLIP_READER_URL and CORVANE_SLIP_READER_NAME say which model.',
  )
}
